import type { TitleMatch } from '~common/portals/xtream-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { namesOf, TitleIndex } from '~/library/matching/title-index';
import { findTitleMatches, indexTitleMatches } from '~/library/matching/title-match-index';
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
  const known = new TitleIndex<UnifiedCollectionItem>();
  for (const item of items) {
    for (const name of namesOf({ title: item.name, originalTitle: item.originalTitle }))
      known.add(item, name, item.releaseYear);
  }
  return (title) => known.find(title).some(({ contentType }) => contentType === kindOf(title));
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

export function matchTitles<Title extends DiscoveredTitle>(
  titles: readonly Title[],
  matches: readonly TitleMatch[],
): MatchedTitle<Title>[] {
  const index = indexTitleMatches(matches);
  return titles.map((title) => ({
    title,
    match: findTitleMatches(title, kindOf(title), index)[0] ?? null,
  }));
}

function kindOf({ mediaType }: DiscoveredTitle): TitleMatch['type'] {
  return mediaType === 'tv' ? 'series' : 'movie';
}
