/*
 * Merges what a provider says of a film or series with the record of the metadata service. Each
 * merge has `textsOf` turn the record into plain text, spreads the provider's details first and
 * lays the other values over them, so the order of the spreads decides who wins. `known` drops
 * empty values beforehand, which keeps a gap in the record from erasing a provider's text, and
 * `missingIn` yields to whatever the provider has. `metadataOf` adds the structured `tmdb_` fields
 * last.
 */
import type { XtreamSeriesDetails, XtreamVodDetails } from '~common/portals/xtream-answers';
import type { TitleMetadata } from '~common/title-metadata';
import { tmdbBackdropUrl, tmdbPosterUrl, tmdbSmallPosterUrl } from './artwork';
import { mapTmdbCastPeople, topTmdbCast } from './tmdb-people';
import {
  type TmdbMediaType,
  type TmdbPerson,
  tmdbRating,
  tmdbReleaseDate,
  type TmdbTitleDetails,
  tmdbNames,
  tmdbYear,
} from './tmdb-records';
import type { PortalTitleInfo } from './vod-details';

/**
 * A status that is not listed gives undefined, and `metadataOf` then writes no `tmdb_status`.
 */
const STATUSES: Partial<Record<string, string>> = {
  'Returning Series': 'returning',
  Planned: 'planned',
  'In Production': 'in-production',
  Ended: 'ended',
  Canceled: 'canceled',
  Pilot: 'pilot',
};

// Each answers the provider's details with what the metadata service knows better, or knows at all.

export function mergeTmdbMovieDetails(info: XtreamVodDetails, details: TmdbTitleDetails): XtreamVodDetails {
  const { overview, cast, makers, genres, countries, rating, poster, trailer } = textsOf(details, 'movie');
  // `Number` turns a missing rating into 0 or NaN, and `known` drops both, so the provider's
  // rating survives. Rating, plot and pictures of the service win over the provider's, while IMDb
  // rating, country, running time and date only fill gaps.
  return {
    ...info,
    ...known({
      plot: overview,
      description: overview,
      cast,
      actors: cast,
      director: makers,
      genre: genres,
      rating: Number(rating),
      movie_image: poster,
      cover_big: poster,
      youtube_trailer: trailer,
    }),
    ...missingIn(info, {
      rating_imdb: rating,
      country: countries,
      episode_run_time: details.runtime,
    }),
    ...(!info.releasedate && suppliedDate('releasedate', details)),
    backdrop_path: withBackdrop(info.backdrop_path, details),
    ...metadataOf(details, 'movie'),
  };
}

export function mergeTmdbSeriesDetails(
  info: XtreamSeriesDetails,
  details: TmdbTitleDetails,
): XtreamSeriesDetails {
  const { overview, cast, makers, genres, rating, poster, trailer } = textsOf(details, 'tv');
  // The rating is halved and rounded to one decimal: 8.4 * 5 is 42, and 42 / 10 gives 4.2. The
  // date's key is `releaseDate` here, with a capital D, unlike that of films.
  return {
    ...info,
    ...known({
      plot: overview,
      cast,
      director: makers,
      genre: genres,
      rating,
      rating_5based: Math.round(Number(rating) * 5) / 10,
      cover: poster,
      youtube_trailer: trailer,
    }),
    ...(!info.releaseDate && suppliedDate('releaseDate', details)),
    backdrop_path: withBackdrop(info.backdrop_path, details),
    ...metadataOf(details, 'tv'),
  };
}

/** For a title of a Stalker portal. */
export function mergeTmdbPortalDetails<Info extends PortalTitleInfo>(
  info: Info,
  details: TmdbTitleDetails,
  kind: TmdbMediaType,
): Info {
  const { overview, cast, makers, genres, rating, poster, trailer } = textsOf(details, kind);
  // The backdrop is a single address in a field of its own here, so it needs no merging with a
  // provider's list.
  return {
    ...info,
    ...known({
      description: overview,
      actors: cast,
      director: makers,
      genre: genres,
      movie_image: poster,
      tmdb_backdrop: tmdbBackdropUrl(details.backdrop_path),
      tmdb_trailer: trailer,
    }),
    ...missingIn(info, { rating_imdb: rating }),
    ...(!info.releasedate && suppliedDate('releasedate', details)),
    ...metadataOf(details, kind),
    tmdb_media_type: kind,
  };
}

/** What providers write as plain text. */
function textsOf(details: TmdbTitleDetails, kind: TmdbMediaType) {
  const { overview, genres, production_countries, poster_path, videos } = details;
  const trailers = videos?.results?.filter(({ site }) => site === 'YouTube') ?? [];
  // A trailer wins over a teaser wherever the two stand in the list. Videos of other types are not
  // used.
  const trailer =
    trailers.find(({ type }) => type === 'Trailer') ?? trailers.find(({ type }) => type === 'Teaser');
  // Trimming turns a blank overview into an empty text, which `known` then drops.
  return {
    overview: overview?.trim(),
    cast: namesOf(topTmdbCast(details.credits)),
    makers: namesOf(makersOf(details, kind)),
    genres: namesOf(genres),
    countries: namesOf(production_countries),
    rating: tmdbRating(details),
    poster: tmdbPosterUrl(poster_path),
    trailer: trailer?.key,
  };
}

function metadataOf(details: TmdbTitleDetails, kind: TmdbMediaType): TitleMetadata {
  const recommendations = details.recommendations?.results ?? [];
  const metadata: TitleMetadata = {
    tmdb_cast: mapTmdbCastPeople(topTmdbCast(details.credits)),
    tmdb_directors: mapTmdbCastPeople(makersOf(details, kind)),
    tmdb_recommendations: recommendations
      .map((title) => ({
        tmdbId: title.id,
        ...tmdbNames(title),
        year: tmdbYear(title),
        posterUrl: tmdbSmallPosterUrl(title.poster_path),
      }))
      .filter(({ title }) => title !== ''),
    tmdb_genres: (details.genres ?? []).map(({ id, name }) => ({ id, name })),
    tmdb_countries: (details.production_countries ?? []).map(({ iso_3166_1: code, name }) => ({
      code,
      name,
    })),
  };
  // The cast holds only while every value in `metadata` is a list, so the id, the flag and the
  // status are added after this step.
  const filled = Object.entries(metadata).filter(([, list]) => (list as unknown[]).length > 0);
  const status = kind === 'tv' ? STATUSES[details.status ?? ''] : undefined;
  return {
    ...Object.fromEntries(filled),
    tmdb_id: details.id,
    tmdb_checked: true,
    ...(status && { tmdb_status: status }),
  };
}

function makersOf({ credits, created_by }: TmdbTitleDetails, kind: TmdbMediaType): TmdbPerson[] {
  // A series is credited to its creators, since its crew may list directors of single episodes.
  const makers = kind === 'tv' ? created_by : credits?.crew?.filter(({ job }) => job === 'Director');
  // Dropping nameless people here keeps the text in `director` and the list in `tmdb_directors` in
  // step.
  return (makers ?? []).filter(({ name }) => name);
}

function namesOf(list: readonly { name?: string | null }[] = []): string {
  return list
    .map(({ name }) => name)
    .filter(Boolean)
    .join(', ');
}

function withBackdrop(own: readonly string[] | null | undefined, { backdrop_path }: TmdbTitleDetails) {
  // A missing backdrop becomes an empty list, which `flat` removes. The set keeps the first of
  // equal addresses, so the service's picture leads: ['/own', b] with backdrop b gives [b,
  // '/own'].
  return [...new Set([tmdbBackdropUrl(backdrop_path) ?? [], own ?? []].flat())];
}

function suppliedDate<Field extends string>(field: Field, details: TmdbTitleDetails) {
  const date = tmdbReleaseDate(details);
  // Date and flag are written together or not at all, so the flag is set only beside a date from
  // the service.
  return date ? { [field]: date, tmdb_supplied_release_date: true } : {};
}

type Known<Fields> = { [Name in keyof Fields]?: NonNullable<Fields[Name]> };

/** The fields that have a value. */
function known<Fields extends object>(fields: Fields): Known<Fields> {
  // The test is for truth, so 0, NaN and an empty text go as well as null, while an empty list
  // stays.
  return Object.fromEntries(Object.entries(fields).filter(([, value]) => value)) as Known<Fields>;
}

/** The fields that have a value, where the provider gives none. */
function missingIn<Fields extends object>(info: object, fields: Fields): Known<Fields> {
  // The provider's details pass the same test, so an empty text or a 0 from the provider counts as
  // a gap to fill.
  const given = Object.keys(known(info));
  return Object.fromEntries(
    Object.entries(known(fields)).filter(([name]) => !given.includes(name)),
  ) as Known<Fields>;
}
