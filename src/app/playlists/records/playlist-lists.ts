import type { M3uChannel, M3uRecentEntry, Playlist, PortalItemEntry } from '~common/playlists/playlist';
import { toIsoDate } from '~common/timestamps';
import { recentEntryIdentity } from './playlist-patch';

type Favorites = NonNullable<Playlist['favorites']>;
type RecentEntry = M3uRecentEntry | PortalItemEntry;

/** The history with the entry in front, stamped with the time. An earlier entry of the same item is taken up. */
export function addRecentEntry(
  entries: readonly RecentEntry[],
  entry: RecentEntry,
  now = new Date(),
): RecentEntry[] {
  const identity = recentEntryIdentity(entry);
  const isSame = (other: RecentEntry): boolean => identity !== '' && recentEntryIdentity(other) === identity;
  const newest = { ...entries.find(isSame), ...entry, added_at: now.toISOString() } as RecentEntry;
  return [newest, ...entries.filter((other) => !isSame(other))];
}

/** The history without the channel at this address. */
export function removeRecentEntry(entries: readonly RecentEntry[], address: string): RecentEntry[] {
  return entries.filter((entry) => entry.source !== 'm3u' || recentEntryIdentity(entry) !== address.trim());
}

export function newestEntriesFirst<Entry extends RecentEntry>(entries: readonly Entry[]): Entry[] {
  return entries
    .map((entry) => ({ entry, date: toIsoDate(entry.added_at) }))
    .sort((a, b) => (a.date === b.date ? 0 : a.date < b.date ? 1 : -1))
    .map(({ entry }) => entry);
}

/** Adds a channel to the favourites of an M3U list, or removes it. They may name it by its id as well. */
export function withFavoriteChannel(
  favorites: Favorites,
  { id, url }: Pick<M3uChannel, 'id' | 'url'>,
  isFavorite: boolean,
): Favorites {
  const others = favorites.filter((favorite) => favorite !== id && (isFavorite || favorite !== url));
  return isFavorite && !others.includes(url) ? [...others, url] : others;
}
