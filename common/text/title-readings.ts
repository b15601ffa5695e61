import { normalizeTitle } from './title-forms.ts';
import { bracketedYear, yearsWithinOne } from './years.ts';

/** A name in the form in which titles are compared, and when the title of that name was released. */
export interface TitleReading {
  name: string;
  year: number | null;
}

/**
 * What a title may be called. A number at its end belongs to the name or is the year, which comes last: Blade Runner
 * 2049, The Matrix 1999. Runs over whole catalogues.
 */
export function titleReadings(title: string | null | undefined, released?: number | null): TitleReading[] {
  const { exact, base, trailingYear } = normalizeTitle(title);
  if (exact === '') return [];
  const year = released ?? bracketedYear(title);
  if (trailingYear === null) return [{ name: exact, year }];
  const whole = { name: exact, year: year === trailingYear ? null : year };
  return yearsWithinOne(year, trailingYear) ? [whole, { name: base, year: year ?? trailingYear }] : [whole];
}

/** Whether two titles may be the same one. */
export function haveCommonReading(first: readonly TitleReading[], second: readonly TitleReading[]): boolean {
  return first.some(({ name, year }) =>
    second.some((other) => other.name === name && yearsWithinOne(other.year, year)),
  );
}
