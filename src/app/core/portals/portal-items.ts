import type { StalkerCategoryType } from '~common/content-place';
import type { M3uRecentEntry } from '~common/playlists/playlist';
import { membersOf, readEpisodeNumbers, readFlag } from '~common/portals/fields';
import type { ContentType } from '~common/portals/xtream-records';
import { firstText, toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';

/** What is read of the items that portals send: each has only some of this, in forms of its own. */
export interface PortalItem {
  id?: unknown;
  stream_id?: unknown;
  series_id?: unknown;
  movie_id?: unknown;
  title?: unknown;
  o_name?: unknown;
  name?: unknown;
  cover?: unknown;
  logo?: unknown;
  poster_url?: unknown;
  category_id?: unknown;
  stream_type?: unknown;
  radio?: unknown;
  cmd?: unknown;
  is_series?: unknown;
  series?: unknown;
  info?: unknown;
}

export interface StalkerItemTmdbMeta {
  mediaType: 'movie' | 'tv';
  title?: string;
  originalTitle?: string;
  year?: number;
  tmdbId?: number;
  backdropUrl?: string;
}

export function isM3uRecentItem(entry: unknown): entry is M3uRecentEntry {
  const { source, url } = (entry ?? {}) as Partial<M3uRecentEntry>;
  return source === 'm3u' && typeof url === 'string' && url.trim() !== '';
}

/** Some portals file series among the films, with the numbers of their episodes. */
export function isSeriesItem({ is_series, series }: PortalItem): boolean {
  return readFlag(is_series) || readEpisodeNumbers(series).length > 0;
}

export function isStalkerRadioItem(item: PortalItem): boolean {
  return (
    readFlag(item.radio) ||
    keywordOf(item.category_id) === 'radio' ||
    keywordOf(item.stream_type) === 'radio' ||
    toTrimmedString(item.cmd).includes('://radio/')
  );
}

/** The section of a portal that an item belongs to. Each numbers its items on its own. */
export function stalkerItemSection(item: PortalItem): StalkerCategoryType {
  if (isStalkerRadioItem(item)) return 'radio';
  const category = keywordOf(item.category_id);
  if (category === 'itv' || keywordOf(item.stream_type) === 'live') return 'itv';
  return category === 'series' ? 'series' : 'vod';
}

export function stalkerItemContentType(item: PortalItem): ContentType {
  const section = stalkerItemSection(item);
  if (section === 'itv' || section === 'radio') return 'live';
  return section === 'series' || isSeriesItem(item) ? 'series' : 'movie';
}

/** The portal's id of an item; one without gets its place in the list. */
export function itemId(item: PortalItem, prefix = '', index = 0): string {
  return firstText(item.id, item.stream_id, item.series_id, item.movie_id) || `${prefix}-${index}`;
}

/** Empty when there is none. */
export function itemTitle({ title, o_name, name }: PortalItem): string {
  return firstText(title, o_name, name);
}

export function itemPosterUrl({ cover, logo, poster_url }: PortalItem): string {
  return firstText(cover, logo, poster_url);
}

/** What an item tells that helps to find its title in the metadata service. */
export function stalkerItemTmdbMeta(item: PortalItem): StalkerItemTmdbMeta {
  const info = membersOf(item.info);
  const isSeries = keywordOf(item.category_id) === 'series' || isSeriesItem(item);
  const title = toTrimmedString(info['name']);
  const originalTitle = toTrimmedString(info['o_name']);
  const year = yearFromReleaseOrTitle(toTrimmedString(info['releasedate']), title);
  const tmdbId = toPositiveIdString(info['tmdb_id']);
  const backdropUrl = toTrimmedString(info['tmdb_backdrop']);
  return {
    mediaType: isSeries ? 'tv' : 'movie',
    ...(title && { title }),
    ...(originalTitle && { originalTitle }),
    ...(year !== null && { year }),
    ...(tmdbId !== null && { tmdbId: Number(tmdbId) }),
    ...(backdropUrl && { backdropUrl }),
  };
}

function keywordOf(value: unknown): string {
  return toTrimmedString(value).toLowerCase();
}
