/*
 * Turns the `recentlyViewed` entries kept with playlists into activity rows of one common shape.
 * The type of each source decides which entries count and which mapper builds the row; rows come
 * out in the order of the playlists and their entries, not sorted by date.
 */
import type { GlobalActivityItem } from '~common/activity-item';
import type { M3uRecentEntry, PlaylistMeta, PortalItemEntry } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { toIsoDate } from '~common/timestamps';
import {
  isM3uRecentItem,
  isSeriesItem,
  itemId,
  itemPosterUrl,
  itemTitle,
  stalkerItemContentType,
  stalkerItemTmdbMeta,
} from '~/core/portals/portal-items';

/** The recently viewed items of M3U lists and Stalker portals, with names for sources that have none. */
export function collectPortalRecentItems(
  playlists: readonly PlaylistMeta[],
  fallbackNames: { stalker: string; m3u: string },
): GlobalActivityItem[] {
  return playlists.flatMap((playlist) => {
    const entries = playlist.recentlyViewed ?? [];
    switch (sourceTypeOf(playlist)) {
      case 'xtream':
        // Xtream sources add no rows here, even if their record holds entries.
        return [];
      case 'stalker':
        // Entries marked as m3u don't belong to a portal and are left out. The index still counts
        // them, as it is the place in the whole stored list.
        return entries.flatMap((entry, index) =>
          entry.source === 'm3u' ? [] : [stalkerRow(entry, playlist, index, fallbackNames.stalker)],
        );
      case 'm3u':
        return entries.filter(isM3uRecentItem).map((entry) => m3uRow(entry, playlist, fallbackNames.m3u));
    }
  });
}

function stalkerRow(
  entry: PortalItemEntry,
  playlist: PlaylistMeta,
  index: number,
  fallbackName: string,
): GlobalActivityItem {
  // The same id serves as `id` and `xtream_id`, and the untouched entry goes along as
  // `stalker_item`.
  const id = itemId(entry, playlist._id, index);
  return {
    id,
    title: itemTitle(entry),
    type: stalkerItemContentType(entry),
    playlist_id: playlist._id,
    playlist_name: playlist.title || fallbackName,
    source: 'stalker',
    viewed_at: toIsoDate(entry.added_at),
    category_id: toTrimmedString(entry.category_id),
    xtream_id: id,
    poster_url: itemPosterUrl(entry),
    backdrop_url: stalkerItemTmdbMeta(entry).backdropUrl,
    stalker_item: entry,
    ...(isSeriesItem(entry) && { watch_kind: 'series' }),
  };
}

function m3uRow(entry: M3uRecentEntry, playlist: PlaylistMeta, fallbackName: string): GlobalActivityItem {
  // Title and guide key fall back in different orders: the title prefers `title`, the key prefers
  // `tvg_id` and `tvg_name`. With a blank title and only `channel_id` 'news', both become 'news'.
  // The address is the last resort for the title but never a key, which is undefined when no text
  // is found.
  const { url, title, tvg_id, tvg_name, channel_id } = entry;
  return {
    id: firstText(entry.id, url),
    title: firstText(title, tvg_name, channel_id, url),
    type: 'live',
    playlist_id: playlist._id,
    playlist_name: playlist.title || playlist.filename || fallbackName,
    source: 'm3u',
    viewed_at: toIsoDate(entry.added_at),
    category_id: entry.category_id || 'live',
    xtream_id: url,
    poster_url: entry.poster_url,
    epg_lookup_key: firstText(tvg_id, tvg_name, title, channel_id) || undefined,
  };
}
