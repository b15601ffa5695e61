import { inject } from '@angular/core';
import { patchState, signalStoreFeature, withMethods, withState } from '@ngrx/signals';
import type { ContentType } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { resolveXtreamContentId } from '~/playlists/xtream/content-id';
import { type ShownTitle, XtreamDataSource } from '~/playlists/xtream/xtream-data-source';

/** How the provider names a title, and in which source. */
export interface XtreamTitleKey {
  playlistId: string;
  type: ContentType;
  xtreamId: number;
}

/** Whether the opened title is a favourite. */
export function withFavorites() {
  return signalStoreFeature(
    withState({ isFavorite: false }),
    withMethods((store) => {
      const dataSource = inject(XtreamDataSource);
      const logger = createLogger('withFavorites');
      // Only the title asked about last has its star shown.
      const titles = createLatestRequestTracker();
      return {
        /** Never rejects. */
        async checkFavoriteStatus(title: XtreamTitleKey): Promise<void> {
          const request = titles.start();
          patchState(store, { isFavorite: false });
          try {
            const contentId = await resolveXtreamContentId(dataSource, title);
            const isFavorite = await dataSource.isFavorite(contentId, title.playlistId);
            if (titles.isLatest(request)) patchState(store, { isFavorite });
          } catch (error) {
            logger.warn('Could not read whether a title is a favourite:', error);
          }
        },

        /** Goes by what is stored. Answers whether it is a favourite now; rejects when that could not be stored. */
        async toggleFavorite(title: XtreamTitleKey, shown?: ShownTitle): Promise<boolean> {
          const request = titles.start();
          const { playlistId } = title;
          const contentId = await resolveXtreamContentId(dataSource, title);
          const isFavorite = !(await dataSource.isFavorite(contentId, playlistId));
          if (isFavorite) await dataSource.addFavorite(contentId, playlistId, shown);
          else await dataSource.removeFavorite(contentId, playlistId);
          if (titles.isLatest(request)) patchState(store, { isFavorite });
          return isFavorite;
        },
      };
    }),
  );
}
