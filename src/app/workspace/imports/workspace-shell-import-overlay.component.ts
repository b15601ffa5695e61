import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressBar } from '@angular/material/progress-bar';
import { TranslatePipe } from '@ngx-translate/core';
import { XtreamImportStateService } from './xtream-import-state.service';

/** Covers the page while the catalogue of an Xtream source is on its way. Rail and header stay free. */
@Component({
  selector: 'app-workspace-shell-import-overlay',
  templateUrl: './workspace-shell-import-overlay.component.html',
  styleUrl: './workspace-shell-import-overlay.component.scss',
  imports: [MatButton, MatProgressBar, TranslatePipe],
})
export class WorkspaceShellImportOverlayComponent {
  protected readonly imports = inject(XtreamImportStateService);
  /** Null while the size isn't known. */
  protected readonly percent = computed(() => {
    const [done, total] = [this.imports.xtreamActiveImportCount(), this.imports.xtreamActiveItemsToImport()];
    return done && total ? (done / total) * 100 : null;
  });
}
