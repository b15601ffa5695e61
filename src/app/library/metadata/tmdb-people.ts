/*
 * Shapes TMDB's people for display: the leading cast of a title, a person's profile and a person's
 * filmography. The mappings replace missing values with null or empty text, or leave the key out.
 * The filmography merges cast and crew credits, so that a title appears once however many parts
 * the person had in it.
 */
import type { TmdbCredit } from '~common/title-metadata';
import { tmdbPosterUrl, tmdbProfileUrl } from './artwork';
import {
  type TmdbCredits,
  type TmdbMediaType,
  type TmdbPerson,
  type TmdbPersonCredit,
  type TmdbPersonDetails,
  tmdbNames,
  tmdbYear,
} from './tmdb-records';

const MOST_CAST = 10;
const MOST_TITLES = 80;

/** The cast billed first. */
export function topTmdbCast(credits: TmdbCredits | null | undefined): TmdbPerson[] {
  // The spread makes a copy, since sort works in place and would reorder the caller's credits. A
  // missing order counts as 0 and ranks among the first. People without a name are dropped after
  // the cut, so fewer than ten may remain.
  return [...(credits?.cast ?? [])]
    .sort((a, b) => (a.order ?? 0) - (b.order ?? 0))
    .slice(0, MOST_CAST)
    .filter(({ name }) => name);
}

/**
 * An empty character and a missing id are left out of the record rather than set to an empty
 * value.
 */
export function mapTmdbCastPeople(cast: readonly TmdbPerson[]): TmdbCredit[] {
  return cast.map(({ id, name, character, profile_path }) => ({
    name: name ?? '',
    ...(character && { character }),
    profileUrl: tmdbProfileUrl(profile_path),
    ...(id && { tmdbPersonId: id }),
  }));
}

export interface TmdbPersonProfile {
  tmdbId: number;
  name: string;
  biography: string;
  birthday: string | null;
  deathday: string | null;
  placeOfBirth: string | null;
  photoUrl: string | null;
}

export function toTmdbPersonProfile(person: TmdbPersonDetails): TmdbPersonProfile {
  return {
    tmdbId: person.id,
    name: person.name ?? '',
    biography: person.biography ?? '',
    birthday: person.birthday ?? null,
    deathday: person.deathday ?? null,
    placeOfBirth: person.place_of_birth ?? null,
    photoUrl: tmdbProfileUrl(person.profile_path),
  };
}

export interface TmdbFilmographyEntry {
  tmdbId: number;
  mediaType: TmdbMediaType;
  title: string;
  originalTitle: string | null;
  year: number | null;
  posterUrl: string | null;
  character: string | null;
  crewJob: 'Director' | 'Creator' | null;
}

/** What the person played in, directed or created; newest first. */
export function buildTmdbFilmography({ combined_credits }: TmdbPersonDetails): TmdbFilmographyEntry[] {
  const crew = (combined_credits?.crew ?? []).filter(({ job }) => crewJobOf(job) !== null);
  const entries = new Map<string, TmdbFilmographyEntry>();
  // Cast comes before crew, so for someone who both played in and directed a film, the entry with
  // the character is kept.
  for (const credit of [...(combined_credits?.cast ?? []), ...crew]) {
    const entry = toFilmographyEntry(credit);
    // Films and series are numbered separately, so the id alone could mix up two titles.
    const key = entry && `${entry.mediaType}:${entry.tmdbId}`;
    if (key && !entries.has(key)) entries.set(key, entry);
  }
  // Undated titles count as year 0 and go last, which also makes them the first to fall to the
  // limit of 80.
  return [...entries.values()].sort((a, b) => (b.year ?? 0) - (a.year ?? 0)).slice(0, MOST_TITLES);
}

function toFilmographyEntry(credit: TmdbPersonCredit): TmdbFilmographyEntry | null {
  const { id, media_type: mediaType } = credit;
  const names = tmdbNames(credit);
  // Drops credits that are neither film nor series, and those without a name to show.
  if ((mediaType !== 'movie' && mediaType !== 'tv') || names.title === '') return null;
  return {
    tmdbId: id,
    mediaType,
    ...names,
    year: tmdbYear(credit),
    posterUrl: tmdbPosterUrl(credit.poster_path),
    character: credit.character?.trim() || null,
    crewJob: crewJobOf(credit.job),
  };
}

function crewJobOf(job: string | null | undefined): 'Director' | 'Creator' | null {
  return job === 'Director' || job === 'Creator' ? job : null;
}
