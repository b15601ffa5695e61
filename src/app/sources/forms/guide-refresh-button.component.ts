import { Component, inject, input } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { LabelDirective } from '~/widgets/label.directive';

/** Reads a programme guide anew. Not there where nobody could do that. */
@Component({
  selector: 'app-guide-refresh-button',
  template: `
    @if (canRefresh) {
      <button
        matIconButton
        type="button"
        [disabled]="!control().value || control().invalid"
        [appLabel]="'SETTINGS.REFRESH_EPG' | translate"
        (click)="refresh()"
      >
        <mat-icon>refresh</mat-icon>
      </button>
    }
  `,
  styles: ':host { display: flex; }',
  imports: [LabelDirective, MatIcon, MatIconButton, TranslatePipe],
})
export class GuideRefreshButtonComponent {
  /** Holds the address. */
  readonly control = input.required<FormControl<string>>();

  private readonly settings = inject(SettingsStore);
  private readonly notices = inject(NoticesService);
  protected readonly canRefresh = inject(RuntimeService).isDesktopShell;

  protected async refresh(): Promise<void> {
    const trust = this.settings.getTrustOptions();
    const result = await askDesktopHost('forceFetchEpg', this.control().value.trim(), trust).catch(
      () => null,
    );
    if (result?.success) this.notices.show('EPG.FETCH_SUCCESS');
    else this.notices.show('EPG.ERROR', { action: 'CLOSE', error: true });
  }
}
