/*
 * Turns raw TMDB list entries into the records that trending and discover lists are made of. Both
 * kinds share one mapping; trending titles add their popularity, by which the caller ranks them,
 * and discovered titles are merged over several pages.
 */
import { tmdbPosterUrl } from './artwork';
import {
  type TmdbMediaType,
  tmdbNames,
  type TmdbPage,
  tmdbRating,
  type TmdbTitle,
  tmdbYear,
} from './tmdb-records';

export interface DiscoveredTitle {
  tmdbId: number;
  mediaType: TmdbMediaType;
  title: string;
  /** Where it differs from the title. */
  originalTitle: string | null;
  year: number | null;
  posterUrl: string | null;
  rating: string | null;
}

export interface TrendingTitle extends DiscoveredTitle {
  popularity: number;
}

export interface DiscoverFacets {
  year?: number | null;
  genreId?: number | null;
  countryCode?: string | null;
}

function toDiscoveredTitle(mediaType: TmdbMediaType, title: TmdbTitle): DiscoveredTitle {
  return {
    tmdbId: title.id,
    mediaType,
    ...tmdbNames(title),
    year: tmdbYear(title),
    posterUrl: tmdbPosterUrl(title.poster_path),
    rating: tmdbRating(title),
  };
}

/**
 * A missing popularity counts as 0, so such a title sorts to the end instead of upsetting the
 * comparison with NaN.
 */
export function toTrendingTitle(mediaType: TmdbMediaType, title: TmdbTitle): TrendingTitle {
  return { ...toDiscoveredTitle(mediaType, title), popularity: title.popularity ?? 0 };
}

/** Pages may overlap, as popularity changes while they are read. */
export function toDiscoveredTitles(mediaType: TmdbMediaType, pages: readonly TmdbPage[]): DiscoveredTitle[] {
  // Keyed by id, which is enough because all pages are of one media type. The first occurrence
  // wins and insertion order is kept, so the titles stay in the order of the pages.
  const titles = new Map<number, DiscoveredTitle>();
  for (const result of pages.flatMap(({ results = [] }) => results)) {
    const title = toDiscoveredTitle(mediaType, result);
    if (title.title !== '' && !titles.has(result.id)) titles.set(result.id, title);
  }
  return [...titles.values()];
}
