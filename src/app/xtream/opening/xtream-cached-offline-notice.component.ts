import { Component, computed, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { XtreamStore } from '../store/xtream.store';

/** Says that the lists are those of an earlier visit, because the server does not answer. */
@Component({
  selector: 'app-xtream-cached-offline-notice',
  template: `
    @if (isShown()) {
      <p role="status">
        <mat-icon aria-hidden="true">cloud_off</mat-icon>
        <span>
          <strong>{{ 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE.TITLE' | translate }}</strong>
          {{ 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE.DESCRIPTION' | translate }}
        </span>
      </p>
    }
  `,
  styleUrl: './xtream-cached-offline-notice.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class XtreamCachedOfflineNoticeComponent {
  private readonly store = inject(XtreamStore);
  protected readonly isShown = computed(
    () =>
      this.store.portalStatus() === 'unavailable' &&
      Object.values(this.store.contentLoadStateByType()).includes('ready'),
  );
}
