/*
 * Works out the texts that explain why a section has no list, and offers them to the template
 * along with the store. The texts follow the store's signals, so they go away by themselves once
 * the reason does.
 */
import { Component, computed, inject } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterOutlet } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { injectTranslator } from '~/core/locale/translator';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';
import { blockReasonTexts } from '../import/block-reason-text';
import { XtreamStore } from '../store/xtream.store';
import { XtreamCachedOfflineNoticeComponent } from './xtream-cached-offline-notice.component';

/** Shows the page of a section, or why it has no list. */
@Component({
  selector: 'app-xtream-content-gate',
  templateUrl: './xtream-content-gate.component.html',
  styleUrl: './xtream-content-gate.component.scss',
  imports: [
    MatButton,
    MatIcon,
    PlaylistErrorViewComponent,
    RouterOutlet,
    TranslatePipe,
    XtreamCachedOfflineNoticeComponent,
  ],
})
export class XtreamContentGateComponent {
  protected readonly store = inject(XtreamStore);
  private readonly translate = injectTranslator();
  protected readonly texts = computed(() => {
    // A store without a source counts as an error before the import's own reason is looked at.
    // Without any reason the empty value is passed on, and no texts are built.
    const reason = this.store.playlistId() === null ? 'error' : this.store.contentInitBlockReason();
    return reason && blockReasonTexts(reason, this.translate);
  });
}
