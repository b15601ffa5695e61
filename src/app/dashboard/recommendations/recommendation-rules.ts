import type { TitleMatch } from '~common/portals/xtream-records';
import { normalizeTitle } from '~common/text/title-forms';
import { yearsWithinOne } from '~common/text/years';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { chooseTitleMatch, indexTitleMatches, type WantedTitle } from '~/library/matching/title-match-index';
import type { DiscoveredTitle } from '~/library/metadata/tmdb-lists';
import { tmdbLookupIdentity } from './tmdb-lookup';

/** A title of the metadata service with its copy in one of the user's sources. */
export interface MatchedTitle<Title = DiscoveredTitle> {
  title: Title;
  match: TitleMatch | null;
}

export interface Recommendation extends DiscoveredTitle {
  /** The watched title that it is like. */
  seedTitle: string;
}

const MOST_SEEDS = 3;
/** Fewer say nothing about the user's taste. */
const FEWEST = 5;
const MOST = 18;

/** The titles watched last, each once. */
export function pickSeeds(watched: readonly UnifiedCollectionItem[]): UnifiedCollectionItem[] {
  const seeds = new Map<string, UnifiedCollectionItem>();
  for (const item of watched) {
    const identity = tmdbLookupIdentity(item);
    if (identity !== '[]' && !seeds.has(identity)) seeds.set(identity, item);
    if (seeds.size === MOST_SEEDS) break;
  }
  return [...seeds.values()];
}

/** The first of each list, then the second of each, and so on; each title once. */
export function mergeRecommendations(lists: readonly (readonly Recommendation[])[]): Recommendation[] {
  const merged = new Map<string, Recommendation>();
  const longest = Math.max(0, ...lists.map(({ length }) => length));
  for (let place = 0; place < longest; place++) {
    for (const title of lists.flatMap((list) => list[place] ?? [])) {
      const key = `${title.mediaType}:${title.tmdbId}`;
      if (!merged.has(key)) merged.set(key, title);
    }
  }
  return [...merged.values()];
}

/** Tells whether the user knows a title already. One without a year is known whatever its year. */
export function buildExclusionIndex(
  items: readonly UnifiedCollectionItem[],
): (title: DiscoveredTitle) => boolean {
  const known = new Map<string, (number | null)[]>();
  const add = (key: string, year: number | null): void => {
    const years = known.get(key);
    if (years) years.push(year);
    else known.set(key, [year]);
  };
  for (const { contentType, name, originalTitle, releaseYear = null } of items) {
    for (const title of originalTitle ? [name, originalTitle] : [name]) {
      const { exact, base, trailingYear } = normalizeTitle(title);
      add(`${contentType}:${exact}`, releaseYear);
      if (trailingYear !== null) add(`${contentType}:${base}`, trailingYear);
    }
  }
  return (title) =>
    namesOf(title).some((name) =>
      known
        .get(`${kindOf(title)}:${normalizeTitle(name).exact}`)
        ?.some((year) => yearsWithinOne(year, title.year)),
    );
}

/** Those that the user can watch and doesn't know yet; none when they are too few. */
export function selectRecommendations(
  recommendations: readonly Recommendation[],
  matches: readonly TitleMatch[],
  isKnown: (title: DiscoveredTitle) => boolean,
): MatchedTitle<Recommendation>[] {
  const selected = new Map<string, MatchedTitle<Recommendation>>();
  for (const found of matchTitles(recommendations, matches)) {
    const { title, match } = found;
    const copy = match && `${match.playlistId}:${match.type}:${match.xtreamId}`;
    if (copy && !selected.has(copy) && !isKnown(title)) selected.set(copy, found);
    if (selected.size === MOST) break;
  }
  return selected.size < FEWEST ? [] : [...selected.values()];
}

type ListedTitle = Pick<DiscoveredTitle, 'mediaType' | 'title' | 'year'> & { originalTitle?: string | null };

export function matchTitles<Title extends ListedTitle>(
  titles: readonly Title[],
  matches: readonly TitleMatch[],
): MatchedTitle<Title>[] {
  const index = indexTitleMatches(matches);
  return titles.map((title) => {
    const wanted: WantedTitle = { type: kindOf(title), titles: namesOf(title), year: title.year };
    return { title, match: chooseTitleMatch(wanted, index) };
  });
}

export function namesOf({ title, originalTitle }: ListedTitle): string[] {
  return originalTitle ? [title, originalTitle] : [title];
}

function kindOf({ mediaType }: ListedTitle): TitleMatch['type'] {
  return mediaType === 'tv' ? 'series' : 'movie';
}
