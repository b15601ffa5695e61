/*
 * Holds the titles last viewed in the open source and reads them again from the data source after
 * an addition or a clearing. Both can also concern another source, and then the list shown is left
 * alone. A title arrives under its provider's id and is resolved to a content id before anything
 * is written. Loads and resets share one tracker, so that only the latest of them decides what is
 * shown.
 */
import { inject, type Signal } from '@angular/core';
import { patchState, signalStoreFeature, type, withMethods, withState } from '@ngrx/signals';
import type { XtreamCollectionRow } from '~common/portals/xtream-records';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { resolveXtreamContentId } from '~/playlists/xtream/content-id';
import { type ShownTitle, XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import type { XtreamTitleKey } from './favorites.feature';

/** What was viewed last in the open source. */
export function withRecentItems() {
  return signalStoreFeature(
    { props: type<{ playlistId: Signal<string | null> }>() },
    // Newest first.
    withState<{ recentItems: readonly XtreamCollectionRow[] }>({ recentItems: [] }),
    withMethods((store) => {
      const dataSource = inject(XtreamDataSource);
      const logger = createLogger('withRecentItems');
      const loads = createLatestRequestTracker();

      /** Never rejects. */
      async function loadRecentItems(): Promise<void> {
        const load = loads.start();
        const playlistId = store.playlistId();
        try {
          // With no source open the list becomes empty without asking the data source.
          const recentItems = playlistId ? await dataSource.getRecentItems(playlistId) : [];
          if (loads.isLatest(load)) patchState(store, { recentItems });
        } catch (error) {
          // The list from before stays in place after a failed load.
          logger.error('Error loading recent items', error);
        }
      }

      return {
        loadRecentItems,
        /** Of any source. Rejects when it could not be stored. */
        async addRecentItem(title: XtreamTitleKey, shown?: ShownTitle): Promise<void> {
          const { playlistId } = title;
          const contentId = await resolveXtreamContentId(dataSource, title);
          await dataSource.addRecentItem(contentId, playlistId, shown);
          // Compared only after storing, so that a source opened meanwhile is the one that counts.
          // The new list is read back, not put together here.
          if (playlistId === store.playlistId()) await loadRecentItems();
        },
        async clearRecentItems({ id }: { id: string }): Promise<void> {
          // If this rejects, the caller gets the error and the list is not reloaded.
          await dataSource.clearRecentItems(id);
          if (id === store.playlistId()) await loadRecentItems();
        },
        /** Adds what a detail page has learned to the title's entry in the catalogue, where that lacks it. */
        async backfillContentMetadata(title: XtreamTitleKey, patch: TmdbMetadataPatch): Promise<void> {
          // A failure ends here with a warning, unlike in addRecentItem, where the caller learns
          // of it.
          try {
            const contentId = await resolveXtreamContentId(dataSource, title);
            await dataSource.setContentMetadataIfMissing(contentId, title.playlistId, patch);
          } catch (error) {
            logger.warn('Could not add to the entry of a title:', error);
          }
        },
        resetRecentItems(): void {
          // Outdates a load still running, which would otherwise fill the list again after the
          // reset.
          loads.start();
          patchState(store, { recentItems: [] });
        },
      };
    }),
  );
}
