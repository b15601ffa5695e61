import { normalizeTitle, searchableTitle } from '~common/text/title-forms';
import { yearsWithinOne } from '~common/text/years';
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

/** The result that has the name asked for and was released then, a year more or less. */
export function chooseTmdbTitle<Title extends TmdbTitle>(
  { title, originalTitle, year = null }: TitleQuery,
  results: readonly Title[],
): Title | null {
  const readings = [title, originalTitle].flatMap((name) => {
    const { exact, base, trailingYear } = normalizeTitle(name);
    const whole = { name: exact, year: trailingYear === year ? null : year };
    return trailingYear === null ? [whole] : [whole, { name: base, year: year ?? trailingYear }];
  });
  const candidates = results.flatMap((result) => {
    const names = [tmdbTitleName(result), tmdbOriginalName(result)].map((name) => normalizeTitle(name).exact);
    const reading = readings.find(
      (reading) =>
        reading.name !== '' && names.includes(reading.name) && yearsWithinOne(tmdbYear(result), reading.year),
    );
    return reading ? [{ result, isSameYear: tmdbYear(result) === reading.year }] : [];
  });
  return (candidates.find(({ isSameYear }) => isSameYear) ?? candidates[0])?.result ?? null;
}

/** Names of translations differ: then the year has to do. */
export function firstOfYear<Title extends TmdbTitle>(
  results: readonly Title[],
  year: number | null | undefined,
): Title | null {
  return (year && results.find((result) => tmdbYear(result) === year)) || null;
}
