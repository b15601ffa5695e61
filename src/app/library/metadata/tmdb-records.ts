import { readYear } from '~common/portals/fields';

// What the metadata service answers, with its own keys. It leaves out or empties what it does not know.

export type TmdbMediaType = 'movie' | 'tv';

/** A film (`title`, `release_date`) or series (`name`, `first_air_date`) as it stands in lists. */
export interface TmdbTitle {
  id: number;
  title?: string | null;
  name?: string | null;
  original_title?: string | null;
  original_name?: string | null;
  release_date?: string | null;
  first_air_date?: string | null;
  poster_path?: string | null;
  backdrop_path?: string | null;
  vote_average?: number | string | null;
  vote_count?: number | null;
  popularity?: number | null;
}

export interface TmdbPage {
  results?: TmdbTitle[];
  total_pages?: number;
}

export interface TmdbTitleDetails extends TmdbTitle {
  original_language?: string | null;
  overview?: string | null;
  genres?: { id: number; name: string }[];
  production_countries?: { iso_3166_1: string; name: string }[];
  /** Of a series, such as `Returning Series`. */
  status?: string | null;
  /** In minutes. */
  runtime?: number | null;
  credits?: TmdbCredits;
  /** Of a series. */
  created_by?: TmdbPerson[];
  videos?: { results?: { site?: string; type?: string; key?: string }[] };
  recommendations?: TmdbPage;
}

/** What a title is called elsewhere. Films and series have keys of their own. */
export interface TmdbNames {
  translations?: { translations?: { data?: { title?: string | null; name?: string | null } }[] };
  alternative_titles?: { titles?: { title?: string }[]; results?: { title?: string }[] };
}

export interface TmdbCredits {
  cast?: TmdbPerson[];
  crew?: TmdbPerson[];
}

export interface TmdbPerson {
  id?: number;
  name?: string | null;
  profile_path?: string | null;
  /** Of the cast. */
  character?: string | null;
  /** Place in the credits, from 0. */
  order?: number | null;
  /** Of the crew. */
  job?: string | null;
}

export interface TmdbSeason {
  overview?: string | null;
  poster_path?: string | null;
  episodes?: TmdbEpisode[];
}

export interface TmdbEpisode {
  episode_number: number;
  name?: string | null;
  overview?: string | null;
  still_path?: string | null;
  air_date?: string | null;
  vote_average?: number | null;
}

export interface TmdbPersonDetails {
  id: number;
  name?: string | null;
  biography?: string | null;
  birthday?: string | null;
  deathday?: string | null;
  place_of_birth?: string | null;
  profile_path?: string | null;
  combined_credits?: {
    cast?: TmdbPersonCredit[];
    crew?: TmdbPersonCredit[];
  };
}

/** A title that the person worked on, and as what. */
export interface TmdbPersonCredit extends TmdbTitle {
  media_type?: string;
  character?: string | null;
  job?: string | null;
}

export function tmdbTitleName(title: TmdbTitle): string {
  return (title.title || title.name || '').trim();
}

export function tmdbOriginalName(title: TmdbTitle): string {
  return (title.original_title || title.original_name || '').trim();
}

/** As lists name it: in the language that was asked for, and in its own where that differs. */
export function tmdbNames(title: TmdbTitle): { title: string; originalTitle: string | null } {
  const [name, original] = [tmdbTitleName(title), tmdbOriginalName(title)];
  return { title: name, originalTitle: original === name ? null : original || null };
}

export function tmdbReleaseDate(title: TmdbTitle): string {
  return title.release_date || title.first_air_date || '';
}

export function tmdbYear(title: TmdbTitle): number | null {
  return readYear(tmdbReleaseDate(title));
}

/** The average vote as text with one decimal; null without votes. */
export function tmdbRating(title: Pick<TmdbTitle, 'vote_average'>): string | null {
  const average = Number(title.vote_average);
  return average > 0 ? average.toFixed(1) : null;
}
