import type { UnifiedCollectionItem } from './collection-item';

/** Favourites as the user ordered them, else by their places; new ones behind, newest first. */
export function orderFavorites(
  items: readonly UnifiedCollectionItem[],
  savedUids: readonly string[] | null = null,
): UnifiedCollectionItem[] {
  const places = new Map(savedUids?.map((uid, place) => [uid, place]));
  const placeOf = ({ uid, position = Infinity }: UnifiedCollectionItem): number =>
    savedUids ? (places.get(uid) ?? places.size) : position;
  // Two without a place give NaN, which leaves it to their dates.
  return [...items].sort((a, b) => placeOf(a) - placeOf(b) || newestFirst(a.addedAt, b.addedAt));
}

/** Gives these uids their new order in the places that they have; new ones follow behind. */
export function reorderSome(saved: readonly string[], uids: readonly string[]): string[] {
  const moved = new Set(uids);
  const inOrder = [...uids];
  return [...saved.map((uid) => (moved.has(uid) ? (inOrder.shift() ?? uid) : uid)), ...inOrder];
}

/** What was viewed while the clock was ahead comes last: nobody knows when that was. */
export function lastViewedFirst(items: readonly UnifiedCollectionItem[]): UnifiedCollectionItem[] {
  const now = new Date().toISOString();
  const timeOf = ({ viewedAt = '' }: UnifiedCollectionItem): string => (viewedAt > now ? '' : viewedAt);
  return [...items].sort((a, b) => newestFirst(timeOf(a), timeOf(b)));
}

/** For sorting by ISO texts. */
function newestFirst(a = '', b = ''): number {
  if (a === b) return 0;
  return a < b ? 1 : -1;
}
