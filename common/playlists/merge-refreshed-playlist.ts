import { normalizeEpgUrlSelection, type EpgSourceLists } from './epg-urls.ts';
import type { M3uChannel, Playlist, PlaylistMeta } from './playlist.ts';

/** What tells a stored channel from the others of its list. */
export type KnownChannel = Pick<M3uChannel, 'id' | 'url' | 'name' | 'group'> & {
  tvg: Pick<M3uChannel['tvg'], 'id'>;
};

/**
 * Puts the channels of a list that was read again into its stored record. Everything that the user changed stays, and
 * channels that the list had before keep their ids. Favourites and history name addresses: they follow those that change.
 */
export function mergeRefreshedPlaylist(
  stored: PlaylistMeta,
  channels: readonly KnownChannel[],
  refreshed: Playlist,
): Playlist {
  const merged: Playlist = { ...stored, count: refreshed.count, updateDate: Date.now() };
  if (refreshed.playlist) {
    const { items } = refreshed.playlist;
    const known = findKnown(channels, items);
    merged.playlist = {
      ...refreshed.playlist,
      items: items.map((channel, at) => (known[at] ? { ...channel, id: known[at].id } : channel)),
    };
    followAddresses(merged, known, items);
  }
  const lists = mergeGuideSources(stored, refreshed);
  for (const name of Object.keys(lists) as (keyof EpgSourceLists)[]) {
    if (lists[name].length > 0) merged[name] = lists[name];
    else delete merged[name];
  }
  return merged;
}

/** By what a channel is known again, the surest first: providers change tokens in addresses, and names of groups. */
const IDENTITIES: readonly ((channel: KnownChannel) => string)[] = [
  ({ url }) => url,
  ({ name, group, tvg }) => [name, group.title, tvg.id].join('\n'),
  ({ name, tvg }) => [name, tvg.id].join('\n'),
  ({ name }) => name,
];

/** For each channel of the new list the one that it was before. Those that look the same keep their order. */
function findKnown(
  stored: readonly KnownChannel[],
  items: readonly M3uChannel[],
): (KnownChannel | undefined)[] {
  const known: (KnownChannel | undefined)[] = items.map(() => undefined);
  // From the last to the first, so that `pop` takes the first of those that look the same.
  let left = [...stored].reverse();
  for (const identityOf of IDENTITIES) {
    const alike = new Map<string, KnownChannel[]>();
    for (const channel of left) {
      const identity = identityOf(channel);
      const others = alike.get(identity);
      if (others) others.push(channel);
      else alike.set(identity, [channel]);
    }
    for (const [at, channel] of items.entries()) known[at] ??= alike.get(identityOf(channel))?.pop();
    const found = new Set(known);
    left = left.filter((channel) => !found.has(channel));
    if (left.length === 0) break;
  }
  return known;
}

function followAddresses(
  list: Playlist,
  before: readonly (KnownChannel | undefined)[],
  now: readonly M3uChannel[],
): void {
  const addresses = new Set(now.map(({ url }) => url));
  const moved = new Map<string, string>();
  for (const [at, { url }] of now.entries()) {
    const old = before[at]?.url ?? url;
    // Of channels that shared an address the first one counts.
    if (!addresses.has(old) && !moved.has(old)) moved.set(old, url);
  }
  if (moved.size === 0) return;
  const follow = (url: string): string => moved.get(url) ?? url;
  const favorites = list.favorites?.map((entry) => (typeof entry === 'string' ? follow(entry) : entry));
  list.favorites = favorites && [...new Set(favorites)];
  list.recentlyViewed = list.recentlyViewed?.map((entry) =>
    entry.source === 'm3u' ? { ...entry, id: follow(entry.url), url: follow(entry.url) } : entry,
  );
}

/** A guide that the list names for the first time is used at once; one that the user switched off stays off. */
function mergeGuideSources(stored: Playlist, refreshed: Playlist): EpgSourceLists {
  const known = new Set(stored.detectedEpgUrls);
  const current = new Set([...(refreshed.detectedEpgUrls ?? []), ...(stored.manualEpgUrls ?? [])]);
  return normalizeEpgUrlSelection({
    manualEpgUrls: stored.manualEpgUrls,
    disabledEpgUrls: stored.disabledEpgUrls,
    detectedEpgUrls: refreshed.detectedEpgUrls,
    enabledEpgUrls: [
      ...(stored.epgUrls ?? []).filter((url) => current.has(url)),
      ...(refreshed.epgUrls ?? []).filter((url) => !known.has(url)),
    ],
  });
}
