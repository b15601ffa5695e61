/*
 * Turns what each kind of source stores about a favourite or a recent title into the one item
 * shape that the collection lists share. Every item gets a uid made of source, playlist id and the
 * source's own key, and its date goes into `addedAt` or `viewedAt` depending on the list. For
 * Xtream there is also a way back, from the item to the fields of a shown title.
 */
import type { M3uChannel, M3uRecentEntry, PlaylistMeta, PortalItemEntry } from '~common/playlists/playlist';
import { readTexts } from '~common/portals/fields';
import type { XtreamCollectionRow } from '~common/portals/xtream-records';
import { firstText } from '~common/text/loose-values';
import { toIsoDate } from '~common/timestamps';
import type { ShownTitle } from '~/playlists/xtream/xtream-data-source';
import {
  isStalkerRadioItem,
  itemId,
  itemPosterUrl,
  itemTitle,
  stalkerItemContentType,
} from '~/core/portals/portal-items';
import { buildCollectionUid, type UnifiedCollectionItem } from './collection-item';

/**
 * Takes the place of a missing date for M3U and Xtream favourites, so that they count as the
 * oldest.
 */
const EPOCH_START = new Date(0).toISOString();

/**
 * A stored channel has no date of its own, so all favourites of one list share the date of its
 * last update, or else of its import.
 */
export function m3uFavoriteItem(channel: M3uChannel, playlist: PlaylistMeta): UnifiedCollectionItem {
  const { id, url, name, tvg, radio } = channel;
  // The address goes first because recent entries are keyed by it too: a channel then has the same
  // uid in both lists.
  const key = firstText(url, id);
  return {
    ...m3uItem(playlist, key),
    name: firstText(name, tvg.name, id, key),
    logo: tvg.logo,
    posterUrl: tvg.logo,
    addedAt: toIsoDate(playlist.updateDate ?? playlist.importDate) || EPOCH_START,
    radio,
    streamUrl: url,
    channelId: id,
    tvgId: tvg.id,
    tvgName: tvg.name,
    groupTitle: channel.group.title,
    m3uChannel: channel,
  };
}

export function m3uRecentItem(entry: M3uRecentEntry, playlist: PlaylistMeta): UnifiedCollectionItem {
  const { url, title, tvg_name, channel_id, poster_url } = entry;
  return {
    ...m3uItem(playlist, url.trim()),
    name: firstText(title, tvg_name, channel_id, url),
    logo: poster_url,
    posterUrl: poster_url,
    viewedAt: toIsoDate(entry.added_at),
    streamUrl: url,
    channelId: channel_id,
    tvgId: entry.tvg_id,
    tvgName: tvg_name,
    groupTitle: entry.group_title,
  };
}

/**
 * `as const` keeps 'm3u' and 'live' as literal types, without which the spread would not fit the
 * unions of the item.
 */
function m3uItem({ _id, title, filename }: PlaylistMeta, key: string) {
  return {
    uid: buildCollectionUid('m3u', _id, key),
    sourceType: 'm3u',
    contentType: 'live',
    playlistId: _id,
    playlistName: title || filename || 'M3U',
  } as const;
}

export function xtreamCollectionItem(
  row: XtreamCollectionRow,
  { _id, title }: PlaylistMeta,
): UnifiedCollectionItem {
  // A row without `viewed_at` is taken for a favourite. Row 3 of account x with the database id
  // 1003 becomes `xtream::x::3` with `contentId` 1003; a film and a series may share that uid, so
  // compare the content type as well.
  return {
    uid: buildCollectionUid('xtream', _id, row.xtream_id),
    sourceType: 'xtream',
    contentType: row.type === 'live' || row.type === 'series' ? row.type : 'movie',
    playlistId: _id,
    playlistName: row.playlist_name || title || 'Xtream',
    name: row.title,
    logo: row.poster_url,
    posterUrl: row.poster_url,
    ...(row.viewed_at === undefined
      ? { addedAt: toIsoDate(row.added_at) || EPOCH_START, position: row.position }
      : { viewedAt: row.viewed_at }),
    xtreamId: row.xtream_id,
    contentId: row.id,
    categoryId: row.category_id,
    epgChannelId: row.epg_channel_id,
    tvArchive: row.tv_archive,
    tvArchiveDuration: row.tv_archive_duration,
    tmdbId: row.tmdb_id,
    releaseYear: row.release_year,
    originalTitle: row.original_title,
    backdropUrl: row.backdrop_url,
  };
}

/** What an entry made of the item is to show. */
export function shownXtreamTitle(item: UnifiedCollectionItem): ShownTitle {
  return {
    title: item.name,
    poster_url: firstText(item.posterUrl, item.logo),
    backdrop_url: item.backdropUrl,
    category_id: item.categoryId,
    tv_archive: item.tvArchive,
    tv_archive_duration: item.tvArchiveDuration,
  };
}

/** A favourite, or with `viewed` a recent item. The index names an item without an id. */
export function stalkerCollectionItem(
  stored: PortalItemEntry,
  playlist: PlaylistMeta,
  index: number,
  date: 'added' | 'viewed',
): UnifiedCollectionItem {
  // Earlier versions stored texts as portals send them.
  const entry = readTexts(structuredClone(stored));
  // All that follows reads the deep copy, which also becomes `stalkerItem`, so changes to the item
  // never reach the stored record.
  const id = itemId(entry, playlist._id, index);
  const contentType = stalkerItemContentType(entry);
  const picture = itemPosterUrl(entry);
  const isRadio = isStalkerRadioItem(entry);
  // The argument `date` completes the field name: 'viewed' fills `viewedAt` and leaves `addedAt`
  // unset. No start date is put in for a missing one here.
  return {
    // Stations are live too, and numbered on their own.
    uid: buildCollectionUid('stalker', playlist._id, isRadio ? `radio::${id}` : id),
    sourceType: 'stalker',
    contentType,
    playlistId: playlist._id,
    playlistName: playlist.title || 'Stalker Portal',
    name: itemTitle(entry),
    logo: picture,
    posterUrl: picture,
    [`${date}At`]: toIsoDate(entry.added_at),
    radio: isRadio ? 'true' : undefined,
    tvgId: contentType === 'live' ? id : undefined,
    categoryId: entry.category_id,
    stalkerId: id,
    stalkerCmd: entry.cmd,
    stalkerItem: entry,
    stalkerGenreId: firstText(entry['tv_genre_id']) || undefined,
    stalkerPortalUrl: playlist.portalUrl,
    stalkerMacAddress: playlist.macAddress,
  };
}
