import type { ContentType } from './portals/xtream-records.ts';

export type StalkerCategoryType = 'itv' | 'vod' | 'series' | 'radio';

/** Where in its source a channel or title belongs: by this the parental lock knows whether to withhold it. */
export type ContentPlace =
  /** The group is missing where it is not known. */
  | { source: 'm3u'; playlistId: string; groupTitle?: string }
  /** The provider's category id, which is not the one of the category's row. */
  | {
      source: 'xtream';
      playlistId: string;
      type: ContentType;
      providerCategoryId?: string | number;
      /** Of a title that is in several. */
      moreCategoryIds?: readonly number[];
    }
  /** The category is missing where it is not known. Portals also file series among the films, hence several types. */
  | { source: 'stalker'; playlistId: string; types: StalkerCategoryType[]; categoryId?: string };
