import type { StalkerCategoryType } from '~common/content-place';
import type { IsoText } from '~common/iso-text';
import { contentTypeOf } from '~common/playlists/channel-kind';
import type { M3uChannel, PortalItemEntry } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import type { ContentType } from '~common/portals/xtream-records';
import { toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { stalkerItemSection } from '~/core/portals/portal-items';

/** A favourite or recently viewed item of any source. */
export interface UnifiedCollectionItem {
  /** Names the item among those of its type. */
  uid: string;
  sourceType: SourceType;
  /** Entries of M3U lists are always live. */
  contentType: ContentType;
  playlistId: string;
  playlistName: string;
  name: string;
  logo?: string | null;
  posterUrl?: string | null;
  /** Favourites only. */
  addedAt?: IsoText;
  /** Recent items only. */
  viewedAt?: IsoText;
  /** Place among the favourites that the user gave it. */
  position?: number;
  /** `true` for a radio station. */
  radio?: string;

  /** M3U */
  streamUrl?: string;
  channelId?: string;
  m3uChannel?: M3uChannel;
  /** Unknown for some recent items. */
  groupTitle?: string;
  /** The channel's id in the guide; for Stalker channels their own id. */
  tvgId?: string;
  /** Its name in the guide, for channels of M3U lists without an id there. */
  tvgName?: string;
  /** Goes before `tvgId` where the guide knows an Xtream channel by another name. */
  epgChannelId?: string;

  /** Xtream: the provider's id, and the one by which favourites and history name the title. */
  xtreamId?: number;
  contentId?: number;
  /** 1 where earlier programmes can be played, for so many days. */
  tvArchive?: number | null;
  tvArchiveDuration?: number | null;
  categoryId?: string | number;
  /** What the metadata service is asked with, and its picture. */
  tmdbId?: number;
  releaseYear?: number;
  originalTitle?: string;
  backdropUrl?: string;

  /** Stalker, with the item as it is stored, and the portal it came from. */
  stalkerId?: string;
  stalkerCmd?: string;
  stalkerItem?: PortalItemEntry;
  stalkerGenreId?: string;
  stalkerPortalUrl?: string;
  stalkerMacAddress?: string;
}

/** What an item is said to be: a film in an M3U list stands and plays among channels, but is none. */
export function shownTypeOf(item: UnifiedCollectionItem): ContentType {
  const { sourceType, contentType, streamUrl = '', name, radio = '' } = item;
  return sourceType === 'm3u' ? contentTypeOf({ url: streamUrl, name, radio }) : contentType;
}

/** Which list is shown. */
export interface CollectionLoadRequest {
  mode: 'favorites' | 'recent';
  /** `playlist` shows one source, where there is a `playlistId`. */
  scope: 'playlist' | 'all';
  playlistId?: string | null;
  /** The kind of that source. */
  portalType?: SourceType | null;
}

/** The episode at which a series goes on. */
export interface SeriesResumeTarget {
  seriesXtreamId: number;
  contentXtreamId: number;
  seasonNumber: number;
  episodeNumber: number;
}

/** Where a title goes on: the episode of a series, or the film itself. */
export type ResumeTarget = SeriesResumeTarget | 'film';

export function buildCollectionUid(source: SourceType, playlistId: string, id: string | number): string {
  return `${source}::${playlistId}::${id}`;
}

export function isSameItem(a: UnifiedCollectionItem, b: UnifiedCollectionItem): boolean {
  return a.uid === b.uid && a.contentType === b.contentType && stalkerSectionOf(a) === stalkerSectionOf(b);
}

/** The section in which a portal lists the item; for other sources it says nothing. */
export function stalkerSectionOf(item: UnifiedCollectionItem): StalkerCategoryType {
  if (item.stalkerItem) return stalkerItemSection(item.stalkerItem);
  if (item.contentType === 'live') return item.radio === 'true' ? 'radio' : 'itv';
  return item.contentType === 'series' ? 'series' : 'vod';
}

/** The items of each source, by its id. */
export function itemsBySource(
  items: readonly UnifiedCollectionItem[],
): [playlistId: string, items: UnifiedCollectionItem[]][] {
  const ids = new Set(items.map(({ playlistId }) => playlistId));
  return [...ids].map((id) => [id, items.filter(({ playlistId }) => playlistId === id)]);
}

export function toSeriesResumeTarget(value: unknown): SeriesResumeTarget | undefined {
  const { seriesXtreamId, contentXtreamId, seasonNumber, episodeNumber } = (value ??
    {}) as Partial<SeriesResumeTarget>;
  const isFrom = (lowest: number, number: unknown): boolean =>
    Number.isInteger(number) && Number(number) >= lowest;
  const isValid =
    isFrom(1, seriesXtreamId) &&
    isFrom(1, contentXtreamId) &&
    isFrom(0, seasonNumber) &&
    isFrom(0, episodeNumber);
  return isValid
    ? ({ seriesXtreamId, contentXtreamId, seasonNumber, episodeNumber } as SeriesResumeTarget)
    : undefined;
}

/** Reads a film or series that another page handed over. */
export function normalizeCollectionItem(value: unknown): UnifiedCollectionItem | undefined {
  const item = (typeof value === 'object' && value !== null ? value : {}) as Record<
    keyof UnifiedCollectionItem,
    unknown
  >;
  const text = (field: keyof UnifiedCollectionItem) => toTrimmedString(item[field]) || undefined;
  const id = (field: keyof UnifiedCollectionItem) =>
    Number(toPositiveIdString(item[field]) ?? NaN) || undefined;
  const { sourceType, contentType } = item;
  const uid = text('uid');
  const name = text('name');
  const playlistId = text('playlistId');
  if (
    (sourceType !== 'xtream' && sourceType !== 'stalker') ||
    (contentType !== 'movie' && contentType !== 'series') ||
    !uid ||
    !name ||
    !playlistId
  ) {
    return undefined;
  }
  return {
    uid,
    sourceType,
    contentType,
    playlistId,
    playlistName: text('playlistName') ?? '',
    name,
    logo: text('logo'),
    posterUrl: text('posterUrl') ?? text('logo'),
    addedAt: text('addedAt'),
    viewedAt: text('viewedAt'),
    categoryId: text('categoryId'),
    xtreamId: id('xtreamId'),
    contentId: id('contentId'),
    stalkerId: text('stalkerId'),
    stalkerCmd: text('stalkerCmd'),
    stalkerItem: (item.stalkerItem ?? undefined) as PortalItemEntry | undefined,
    stalkerGenreId: text('stalkerGenreId'),
    stalkerPortalUrl: text('stalkerPortalUrl'),
    stalkerMacAddress: text('stalkerMacAddress'),
  };
}

/** The category under which a portal's item is stored when its own is not known. */
function stalkerCategoryType(type: string): 'itv' | 'vod' | 'series' {
  if (type === 'series') return 'series';
  return type === 'itv' || type === 'live' ? 'itv' : 'vod';
}

/** The stored item with a category, or what a list tells of it. */
export function toStalkerItem(
  stored: PortalItemEntry | null | undefined,
  row: {
    id: string | number;
    title: string;
    type: string;
    category_id?: string | number | null;
    poster_url?: string | null;
  },
): PortalItemEntry {
  const category_id =
    toTrimmedString(stored?.category_id) || toTrimmedString(row.category_id) || stalkerCategoryType(row.type);
  if (stored) return { ...stored, category_id };
  const { id, title, poster_url } = row;
  const picture = poster_url ?? '';
  return { id, title, name: title, o_name: title, category_id, cover: picture, logo: picture };
}
