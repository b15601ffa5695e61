import { toPositiveIdString } from '~common/text/loose-values';
import { normalizeTitle } from '~common/text/title-forms';

export interface MovieIdentity {
  title: string | null | undefined;
  year?: number | null;
  tmdbId?: string | number | null;
}

// A film is known in all sources by its id in the metadata service, or by its title and year.

/** The keys to look a film up by. It may have been kept when its year was not known. */
export function matchKeyCandidates(movie: MovieIdentity): string[] {
  return distinct([tmdbKey(movie), titleKey(movie), titleKey({ ...movie, year: null })]);
}

/** The keys to keep a film under. A title without a year is too vague where there is a better key. */
export function matchKeys(movie: MovieIdentity): string[] {
  const id = tmdbKey(movie);
  return distinct([id, id !== null && !movie.year ? null : titleKey(movie)]);
}

function tmdbKey({ tmdbId }: MovieIdentity): string | null {
  const id = toPositiveIdString(tmdbId);
  return id && `tmdb:${id}`;
}

function titleKey({ title, year }: MovieIdentity): string | null {
  const { base } = normalizeTitle(title);
  return base === '' ? null : `title:${base}:${year || ''}`;
}

function distinct(keys: (string | null)[]): string[] {
  return [...new Set(keys)].filter((key) => key !== null);
}

const BAR = '[|¦│┃]';
const CODE = '(MULTI|[\\p{Script=Latin}\\p{Script=Cyrillic}]{2,4})';
/** EN | Action, |EN| Action, [en] Action, EN - Action. A dash within a word belongs to the name: ANT-MAN. */
const LANGUAGE_PREFIXES = [
  new RegExp(`^\\s*${BAR}?\\s*${CODE}\\s*${BAR}`, 'iu'),
  new RegExp(`^\\s*(?:\\[\\s*${CODE}\\s*\\]|\\(\\s*${CODE}\\s*\\))`, 'iu'),
  /^\s*(MULTI|\p{Lu}{2,4})(?:\s+[-–—]|[-–—]\s)/u,
];
const NO_LANGUAGES = new Set(['SD', 'HD', 'FHD', 'UHD', 'HDR', 'HEVC', 'VIP', 'VOD', 'XXX']);

function languagePrefix(text: string): string | null {
  const codes = LANGUAGE_PREFIXES.flatMap((prefix) => prefix.exec(text)?.slice(1) ?? []);
  const language = codes.find(Boolean)?.toUpperCase();
  return language === undefined || NO_LANGUAGES.has(language) ? null : language;
}

/** The language that the names start with; null when they disagree or none does. */
export function commonTitleLanguage(names: readonly string[] | null | undefined): string | null {
  const languages = new Set(names?.map(languagePrefix).filter((language) => language !== null));
  return languages.size === 1 ? [...languages][0] : null;
}

/** The language of a copy of a film. */
export function itemAudioLanguage(copy: {
  rawTitle: string;
  categoryLanguage?: string | null;
}): string | null {
  return languagePrefix(copy.rawTitle) ?? copy.categoryLanguage ?? null;
}
