import { inject, Injectable, Injector } from '@angular/core';
import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import type {
  M3uChannel,
  M3uRecentEntry,
  Playlist,
  PlaylistMeta,
  PortalItemEntry,
} from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { reorderSome } from '~common/reorder-some';
import { buildGlobalFavoritesPlaylist, GLOBAL_FAVORITES_ID } from '../channels/global-favorites';
import {
  type FavoriteChannel,
  type NewM3uSource,
  type PlaylistReadOptions,
  type PlaylistRefresh,
  PlaylistStorage,
} from '../storage/playlist-storage';
import { PLAYLIST_DELETE_CLEANUP, runDeleteCleanup } from './delete-cleanup';
import { addRecentEntry, newestEntriesFirst, removeRecentEntry } from './playlist-lists';
import { PLAYLIST_WRITE_LOCKS } from './playlist-locks';
import { applyPlaylistPatch, type PlaylistPatch, type StalkerSessionPatch } from './playlist-patch';

type Transform = (stored: PlaylistMeta) => PlaylistMeta | null;

const NO_PLAYLIST_ID = 'Playlist ID is required';

/**
 * The stored sources.
 *
 * Changes to one source happen one after the other, each on the record as it is stored at that moment. They give the
 * stored record, or null when there is no such source any more. What the storage refuses reaches the caller.
 */
@Injectable({ providedIn: 'root' })
export class PlaylistsService {
  private readonly storage = inject(PlaylistStorage);
  // Those who clean up may need the settings, which need the sources.
  private readonly injector = inject(Injector);
  private readonly locks = PLAYLIST_WRITE_LOCKS;

  /** Every source, without its channels. */
  getAllPlaylists(): Promise<PlaylistMeta[]> {
    return this.storage.list();
  }

  /** With its channels, after the changes asked for before. Also gives the favourites of all lists as a list. */
  getPlaylist(id: string, options?: PlaylistReadOptions): Promise<Playlist | undefined> {
    if (id === GLOBAL_FAVORITES_ID) return this.readGlobalFavorites();
    return this.locks.read(id, () => this.storage.read(id, options));
  }

  /** As `getPlaylist`, without waiting for changes. */
  getPlaylistById(id: string): Promise<Playlist | undefined> {
    return this.storage.read(id);
  }

  /** The text of a file, in pieces; nothing for a list without channels. */
  exportM3u(id: string): Promise<Blob[]> {
    return this.locks.read(id, () => this.storage.exportM3u(id));
  }

  getM3uFavoriteChannels(id: string): Promise<FavoriteChannel[]> {
    return this.locks.read(id, () => this.storage.favoriteChannels(id));
  }

  // Changes

  /** The function gets the stored record and gives the one to store, or null for no change. */
  transformPlaylistMeta(id: string, transform: Transform): Promise<PlaylistMeta | null> {
    return this.change(id, transform);
  }

  updatePlaylistMeta(patch: PlaylistPatch): Promise<PlaylistMeta | null> {
    return this.change(patch._id, (stored) => applyPlaylistPatch(stored, patch));
  }

  /** Stores the patch only when the stored record is still one that the predicate accepts. */
  updatePlaylistMetaIfCurrent(
    patch: PlaylistPatch,
    predicate: (stored: PlaylistMeta) => boolean,
  ): Promise<PlaylistMeta | null> {
    return this.change(patch._id, (stored) => (predicate(stored) ? applyPlaylistPatch(stored, patch) : null));
  }

  updateStalkerSession(
    id: string,
    session: Omit<StalkerSessionPatch, 'stalkerAccountInfo'>,
  ): Promise<PlaylistMeta | null> {
    return this.change(id, (stored) =>
      applyPlaylistPatch(stored, {
        _id: id,
        stalkerSessionPatch: { ...session, stalkerAccountInfo: stored.stalkerAccountInfo },
      }),
    );
  }

  // New and refreshed sources

  addPlaylist(portal: PlaylistMeta): Promise<PlaylistMeta> {
    return this.locks.write(portal._id, async () => {
      await this.storage.add(portal);
      return portal;
    });
  }

  /** Reads and stores an M3U list outside the page's thread. The status 422 of an error means: no channels. */
  importPlaylist(source: NewM3uSource, trust: EpgTrustOptions): Promise<PlaylistMeta> {
    return this.storage.importM3u(source, trust);
  }

  /** Reads M3U lists again, likewise. Everything that the user changed in them stays. */
  refreshPlaylists(playlists: PlaylistMeta[], trust: EpgTrustOptions): Promise<PlaylistRefresh> {
    return this.storage.refreshM3u(playlists, trust);
  }

  // Removal

  /** Also removes what others keep for the source; the answer counts those who failed to. */
  async deletePlaylist(id: string): Promise<{ cleanupWarnings: number }> {
    if (!id) throw new Error(NO_PLAYLIST_ID);
    await this.locks.write(id, () => this.storage.delete(id));
    return { cleanupWarnings: await this.cleanUpAfter(id) };
  }

  async removeAll(): Promise<void> {
    const deleted = await this.locks.writeAll(async () => {
      const playlists = await this.storage.list();
      await this.storage.deleteAll();
      return playlists;
    });
    await Promise.all(deleted.map(({ _id }) => this.cleanUpAfter(_id)));
  }

  // Favourites

  /** Orders the favourites of an M3U list. What another window added or removed meanwhile still counts. */
  setFavorites(id: string, urls: string[]): Promise<PlaylistMeta | null> {
    return this.change(id, (stored) => {
      const favorites = (stored.favorites ?? []).filter((favorite) => typeof favorite === 'string');
      const shown = urls.filter((url) => favorites.includes(url));
      return { ...stored, favorites: reorderSome(favorites, shown) };
    });
  }

  // History

  /** Newest first. */
  async getPortalRecentlyViewed(id: string): Promise<PortalItemEntry[]> {
    const { recentlyViewed = [] } = (await this.getPlaylist(id)) ?? {};
    return newestEntriesFirst(recentlyViewed.filter((entry) => entry.source !== 'm3u'));
  }

  addPortalRecentlyViewed(id: string, entry: PortalItemEntry): Promise<PlaylistMeta | null> {
    return this.changeHistory(id, (entries) => addRecentEntry(entries, entry));
  }

  addM3uRecentlyViewed(id: string, entry: M3uRecentEntry): Promise<PlaylistMeta | null> {
    return this.changeHistory(id, (entries) => addRecentEntry(entries, entry));
  }

  removeFromM3uRecentlyViewed(id: string, url: string): Promise<PlaylistMeta | null> {
    return this.changeHistory(id, (entries) => removeRecentEntry(entries, url));
  }

  /** Of a source of either kind. */
  clearPlaylistRecentlyViewed(id: string): Promise<PlaylistMeta | null> {
    return this.changeHistory(id, () => []);
  }

  private async readGlobalFavorites(): Promise<Playlist> {
    const lists = (await this.storage.list()).filter(
      (playlist) => sourceTypeOf(playlist) === 'm3u' && playlist.favorites?.length,
    );
    const channels: M3uChannel[][] = [];
    for (const { _id } of lists) {
      const favorites = await this.storage.favoriteChannels(_id);
      channels.push(favorites.map(({ channel }) => channel));
    }
    return buildGlobalFavoritesPlaylist(channels.flat());
  }

  private cleanUpAfter(deletedId: string): Promise<number> {
    return runDeleteCleanup(this.injector.get(PLAYLIST_DELETE_CLEANUP, []), deletedId);
  }

  private async change(id: string, transform: Transform): Promise<PlaylistMeta | null> {
    if (!id) throw new Error(NO_PLAYLIST_ID);
    return this.locks.write(id, () => this.storage.change(id, transform));
  }

  private changeHistory(
    id: string,
    change: (entries: (M3uRecentEntry | PortalItemEntry)[]) => (M3uRecentEntry | PortalItemEntry)[],
  ): Promise<PlaylistMeta | null> {
    return this.change(id, (stored) => ({
      ...stored,
      recentlyViewed: change(stored.recentlyViewed ?? []),
    }));
  }
}
