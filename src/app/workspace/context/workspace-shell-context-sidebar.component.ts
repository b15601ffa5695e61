import { Component, inject, input } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { ContextDrawerService } from '~/navigation/context-drawer.service';
import type {
  WorkspaceContextPanel,
  WorkspaceRouteContext,
  WorkspaceSection,
} from '~/navigation/workspace-route';
import { FocusableGroupDirective } from '~/tv/focus/focusable-group.directive';

/** The panel beside the page; in a narrow window a drawer over it. */
@Component({
  selector: 'app-workspace-shell-context-sidebar',
  templateUrl: './workspace-shell-context-sidebar.component.html',
  styleUrl: './workspace-shell-context-sidebar.component.scss',
  hostDirectives: [FocusableGroupDirective],
  imports: [MatIcon, MatIconButton, TranslatePipe],
})
export class WorkspaceShellContextSidebarComponent {
  readonly variant = input.required<Exclude<WorkspaceContextPanel, 'none'>>();
  readonly context = input<WorkspaceRouteContext | null>(null);
  readonly section = input<WorkspaceSection | null>(null);
  readonly hasPlaylists = input(true);

  private readonly drawer = inject(ContextDrawerService);

  protected closeDrawer(): void {
    this.drawer.close();
  }
}
