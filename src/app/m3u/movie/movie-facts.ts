/*
 * Turns a movie's TMDB record, which may be absent altogether, into one fixed shape of texts,
 * picture addresses and lists.
 */
import { formatNumber } from '~/core/locale/formats';
import { formatDuration } from '~/core/text/duration';
import { tmdbBackdropUrl, tmdbPosterUrl } from '~/library/metadata/artwork';
import { mapTmdbCastPeople, topTmdbCast } from '~/library/metadata/tmdb-people';
import type { TmdbTitleDetails } from '~/library/metadata/tmdb-records';

/** What the page of a movie says about it. Texts are empty where nothing is known. */
export function movieFacts(movie: TmdbTitleDetails | null | undefined) {
  // A missing average becomes NaN and a null one 0; both fail the `> 0` test below, so no rating
  // is shown.
  const average = Number(movie?.vote_average);
  // The runtime comes in minutes and the formatter takes seconds: 95 becomes 5700 and reads `1 h
  // 35 min`. Empty tags drop out.
  return {
    title: movie?.title?.trim() ?? '',
    overview: movie?.overview?.trim() ?? '',
    posterUrl: tmdbPosterUrl(movie?.poster_path),
    backdropUrl: tmdbBackdropUrl(movie?.backdrop_path),
    rating: average > 0 && movie?.vote_count ? formatNumber(average, 1) : '',
    tags: [
      /^\d{4}/.exec(movie?.release_date ?? '')?.[0] ?? '',
      (movie?.genres ?? [])
        .map(({ name }) => name)
        .filter(Boolean)
        .join(', '),
      formatDuration((movie?.runtime ?? 0) * 60),
    ].filter((tag) => tag !== ''),
    cast: mapTmdbCastPeople(topTmdbCast(movie?.credits)),
    directors: (movie?.credits?.crew ?? [])
      .filter(({ job }) => job === 'Director')
      .map(({ name }) => name)
      .join(', '),
  };
}
