/*
 * Lists the favourites of the open portal and adds or removes one. The check and the change both
 * turn a row into a collection item in the same way, so they agree on what identifies it. The list
 * comes from the playlists in the global store; setFavorite doesn't touch it, so a change shows
 * once those playlists are updated.
 */
import { computed, inject } from '@angular/core';
import { Store } from '@ngrx/store';
import { signalStoreFeature, type, withComputed, withMethods } from '@ngrx/signals';
import type { PlaylistMeta, PortalItemEntry } from '~common/playlists/playlist';
import { isNotString } from '~common/text/loose-values';
import { NoticesService } from '~/core/dialogs/notices.service';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { stalkerCollectionItem } from '~/library/collections/collection-item-mapping';
import { FavoritesDataService } from '~/library/collections/favorites-data.service';
import { isEntryOf } from '~/library/collections/stored-entries';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import { toStalkerEntry } from '../items/stalker-catalog-items';
import type { StalkerContentType } from '../protocol/stalker-request';

interface OpenPortal {
  currentPlaylist: PlaylistMeta | undefined;
  selectedContentType: StalkerContentType;
}

/** The favourites of the open portal. An item belongs to the section that is selected. */
export function withStalkerFavorites() {
  return signalStoreFeature(
    { state: type<OpenPortal>() },
    withComputed((store) => {
      const playlists = inject(Store).selectSignal(selectAllPlaylists);
      return {
        favorites: computed((): readonly PortalItemEntry[] => {
          // Only the id is taken from the open playlist. The favourites come from the record with
          // that id in the playlists store, so they follow later changes there; with no match the
          // list is empty.
          const id = store.currentPlaylist()?._id;
          return (playlists().find(({ _id }) => _id === id)?.favorites ?? []).filter(isNotString);
        }),
      };
    }),
    withMethods((store) => {
      const data = inject(FavoritesDataService);
      const notices = inject(NoticesService);
      const collectionItem = (item: PortalItemEntry, playlist: PlaylistMeta) =>
        stalkerCollectionItem(toStalkerEntry(item, store.selectedContentType()), playlist, 0, 'added');

      return {
        isFavorite(item: PortalItemEntry): boolean {
          const playlist = store.currentPlaylist();
          if (!playlist) return false;
          const wanted = collectionItem(item, playlist);
          return store.favorites().some((entry) => isEntryOf(entry, wanted));
        },
        /** Says what came of it. */
        async setFavorite(item: PortalItemEntry, isFavorite: boolean): Promise<void> {
          const playlist = store.currentPlaylist();
          if (!playlist) return;
          // Built before the await, so a switch of section or portal in the meantime doesn't
          // change what gets stored.
          const favorite = collectionItem(item, playlist);
          try {
            await (isFavorite ? data.addFavorite(favorite) : data.removeFavorite(favorite));
            notices.show(isFavorite ? 'PORTALS.ADDED_TO_FAVORITES' : 'PORTALS.REMOVED_FROM_FAVORITES');
          } catch (error) {
            // A failed write ends here as an error notice, so the promise doesn't reject. An error
            // without a key of its own is shown as 'STORAGE.REFUSED'.
            notices.show(storageFailureKey(error) ?? 'STORAGE.REFUSED', { error: true });
          }
        },
      };
    }),
  );
}
