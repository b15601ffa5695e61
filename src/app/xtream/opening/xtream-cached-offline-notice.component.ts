/*
 * Shows a status line when the server is unavailable although at least one type of content is
 * ready in the store. The reason is worked out from the store's failure and status, then turned
 * into a translated title and description.
 */
import { Component, computed, inject } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { injectTranslator } from '~/core/locale/translator';
import { blockReasonTexts } from '../import/block-reason-text';
import { importFailureReason } from '../import/import-failure';
import { XtreamStore } from '../store/xtream.store';

/** Says that the lists are those of an earlier visit, because the server does not answer. */
@Component({
  selector: 'app-xtream-cached-offline-notice',
  template: `
    @if (texts(); as texts) {
      <p role="status">
        <mat-icon aria-hidden="true">cloud_off</mat-icon>
        <span>
          <strong>{{ texts.title }}</strong>
          {{ texts.description }}
        </span>
      </p>
    }
  `,
  styleUrl: './xtream-cached-offline-notice.component.scss',
  imports: [MatIcon],
})
export class XtreamCachedOfflineNoticeComponent {
  private readonly store = inject(XtreamStore);
  private readonly translate = injectTranslator();
  /**
   * False while there is nothing to say, which keeps the template's block out of the page. One
   * ready list is enough: with series ready and films still loading, the notice appears.
   */
  protected readonly texts = computed(() => {
    const status = this.store.portalStatus();
    const isShown =
      status === 'unavailable' && Object.values(this.store.contentLoadStateByType()).includes('ready');
    return (
      isShown && blockReasonTexts(importFailureReason(this.store.portalFailure(), status), this.translate)
    );
  });
}
