import { Component, computed, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { blockReasonTextKey } from '../import/block-reason-text';
import { importFailureReason } from '../import/import-failure';
import { XtreamStore } from '../store/xtream.store';

/** Says that the lists are those of an earlier visit, because the server does not answer. */
@Component({
  selector: 'app-xtream-cached-offline-notice',
  template: `
    @if (textKey(); as key) {
      <p role="status">
        <mat-icon aria-hidden="true">cloud_off</mat-icon>
        <span>
          <strong>{{ key + '.TITLE' | translate }}</strong>
          {{ key + '.DESCRIPTION' | translate }}
        </span>
      </p>
    }
  `,
  styleUrl: './xtream-cached-offline-notice.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class XtreamCachedOfflineNoticeComponent {
  private readonly store = inject(XtreamStore);
  protected readonly textKey = computed(() => {
    const status = this.store.portalStatus();
    const isShown =
      status === 'unavailable' && Object.values(this.store.contentLoadStateByType()).includes('ready');
    return isShown && blockReasonTextKey(importFailureReason(this.store.portalFailure(), status));
  });
}
