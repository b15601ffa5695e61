import { buildCollectionUid, type UnifiedCollectionItem } from './collection-item';

/** Names a favourite in the saved order: channels of lists keep their id when they get another address. */
export function savedName({ sourceType, playlistId, channelId, uid }: UnifiedCollectionItem): string {
  return sourceType === 'm3u' && channelId ? buildCollectionUid(sourceType, playlistId, channelId) : uid;
}

/** Favourites as the user ordered them, else by their places; new ones behind, newest first. */
export function orderFavorites(
  items: readonly UnifiedCollectionItem[],
  saved: readonly string[] | null = null,
): UnifiedCollectionItem[] {
  const places = new Map(saved?.map((name, place) => [name, place]));
  const placeOf = (item: UnifiedCollectionItem): number =>
    saved
      ? // Earlier versions saved the addresses.
        (places.get(savedName(item)) ?? places.get(item.uid) ?? places.size)
      : (item.position ?? Infinity);
  // Two without a place give NaN, which leaves it to their dates.
  return [...items].sort((a, b) => placeOf(a) - placeOf(b) || newestFirst(a.addedAt, b.addedAt));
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
