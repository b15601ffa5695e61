import { inject } from '@angular/core';
import { createLogger } from '~/core/logging/logger';
import { HistoryGate } from '~/library/history/history-gate';
import type { ShownTitle } from '~/playlists/xtream/xtream-data-source';
import type { XtreamTitleKey } from './store/favorites.feature';
import { XtreamStore } from './store/xtream.store';

/** To be called when a title starts: it gets into the history as soon as its stream has really played. */
export function createXtreamRecentRecorder(): (
  streamUrl: string,
  title: XtreamTitleKey,
  shown?: ShownTitle,
) => void {
  const gate = inject(HistoryGate);
  const store = inject(XtreamStore);
  const logger = createLogger('XtreamRecentRecorder');
  return (streamUrl, title, shown) =>
    gate.defer({ streamUrls: [streamUrl] }, () => {
      store
        .addRecentItem(title, shown)
        .catch((error: unknown) => logger.warn('Could not add a title to the history:', error));
    });
}
