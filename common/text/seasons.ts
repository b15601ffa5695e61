/** "Season" in the languages providers name their series in; matched in any case. */
export const SEASON_WORDS = ['season', 'сезон', 'staffel', 'temporada', 'saison'] as const;

const WORD = `(?:${SEASON_WORDS.join('|')})`;
const GAP = '[\\s._-]*';
const NUMBER = '(\\d{1,2})';
const ORDINAL = '(?:st|nd|rd|th|ой|ои|й|и|я)?';

/** The surest first. A plural behind a number counts seasons: "2 Seasons" is none. */
const SEASON_PATTERNS = [
  `(?<!\\p{L})${WORD}${GAP}${NUMBER}(?!\\d)`,
  `(?<!\\d)${NUMBER}${GAP}${ORDINAL}${GAP}${WORD}(?!\\p{L})`,
  // Not the 11 of Ocean's 11.
  `(?<![\\p{L}\\d'’])s${GAP}${NUMBER}(?!\\d)`,
].map((pattern) => new RegExp(pattern, 'iu'));

function seasonNumbers(title: string): number[] {
  return SEASON_PATTERNS.map((pattern) => pattern.exec(title.normalize('NFC'))?.[1])
    .filter((digits) => digits !== undefined)
    .map(Number);
}

/**
 * The number of a season. A source that lists each season as a series of its own calls every one of
 * them the first; there the title knows better.
 */
export function correctSeasonNumber(season: {
  rawTitle: string | null | undefined;
  providerSeasonNumber: number;
  providerSeasonCount: number;
}): number {
  if (season.providerSeasonCount !== 1) return season.providerSeasonNumber;
  return seasonNumbers(season.rawTitle ?? '').find((number) => number >= 1) ?? season.providerSeasonNumber;
}

/** The first title that names a season, else the first there is. */
export function firstSeasonTitle(...titles: (string | null | undefined)[]): string | null {
  const given = titles.filter((title) => !!title?.trim()) as string[];
  return given.find((title) => seasonNumbers(title).length > 0) ?? given[0] ?? null;
}
