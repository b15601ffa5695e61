/*
 * Reads, adds, removes and reorders favourites over three source types with different storage.
 * Titles of xtream sources go through `XtreamDataSource`, while m3u and stalker favourites are
 * entries in the `favorites` list of their playlist, rewritten through `sources.change`. A list
 * for one source follows the order kept for that source; a list over all sources is merged by the
 * order in `FavoritesOrderStorage`. A read also remembers the channel names it found, and a later
 * reorder builds on them, so the list should be read before it is reordered.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import { reorderSome } from '~common/reorder-some';
import { isNotString } from '~common/text/loose-values';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { changeInHost } from '~/core/bridge/bridge-access';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import type { FavoriteChannel } from '~/playlists/storage/playlist-storage';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { itemsBySource, type UnifiedCollectionItem } from './collection-item';
import {
  m3uFavoriteItem,
  shownXtreamTitle,
  stalkerCollectionItem,
  xtreamCollectionItem,
} from './collection-item-mapping';
import { type CollectionScope, CollectionSourcesService } from './collection-sources.service';
import { orderFavorites, savedName } from './favorites-order';
import { FavoritesOrderStorage } from './favorites-order-storage';
import { inOrderOf, isEntryOf, toPortalEntry, withoutItems } from './stored-entries';

/** The favourites of one source, or of all. */
@Injectable({ providedIn: 'root' })
export class FavoritesDataService {
  private readonly sources = inject(CollectionSourcesService);
  private readonly playlists = inject(PlaylistsService);
  private readonly xtream = inject(XtreamDataSource);
  private readonly order = inject(FavoritesOrderStorage);
  /** The desktop database keeps the order of titles with them. */
  private readonly hasPositions = inject(RuntimeService).supportsAppStateStorage;
  /** The channels that were read last, in order, also those that are locked. */
  private lastRead: string[] = [];

  /** In the user's order. */
  async getFavorites(request: CollectionScope): Promise<UnifiedCollectionItem[]> {
    // Locked items are collected too and dropped in the last step, because `lastRead` has to know
    // them for a later reorder.
    const read = await this.sources.collectWithLocked(request, (playlist, type) => this.read(playlist, type));
    // For one source `read` has already put the items in order. For all sources a missing saved
    // order is null, and then `orderFavorites` goes by position and date.
    const items = isOneSource(request) ? read : orderFavorites(read, await this.order.read());
    this.lastRead = items.filter(({ contentType }) => contentType === 'live').map(savedName);
    return this.sources.withoutLocked(items);
  }

  async addFavorite(item: UnifiedCollectionItem): Promise<void> {
    if (item.sourceType === 'xtream') {
      const contentId = await this.sources.contentIdOf(item);
      await this.xtream.addFavorite(contentId, item.playlistId, shownXtreamTitle(item));
      return;
    }
    // An m3u favourite is stored as a bare text, the first non-empty one of address, stream
    // address and id. A portal favourite is an object, so the check below can fail for m3u items
    // alone.
    const entry =
      item.sourceType === 'm3u'
        ? item.m3uChannel?.url || item.streamUrl || item.channelId
        : { ...toPortalEntry(item), added_at: new Date().toISOString() };
    if (!entry) throw new Error('This channel has neither an address nor an id');
    // The check for duplicates runs on the stored list inside the change, so adding a favourite
    // twice leaves one entry.
    await this.sources.change(item.playlistId, 'favorites', (stored) =>
      stored.some((other) => isEntryOf(other, item)) ? stored : [...stored, entry],
    );
  }

  removeFavorite(item: UnifiedCollectionItem): Promise<void> {
    return this.clearFavorites([item]);
  }

  async clearFavorites(items: readonly UnifiedCollectionItem[]): Promise<void> {
    // Sources are handled side by side, but `removeFrom` works through one source step by step. If
    // one source fails the call rejects, though the others may still have been changed.
    const removals = itemsBySource(items).map(([playlistId, items]) => this.removeFrom(playlistId, items));
    await Promise.all(removals);
  }

  /** Items that are not given, as those of locked groups, keep their places. Rejects when it could not be stored. */
  async reorder(items: readonly UnifiedCollectionItem[], request: CollectionScope): Promise<void> {
    // The first item stands for the type of them all, since the items of one source share it.
    if (isOneSource(request) && items[0]?.sourceType !== 'xtream') {
      await this.sources.change(request.playlistId, 'favorites', (stored) => inOrderOf(stored, items));
    } else if (isOneSource(request) && this.hasPositions) {
      // Positions in the database are enough here: `read` passes no saved order for xtream titles
      // when they have positions.
      await this.reorderTitles(items);
    } else {
      // Over all sources both orders are written. Without positions `reorderTitles` returns at
      // once, and the saved order alone counts.
      await Promise.all([this.reorderTitles(items), this.saveOrder(items.map(savedName))]);
    }
  }

  private async saveOrder(names: string[]): Promise<void> {
    const saved = (await this.order.read()) ?? [];
    // The names of the last read follow the saved ones, so channels that were never saved, or are
    // locked, are known to the reorder as well.
    await this.order.write(reorderSome([...saved, ...this.lastRead], names));
  }

  private async reorderTitles(items: readonly UnifiedCollectionItem[]): Promise<void> {
    // The default of 0 is never used, as the filter has dropped titles without an id; it only
    // satisfies the type.
    const titles = items
      .filter((item) => item.sourceType === 'xtream' && item.contentId !== undefined)
      .map(({ contentId = 0, playlistId }) => ({ contentId, playlistId }));
    if (!this.hasPositions || titles.length === 0) return;
    await changeInHost('dbReorderGlobalFavorites', titles);
  }

  private async read(playlist: PlaylistMeta, type: SourceType): Promise<UnifiedCollectionItem[]> {
    const favorites = playlist.favorites ?? [];
    switch (type) {
      case 'xtream': {
        const rows = await this.xtream.getFavorites(playlist._id);
        const items = rows.map((row) => xtreamCollectionItem(row, playlist));
        // Null makes `orderFavorites` sort by the position of each row instead of by saved names.
        return orderFavorites(items, this.hasPositions ? null : await this.order.read());
      }
      case 'stalker':
        return favorites
          .filter(isNotString)
          .map((entry, index) => stalkerCollectionItem(entry, playlist, index, 'added'));
      case 'm3u': {
        if (favorites.length === 0) return [];
        // With favourites a and b the places are 0 and 1, and a channel that matches neither gets
        // 2, behind both.
        const places = new Map(favorites.map((favorite, place) => [favorite, place]));
        const placeOf = ({ favoriteId }: FavoriteChannel): number =>
          places.get(favoriteId) ?? favorites.length;
        const channels = await this.playlists.getM3uFavoriteChannels(playlist._id);
        return channels
          .sort((a, b) => placeOf(a) - placeOf(b))
          .map(({ channel }) => m3uFavoriteItem(channel, playlist));
      }
    }
  }

  private async removeFrom(playlistId: string, items: UnifiedCollectionItem[]): Promise<void> {
    const [titles, entries] = [
      items.filter(({ sourceType }) => sourceType === 'xtream'),
      items.filter(({ sourceType }) => sourceType !== 'xtream'),
    ];
    for (const title of titles) {
      await this.xtream.removeFavorite(await this.sources.contentIdOf(title), playlistId);
    }
    // A source with titles alone needs no rewrite of its stored list.
    if (entries.length > 0) {
      await this.sources.change(playlistId, 'favorites', (stored) => withoutItems(stored, entries));
    }
  }
}

/**
 * An empty `playlistId` does not count as one source, so such a request is ordered like one for
 * all.
 */
function isOneSource(request: CollectionScope): request is CollectionScope & { playlistId: string } {
  return request.scope === 'playlist' && !!request.playlistId;
}
