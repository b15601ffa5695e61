import type { TitleMatch, XtreamContentRow } from '~common/portals/xtream-records';
import { normalizeTitle } from '~common/text/title-forms';
import { namesOf, type SoughtNames, TitleIndex } from './title-index';

export function indexTitleMatches(matches: readonly TitleMatch[]): TitleIndex<TitleMatch> {
  const index = new TitleIndex<TitleMatch>();
  for (const match of matches) {
    index.addReading(match, { name: normalizeTitle(match.queryTitle).exact, year: match.trailingYear });
  }
  return index;
}

/** All copies that may be the title, the likeliest first. */
export function findTitleMatches(
  title: SoughtNames,
  type: TitleMatch['type'],
  index: TitleIndex<TitleMatch>,
): TitleMatch[] {
  return index.find(title).filter((match) => match.type === type);
}

/** Of those titles of a catalogue alone that may be among the sought ones, which takes a fraction of the time. */
export function indexCatalogue(
  sought: readonly SoughtNames[],
  catalogue: readonly XtreamContentRow[],
): TitleIndex<XtreamContentRow> {
  const mayBeNamed = createTitleSieve(sought.flatMap(namesOf));
  const index = new TitleIndex<XtreamContentRow>();
  for (const item of catalogue) if (mayBeNamed(item.title)) index.add(item, item.title);
  return index;
}

/** The sought titles that a catalogue has, in their order and without repeats. */
export function findInCatalogue<Sought extends SoughtNames>(
  sought: readonly Sought[],
  catalogue: readonly XtreamContentRow[],
): { sought: Sought; item: XtreamContentRow }[] {
  const index = indexCatalogue(sought, catalogue);
  const found = new Map<XtreamContentRow, Sought>();
  for (const title of sought) {
    const [item] = index.find(title);
    if (item && !found.has(item)) found.set(item, title);
  }
  return Array.from(found, ([item, sought]) => ({ sought, item }));
}

/**
 * Rules out most titles of a catalogue without normalizing them: a plain one must hold the longest word of a wanted
 * title as it is.
 */
function createTitleSieve(wanted: readonly string[]): (title: string) => boolean {
  const words = wanted.map((title) =>
    normalizeTitle(title)
      .exact.split(' ')
      .reduce((longest, word) => (word.length > longest.length ? word : longest), ''),
  );
  const plainWords = new Set(words.filter((word) => /^[a-z0-9]+$/.test(word)));
  const anyWord = plainWords.size > 0 ? new RegExp([...plainWords].join('|'), 'i') : null;
  return (title) => /[^ -~]/.test(title) || anyWord?.test(title) === true;
}
