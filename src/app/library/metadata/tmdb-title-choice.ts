import { normalizeTitle, searchableTitle } from '~common/text/title-forms';
import { titleReadings } from '~common/text/title-readings';
import { yearsWithinOne } from '~common/text/years';
import { TitleIndex } from '../matching/title-index';
import { tmdbOriginalName, type TmdbTitle, tmdbTitleName, tmdbYear } from './tmdb-records';

/** A film or series as a provider names it. */
export interface TitleQuery {
  title?: string | null;
  originalTitle?: string | null;
  year?: number | null;
  /** Where the provider knows it. */
  tmdbId?: string | number | null;
}

export interface TitleSearch {
  text: string;
  /** Only titles of this year. */
  year: number | null;
}

/**
 * What to search for, the surest first. A number at the end may be the film's year or belong to its name:
 * The Matrix 1999, Blade Runner 2049.
 */
export function titleSearches({ title, originalTitle, year = null }: TitleQuery): TitleSearch[] {
  const searches = [title, originalTitle].flatMap((name): TitleSearch[] => {
    const text = searchableTitle(name);
    const [, shorter, end] = /^(.+) ((?:19|20)\d\d)$/.exec(text) ?? [];
    if (shorter === undefined || !yearsWithinOne(Number(end), year)) {
      return year === null
        ? [{ text, year }]
        : [
            { text, year },
            { text, year: null },
          ];
    }
    return [
      { text: shorter, year: year ?? Number(end) },
      { text, year: null },
      { text: shorter, year: null },
    ];
  });
  const isFirst = ({ text, year }: TitleSearch, at: number): boolean =>
    searches.findIndex((other) => other.text === text && other.year === year) === at;
  return searches.filter((search, at) => search.text !== '' && isFirst(search, at));
}

/** A title of the metadata service with names that it may have beside its own two. */
export interface NamedTitle extends TmdbTitle {
  otherNames?: readonly string[];
}

/** The result that has the name asked for and was released then, a year more or less. */
export function chooseTmdbTitle<Title extends NamedTitle>(
  { title, originalTitle, year }: TitleQuery,
  results: readonly Title[],
): Title | null {
  const index = new TitleIndex<Title>();
  for (const result of results) {
    for (const name of allNamesOf(result))
      index.addReading(result, { name: normalizeTitle(name).exact, year: tmdbYear(result) });
  }
  const readings = [title, originalTitle].flatMap((name) => titleReadings(name, year));
  return readings.flatMap(({ name, year }) => index.find({ title: name, year }))[0] ?? null;
}

/** Whether it may be the title though its name is written otherwise: Mission Impossible 7. */
export function resembles({ title, originalTitle, year }: TitleQuery, result: NamedTitle): boolean {
  const wordsOf = (name: string | null | undefined): string[] =>
    normalizeTitle(name)
      .exact.split(' ')
      .filter((word) => word.length > 3 && !/^\d+$/.test(word));
  const words = new Set([title, originalTitle].flatMap(wordsOf));
  return (
    yearsWithinOne(tmdbYear(result), year) &&
    allNamesOf(result).some((name) => wordsOf(name).some((word) => words.has(word)))
  );
}

function allNamesOf(result: NamedTitle): string[] {
  return [tmdbTitleName(result), tmdbOriginalName(result), ...(result.otherNames ?? [])];
}
