import { inject, Injectable } from '@angular/core';
import type { M3uRecentEntry, PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { changeInHost } from '~/core/bridge/bridge-access';
import { isM3uRecentItem } from '~/core/portals/portal-items';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { resolveStalkerLiveGenreId } from '../links/collection-item-ids';
import { itemsBySource, type UnifiedCollectionItem } from './collection-item';
import {
  m3uRecentItem,
  shownXtreamTitle,
  stalkerCollectionItem,
  xtreamCollectionItem,
} from './collection-item-mapping';
import { type CollectionScope, CollectionSourcesService } from './collection-sources.service';
import { lastViewedFirst } from './favorites-order';
import { toPortalEntry, withoutItems } from './stored-entries';

/** The recently viewed items of one source, or of all. Changes reject when they could not be stored. */
@Injectable({ providedIn: 'root' })
export class RecentDataService {
  private readonly sources = inject(CollectionSourcesService);
  private readonly playlists = inject(PlaylistsService);
  private readonly xtream = inject(XtreamDataSource);
  private readonly runtime = inject(RuntimeService);

  /** Newest first. */
  async getRecentItems(request: CollectionScope): Promise<UnifiedCollectionItem[]> {
    const items = await this.sources.collect(request, (playlist, type) => this.read(playlist, type));
    return lastViewedFirst(items);
  }

  removeRecentItem(item: UnifiedCollectionItem): Promise<void> {
    return this.removeRecentItemsBatch([item]);
  }

  async removeRecentItemsBatch(items: readonly UnifiedCollectionItem[]): Promise<void> {
    const titles = items.filter(({ sourceType }) => sourceType === 'xtream');
    const entries = items.filter(({ sourceType }) => sourceType !== 'xtream');
    await Promise.all([
      this.removeTitles(titles),
      ...itemsBySource(entries).map(([playlistId, items]) =>
        this.sources.change(playlistId, 'recentlyViewed', (stored) => withoutItems(stored, items)),
      ),
    ]);
  }

  /** Puts a channel in front of the history, and answers it as it stands there. */
  async recordLivePlayback(item: UnifiedCollectionItem): Promise<UnifiedCollectionItem> {
    const viewed = { ...item, viewedAt: new Date().toISOString() };
    const { playlistId } = item;
    switch (item.sourceType) {
      case 'xtream': {
        const contentId = await this.sources.contentIdOf(item);
        await this.xtream.addRecentItem(contentId, playlistId, shownXtreamTitle(item));
        return { ...viewed, contentId };
      }
      case 'm3u': {
        const entry = m3uEntryOf(viewed);
        if (!entry) return item;
        const stored = await this.playlists.addM3uRecentlyViewed(playlistId, entry);
        this.sources.publish(stored, 'recentlyViewed');
        return viewed;
      }
      case 'stalker': {
        const genre = resolveStalkerLiveGenreId(item);
        const entry = {
          ...toPortalEntry(item),
          // What only its category tells would be lost with it.
          ...(item.radio === 'true' && { radio: 'true' }),
          ...(genre && genre !== '*' && { tv_genre_id: genre }),
          category_id: 'itv',
        };
        const stored = await this.playlists.addPortalRecentlyViewed(playlistId, entry);
        this.sources.publish(stored, 'recentlyViewed');
        return viewed;
      }
    }
  }

  private async read(playlist: PlaylistMeta, type: SourceType): Promise<UnifiedCollectionItem[]> {
    const entries = playlist.recentlyViewed ?? [];
    switch (type) {
      case 'xtream': {
        const rows = await this.xtream.getRecentItems(playlist._id);
        return rows.map((row) => xtreamCollectionItem(row, playlist));
      }
      case 'stalker':
        return entries
          .filter((entry) => entry.source !== 'm3u')
          .map((entry, index) => stalkerCollectionItem(entry, playlist, index, 'viewed'));
      case 'm3u':
        return entries.filter(isM3uRecentItem).map((entry) => m3uRecentItem(entry, playlist));
    }
  }

  private async removeTitles(titles: readonly UnifiedCollectionItem[]): Promise<void> {
    if (titles.length === 0) return;
    const items = await Promise.all(
      titles.map(async (title) => ({
        contentId: await this.sources.contentIdOf(title),
        playlistId: title.playlistId,
      })),
    );
    if (this.runtime.supportsPortalActivityStorage) {
      await changeInHost('dbRemoveRecentItemsBatch', items);
      return;
    }
    for (const { contentId, playlistId } of items) await this.xtream.removeRecentItem(contentId, playlistId);
  }
}

/** Null for a channel without an address: nothing could open it again. */
function m3uEntryOf(item: UnifiedCollectionItem & { viewedAt: string }): M3uRecentEntry | null {
  const { streamUrl: url, name, posterUrl, logo, tvgId, tvgName, groupTitle, viewedAt } = item;
  if (!url?.trim()) return null;
  const poster = posterUrl || logo;
  return {
    source: 'm3u',
    id: url,
    url,
    title: name || url,
    channel_id: item.channelId ?? '',
    ...(poster && { poster_url: poster }),
    ...(tvgId && { tvg_id: tvgId }),
    ...(tvgName && { tvg_name: tvgName }),
    ...(groupTitle && { group_title: groupTitle }),
    category_id: 'live',
    added_at: viewedAt,
  };
}
