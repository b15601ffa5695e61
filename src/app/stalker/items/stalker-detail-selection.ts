/*
 * Builds the plain objects that describe an opened title, without keeping any state. A film is
 * held twice, as the item and in the form of the film's page; a series only as the item.
 */
import type { PortalItemEntry } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import { isSeriesItem } from '~/core/portals/portal-items';
import { stalkerVodDetail, type VodDetailSource } from '~/library/metadata/vod-details';
import { isStalkerSeriesItem } from './stalker-ids';
import type { StalkerCatalogItem } from './stalker-records';

export type StalkerFilm = Extract<VodDetailSource<StalkerCatalogItem>, { type: 'stalker' }>;

/** An opened title; as a film also in the form that the film's page takes. */
export interface StalkerDetailSelection {
  itemDetails: StalkerCatalogItem | null;
  vodDetailsItem: StalkerFilm | null;
}

/**
 * A null `vodDetailsItem` beside a set `itemDetails` therefore means a series.
 */
export function stalkerDetailSelection(item: StalkerCatalogItem, playlistId: string): StalkerDetailSelection {
  return {
    itemDetails: item,
    vodDetailsItem: isSeriesItem(item) ? null : stalkerVodDetail(item, playlistId),
  };
}

export function emptyStalkerDetailSelection(): StalkerDetailSelection {
  return { itemDetails: null, vodDetailsItem: null };
}

/** What `app-stalker-inline-detail` is given for an item of a collection. */
export interface StalkerCollectionDetailState {
  categoryId: 'vod' | 'series' | null;
  seriesItem: StalkerCatalogItem | null;
  isSeries: boolean;
  vodDetailsItem: StalkerFilm | null;
}

/**
 * The category 'movie' leads to 'vod'. A category of the portal's own, such as '42', isn't listed
 * and ends as null.
 */
const SECTIONS: Partial<Record<string, 'vod' | 'series'>> = { vod: 'vod', movie: 'vod', series: 'series' };

/**
 * Without a `section` the item's own category decides. `isSeries` is judged from the item alone,
 * so it can be true while `categoryId` is null. Without an item the film is dropped as well.
 */
export function stalkerCollectionDetailState(
  item: StalkerCatalogItem | null,
  vodDetailsItem: StalkerFilm | null,
  section: PortalItemEntry['category_id'] = item?.category_id,
): StalkerCollectionDetailState {
  return {
    categoryId: (item && SECTIONS[toTrimmedString(section)]) ?? null,
    seriesItem: item,
    isSeries: item !== null && isStalkerSeriesItem(item),
    vodDetailsItem: item && vodDetailsItem,
  };
}
