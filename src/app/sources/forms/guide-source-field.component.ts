import { afterNextRender, Component, ElementRef, inject, input, output } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { LabelDirective } from '~/widgets/label.directive';
import { GuideRefreshButtonComponent } from './guide-refresh-button.component';
import { SourceFieldComponent } from './source-field.component';

/** The address or file of a programme guide, with buttons to choose, read and remove it. Its state may stand inside. */
@Component({
  selector: 'app-guide-source-field',
  templateUrl: './guide-source-field.component.html',
  styleUrl: './guide-source-field.component.scss',
  imports: [
    GuideRefreshButtonComponent,
    LabelDirective,
    MatIcon,
    MatIconButton,
    SourceFieldComponent,
    TranslatePipe,
  ],
})
export class GuideSourceFieldComponent {
  readonly control = input.required<FormControl<string>>();
  readonly removed = output();

  protected readonly canBrowse = inject(RuntimeService).isDesktopShell;
  protected readonly field = { label: 'SETTINGS.EPG_URL_PLACEHOLDER', kind: 'address' } as const;

  constructor() {
    const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    afterNextRender(() => {
      // One that has just been added waits for its address.
      if (!this.control().value) element.querySelector('input')?.focus();
    });
  }

  protected async browse(): Promise<void> {
    const path = await askDesktopHost('openEpgFileDialog');
    if (!path) return;
    this.control().setValue(path);
    this.control().markAsDirty();
    this.control().markAsTouched();
  }
}
