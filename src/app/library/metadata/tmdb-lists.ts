import { tmdbPosterUrl } from './artwork';
import {
  type TmdbMediaType,
  tmdbOriginalName,
  type TmdbPage,
  tmdbRating,
  type TmdbTitle,
  tmdbTitleName,
  tmdbYear,
} from './tmdb-records';

interface ListedTitle {
  tmdbId: number;
  mediaType: TmdbMediaType;
  title: string;
  year: number | null;
  posterUrl: string | null;
  rating: string | null;
}

export interface TrendingTitle extends ListedTitle {
  popularity: number;
}

export interface DiscoveredTitle extends ListedTitle {
  /** Where it differs from the title. */
  originalTitle: string | null;
}

export interface DiscoverFacets {
  year?: number | null;
  genreId?: number | null;
  countryCode?: string | null;
}

function toListedTitle(mediaType: TmdbMediaType, title: TmdbTitle): ListedTitle {
  return {
    tmdbId: title.id,
    mediaType,
    title: tmdbTitleName(title),
    year: tmdbYear(title),
    posterUrl: tmdbPosterUrl(title.poster_path),
    rating: tmdbRating(title),
  };
}

export function toTrendingTitle(mediaType: TmdbMediaType, title: TmdbTitle): TrendingTitle {
  return { ...toListedTitle(mediaType, title), popularity: title.popularity ?? 0 };
}

/** Pages may overlap, as popularity changes while they are read. */
export function toDiscoveredTitles(mediaType: TmdbMediaType, pages: readonly TmdbPage[]): DiscoveredTitle[] {
  const titles = new Map<number, DiscoveredTitle>();
  for (const result of pages.flatMap(({ results = [] }) => results)) {
    const title = toListedTitle(mediaType, result);
    const original = tmdbOriginalName(result);
    const originalTitle = original === title.title ? null : original || null;
    if (title.title !== '' && !titles.has(result.id)) titles.set(result.id, { ...title, originalTitle });
  }
  return [...titles.values()];
}
