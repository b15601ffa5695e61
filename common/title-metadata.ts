/** A person of the cast or crew, as the metadata service credits them. */
export interface TmdbCredit {
  name: string;
  /** The character played; cast only. */
  character?: string;
  profileUrl?: string | null;
  tmdbPersonId?: number;
}

export interface TmdbRecommendation {
  tmdbId: number;
  title: string;
  /** In its own language, where that differs. */
  originalTitle: string | null;
  year: number | null;
  posterUrl: string | null;
}

/** What the metadata service adds to a provider's film or series details, beside the provider's own keys. */
export interface TitleMetadata {
  /** Some providers give it themselves, also as text. */
  tmdb_id?: string | number | null;
  tmdb_cast?: TmdbCredit[];
  tmdb_directors?: TmdbCredit[];
  tmdb_recommendations?: TmdbRecommendation[];
  tmdb_genres?: { id: number; name: string }[];
  tmdb_countries?: { code: string; name: string }[];
  /** Production status of a series, such as `returning` or `ended`. */
  tmdb_status?: string;
  /** The id is that of the title which has this name, whatever the provider says. */
  tmdb_checked?: boolean;
  /** The release date is not the provider's. */
  tmdb_supplied_release_date?: boolean;
}

/** What a film's or series' details add to its catalogue row. */
export interface TmdbMetadataPatch {
  /** Then it also takes the place of what was stored before, which may be that of another title. */
  isChecked?: boolean;
  backdropUrl?: string;
  tmdbId?: number;
  releaseYear?: number;
  originalTitle?: string;
}
