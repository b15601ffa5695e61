import { normalizeTitle } from './title-forms.ts';

type Year = number | null | undefined;

/** Sources disagree by a year about films from the turn of one; a missing year contradicts nothing. */
export function yearsWithinOne(first: Year, second: Year): boolean {
  return first == null || second == null || Math.abs(first - second) <= 1;
}

export function yearFromReleaseOrTitle(release?: string | null, title?: string | null): number | null {
  const found = /\b(?:19|20)\d\d\b/.exec(release ?? '');
  return found ? Number(found[0]) : titleYear(title);
}

/** The year a film's name gives: in brackets anywhere, else at the end. */
export function titleYear(name: string | null | undefined): number | null {
  return bracketedYear(name) ?? normalizeTitle(name).trailingYear;
}

export function bracketedYear(name: string | null | undefined): number | null {
  const bracketed = /[([{（［｛【]\s*((?:19|20)\d\d)\s*[)\]}）］｝】]/.exec(name ?? '');
  return bracketed && Number(bracketed[1]);
}
