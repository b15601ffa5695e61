import type { IsoText } from '../iso-text.ts';
import type { XtreamLiveStream, XtreamSeriesItem, XtreamVodStream } from './xtream-answers.ts';

export type CategoryType = 'live' | 'movies' | 'series';
export type ContentType = 'live' | 'movie' | 'series';

/** How a portal is reached: the connection fields of its source record. */
export interface XtreamPlaylistRecord {
  id: string;
  name: string;
  title?: string;
  type: 'xtream' | 'stalker';
  serverUrl?: string;
  username?: string;
  password?: string;
  serverTimezone?: string;
  /** Address and box of a Stalker portal. */
  url?: string;
  macAddress?: string;
  userAgent?: string;
  referrer?: string;
  origin?: string;
  /** Known after the account was asked; never stored. */
  allowedOutputFormats?: string[];
}

/** A category as the server lists it. */
export interface XtreamCategory {
  category_id: string | number;
  category_name: string;
  parent_id?: string | number | null;
}

export interface XtreamCategoryRow {
  /** The row's own id; `xtream_id` is the provider's. */
  id: number;
  name: string;
  playlist_id: string;
  type: CategoryType;
  xtream_id: number;
  hidden: boolean;
  locked: boolean;
}

type ProviderKeys = Partial<XtreamLiveStream & XtreamVodStream & XtreamSeriesItem>;

/** A channel, film or series of the catalogue, with all keys that the provider gave it. */
export interface XtreamContentRow extends Omit<
  ProviderKeys,
  'name' | 'title' | 'category_id' | 'added' | 'rating'
> {
  /** What favourites and history refer to: the row's own id, in the web version one made of type and provider's id. */
  id: number;
  /** The provider's stream or series id. */
  xtream_id: number;
  type: ContentType;
  title: string;
  name: string;
  poster_url: string;
  backdrop_url?: string;
  /** The `id` of its `XtreamCategoryRow`; 0 when the provider does not list the category. */
  category_id: number | string;
  /** Further categories that it is in, by the provider's ids. */
  more_categories?: number[];
  /** In the provider's order. */
  position?: number;
  /** The provider's date; empty when there is none. */
  added: string | number;
  rating: string;
  rating_imdb?: string | number | null;
  /** Live channels on the desktop: JSON text of the language, region, genre, quality and brand in the name. */
  facets_json?: string;
  tmdb_id?: number;
  release_year?: number;
  original_title?: string;
  /** On lists across sources. */
  playlist_id?: string;
  playlist_name?: string;
}

/** A favourite, recently viewed or newly added item of the catalogue. */
export interface XtreamCollectionRow {
  id: number;
  playlist_id: string;
  /** On lists across sources. */
  playlist_name?: string;
  type: ContentType;
  xtream_id: number;
  title: string;
  poster_url: string;
  backdrop_url?: string;
  category_id: number;
  /** As of an `XtreamContentRow`. */
  more_categories?: number[];
  rating?: string;
  /** The channel's id in the guide, as the portal names it. */
  epg_channel_id?: string;
  tv_archive?: number;
  tv_archive_duration?: number;
  /** Favourites and newly added items. */
  added_at?: IsoText;
  /** Place among the favourites, from 0. */
  position?: number;
  /** Recently viewed items. */
  viewed_at?: IsoText;
  tmdb_id?: number;
  release_year?: number;
  original_title?: string;
}

export type CatalogSortMode =
  'date-desc' | 'date-asc' | 'name-asc' | 'name-desc' | 'rating-desc' | 'rating-asc';

/** The list in which a page shows the titles of a section. */
export interface CatalogListing {
  /** The id of the category's row; null for all titles. */
  categoryId: number | null;
  order: CatalogSortMode;
  /** In which names are compared. */
  language: string;
}

/** Which results of a search are asked for. */
export interface ResultPage {
  limit: number;
  offset: number;
}

/** A hit of the search over all sources. */
export type GlobalSearchResult = XtreamSearchResult | M3uSearchResult;

interface SearchResult {
  title: string;
  poster_url?: string;
  type: ContentType;
  playlist_id: string;
  playlist_name: string;
}

export interface XtreamSearchResult extends SearchResult {
  source_type: 'xtream';
  id: number;
  category_id: number;
  xtream_id: number;
}

export interface M3uSearchResult extends SearchResult {
  source_type: 'm3u';
  /** Unique among all results. */
  id: string;
  category_id: string;
  xtream_id: string;
  stream_url: string;
  /** `true` for a radio station. */
  radio?: string;
}

/** A film or series of some source whose title equals one that was asked for. */
export interface TitleMatch {
  playlistId: string;
  playlistName: string;
  type: 'movie' | 'series';
  xtreamId: number;
  /** The category's row id, for links. */
  categoryId: number;
  /** The provider's category id, by which categories are locked. */
  providerCategoryId: number;
  /** The same of all others that it is in. */
  moreCategoryIds?: readonly number[];
  /** The title as it was asked for. */
  queryTitle: string;
  /** The year at the end of the stored title, when the titles are equal only without it. */
  trailingYear: number | null;
}
