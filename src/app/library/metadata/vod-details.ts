/*
 * Brings the film and series details of two kinds of sources, Xtream accounts and Stalker portals,
 * into one view model for the details page. Each source has its own function for the fields that
 * it names in its own way, and commonView reads those that both name alike. Texts pass through
 * textOf, so that empty ones become null and the page has a single case to check. A separate
 * lookup turns a production status into a translation key.
 */
import type { DownloadMetadataSnapshot } from '~common/downloads/download';
import { readYear } from '~common/portals/fields';
import type { XtreamVodInfo } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import type { TitleMetadata } from '~common/title-metadata';
import { describeDuration } from '~/core/text/duration';
import type { TmdbMediaType } from './tmdb-records';

type LooseText = string | number | null;

/** The details of a film or series of a Stalker portal. */
export interface PortalTitleInfo extends TitleMetadata {
  name?: LooseText;
  /** The title in its own language. */
  o_name?: LooseText;
  description?: LooseText;
  movie_image?: LooseText;
  releasedate?: LooseText;
  genre?: LooseText;
  director?: LooseText;
  actors?: LooseText;
  rating_imdb?: LooseText;
  rating_kinopoisk?: LooseText;
  tmdb_backdrop?: string;
  tmdb_trailer?: string;
  tmdb_media_type?: TmdbMediaType;
}

/** A film as its page shows it; null where nothing is known. */
export interface VodDetailsViewModel {
  title: string;
  description: string | null;
  posterUrl: string | null;
  backdropUrl: string | null;
  year: number | null;
  genre: string | null;
  duration: string | null;
  country: string | null;
  director: string | null;
  actors: string | null;
  /**
   * Both view functions here fill it with text, even where the source sends a number.
   */
  rating: string | number | null;
  ratingKinopoisk: string | null;
  /** A link of any form, or the video's id. */
  youtubeTrailer: string | null;
  tmdbCast: TitleMetadata['tmdb_cast'];
  tmdbDirectors: TitleMetadata['tmdb_directors'];
  tmdbRecommendations: TitleMetadata['tmdb_recommendations'];
  tmdbGenres: TitleMetadata['tmdb_genres'];
  tmdbCountries: TitleMetadata['tmdb_countries'];
  /**
   * Set for portal titles only; the view of an Xtream film leaves it out.
   */
  tmdbMediaType?: TmdbMediaType;
  /** What no page shows, and downloads keep. */
  kept?: KeptDetails;
}

type KeptDetails = Pick<DownloadMetadataSnapshot, 'originalTitle' | 'releaseDate' | 'status' | 'tmdbId'>;

/**
 * Missing values stay undefined here, unlike the null of the view model. An id that is missing, 0
 * or not a number becomes undefined through the ||, as Number gives NaN or 0 for it.
 */
export function keptDetails(info: PortalTitleInfo): KeptDetails {
  return {
    originalTitle: toTrimmedString(info.o_name),
    releaseDate: toTrimmedString(info.releasedate),
    status: info.tmdb_status,
    tmdbId: Number(info.tmdb_id) || undefined,
  };
}

/** A film of an Xtream account. */
export function viewXtreamFilm(film: XtreamVodInfo): VodDetailsViewModel {
  // An answer without info still gives a complete view, with an empty title and null for the
  // unknown fields.
  const info = film.info ?? {};
  // Where textOf gets two values, the first that has text wins: the name in info goes before the
  // one in movie_data, and the description before the plot. Only the title falls back to empty
  // text, because its type does not allow null.
  return {
    ...commonView(info),
    title: textOf(info.name, film.movie_data?.name) ?? '',
    description: textOf(info.description, info.plot),
    posterUrl: textOf(info.movie_image, info.cover_big),
    backdropUrl: textOf(info.backdrop_path?.[0]),
    duration: describeDuration(info.duration, info.duration_secs) || null,
    country: textOf(info.country),
    actors: textOf(info.actors, info.cast),
    youtubeTrailer: textOf(info.youtube_trailer),
  };
}

/** A film or series of a Stalker portal. */
export function viewPortalTitle(info: PortalTitleInfo): VodDetailsViewModel {
  // The title in its own language goes before the translated one. Duration and country are null
  // whatever the portal answered.
  return {
    ...commonView(info),
    title: textOf(info.o_name, info.name) ?? '',
    description: textOf(info.description),
    posterUrl: textOf(info.movie_image),
    backdropUrl: textOf(info.tmdb_backdrop),
    duration: null,
    country: null,
    actors: textOf(info.actors),
    youtubeTrailer: textOf(info.tmdb_trailer),
    tmdbMediaType: info.tmdb_media_type,
  };
}

/** What both kinds of sources name alike. */
function commonView(
  info: Pick<
    PortalTitleInfo,
    'o_name' | 'releasedate' | 'genre' | 'director' | 'rating_imdb' | 'rating_kinopoisk' | keyof TitleMetadata
  >,
) {
  // The year is read out of the release date, while the date itself is kept for downloads under
  // kept.
  return {
    year: readYear(info.releasedate),
    genre: textOf(info.genre),
    director: textOf(info.director),
    rating: textOf(info.rating_imdb),
    ratingKinopoisk: textOf(info.rating_kinopoisk),
    tmdbCast: info.tmdb_cast,
    tmdbDirectors: info.tmdb_directors,
    tmdbRecommendations: info.tmdb_recommendations,
    tmdbGenres: info.tmdb_genres,
    tmdbCountries: info.tmdb_countries,
    kept: keptDetails(info),
  };
}

/**
 * The || turns the empty text that stands for nothing found into null. Callers that need text, as
 * for the title, add their own fallback.
 */
function textOf(...values: unknown[]): string | null {
  return firstText(...values) || null;
}

/**
 * Partial makes the type of a lookup include undefined, so callers have to allow for a status that
 * is not listed.
 */
const STATUS_KEYS: Partial<Record<string, string>> = {
  returning: 'XTREAM.SERIES_STATUS_RETURNING',
  planned: 'XTREAM.SERIES_STATUS_PLANNED',
  'in-production': 'XTREAM.SERIES_STATUS_IN_PRODUCTION',
  ended: 'XTREAM.SERIES_STATUS_ENDED',
  canceled: 'XTREAM.SERIES_STATUS_CANCELED',
  pilot: 'XTREAM.SERIES_STATUS_PILOT',
};

/** The text for the production status of a series. */
export function seriesStatusKey(status: string | null | undefined): string | undefined {
  // A missing status is looked up as empty text, which has no entry, and so gives undefined just
  // like an unknown one. The match is exact: ended is found, Ended is not.
  return STATUS_KEYS[status ?? ''];
}
