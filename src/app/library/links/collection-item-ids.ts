import type { PortalItemEntry } from '~common/playlists/playlist';
import { readEpisodeNumbers, readFlag } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import type { UnifiedCollectionItem } from '../collections/collection-item';

type StalkerItem = PortalItemEntry | null | undefined;

const SECTIONS = ['itv', 'radio', 'vod', 'series'];

/** The id that the uid ends in. */
export function getUidItemId(uid: string): string {
  return uid.slice(uid.lastIndexOf('::') + 2);
}

export function getStalkerItemId(item: unknown): string | null {
  const { id, stream_id } = (item ?? {}) as Record<string, unknown>;
  return toTrimmedString(id) || toTrimmedString(stream_id) || null;
}

/** A series that the portal files among the films opens there. */
export function resolveStalkerItemKind(
  { contentType }: Pick<UnifiedCollectionItem, 'contentType'>,
  item: StalkerItem,
): 'movie' | 'series' {
  // Portals flag the series of both sections; of those among the films, entries have another category.
  const isAmongSeries = toTrimmedString(item?.category_id).toLowerCase() === 'series';
  const isFiledAsFilm =
    readEpisodeNumbers(item?.['series']).length > 0 || (readFlag(item?.['is_series']) && !isAmongSeries);
  return contentType === 'series' && !isFiledAsFilm ? 'series' : 'movie';
}

export function resolveCollectionCategoryId(
  { categoryId }: Pick<UnifiedCollectionItem, 'categoryId'>,
  item: StalkerItem,
  kind: 'movie' | 'series',
): string | number | undefined {
  const category = categoryId ?? item?.category_id;
  return kind === 'movie' && toTrimmedString(category).toLowerCase() === 'series' ? 'vod' : category;
}

/** The genre in which the portal lists the channel; `*` for all of them. */
export function resolveStalkerLiveGenreId(
  item: Pick<UnifiedCollectionItem, 'stalkerGenreId' | 'stalkerItem' | 'categoryId'>,
): string | null {
  const genreOf = (category: unknown): string => {
    const text = toTrimmedString(category);
    return SECTIONS.includes(text.toLowerCase()) ? '' : text;
  };
  return (
    toTrimmedString(item.stalkerGenreId) ||
    toTrimmedString(item.stalkerItem?.['tv_genre_id']) ||
    genreOf(item.stalkerItem?.category_id) ||
    genreOf(item.categoryId) ||
    (item.stalkerItem ? '*' : null)
  );
}
