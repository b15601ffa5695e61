import { readEpisodeNumbers } from '~common/portals/fields';
import { leadingIdPart } from '~common/text/loose-values';
import type { StalkerCatalogItem } from '../items/stalker-records';
import type { StalkerContentType } from '../protocol/stalker-request';

/**
 * How a portal keeps the episodes of a series: as numbers of one film, in a list for each season, or as numbers of each
 * season.
 */
export type StalkerSeriesMode = 'embedded-vod' | 'lazy-vod' | 'regular-series';

export function stalkerSeriesMode(section: StalkerContentType, item: StalkerCatalogItem): StalkerSeriesMode {
  if (section !== 'vod') return 'regular-series';
  return readEpisodeNumbers(item['series']).length > 0 ? 'embedded-vod' : 'lazy-vod';
}

/** The number under which positions and downloads of a series are kept; 0 when it has none. */
export function toSeriesId(value: unknown): number {
  return Number(leadingIdPart(value)) || 0;
}
