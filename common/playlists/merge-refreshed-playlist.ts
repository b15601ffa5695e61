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

/** For each channel of the new list the one that it was before. Several may share an address: they keep their order. */
function findKnown(
  stored: readonly KnownChannel[],
  items: readonly M3uChannel[],
): (KnownChannel | undefined)[] {
  const firstAt = new Map<string, number>();
  const nextAt = new Int32Array(stored.length);
  for (let at = stored.length - 1; at >= 0; at--) {
    nextAt[at] = firstAt.get(stored[at].url) ?? -1;
    firstAt.set(stored[at].url, at);
  }
  const known = items.map(({ url }) => {
    const at = firstAt.get(url) ?? -1;
    if (at === -1) return undefined;
    firstAt.set(url, nextAt[at]);
    return stored[at];
  });

  // Some providers change a token in all addresses now and then.
  const addresses = new Set(items.map(({ url }) => url));
  const gone = uniqueChannels(stored.filter(({ url }) => !addresses.has(url)));
  if (gone.size === 0) return known;
  const added = uniqueChannels(items.filter(({ url }) => !firstAt.has(url)));
  return items.map((channel, at) => {
    const identity = identityOf(channel);
    return known[at] ?? (added.get(identity) === channel ? (gone.get(identity) ?? undefined) : undefined);
  });
}

/** By what stays the same when an address changes; null where that fits several channels. */
function uniqueChannels<Channel extends KnownChannel>(channels: Channel[]): Map<string, Channel | null> {
  const unique = new Map<string, Channel | null>();
  for (const channel of channels) {
    const identity = identityOf(channel);
    if (channel.name !== '') unique.set(identity, unique.has(identity) ? null : channel);
  }
  return unique;
}

function identityOf({ name, group, tvg }: KnownChannel): string {
  return [name, group.title, tvg.id].join('\n');
}

function followAddresses(
  list: Playlist,
  before: readonly (KnownChannel | undefined)[],
  now: readonly M3uChannel[],
): void {
  const moved = new Map<string, string>();
  for (const [at, { url }] of now.entries()) {
    const old = before[at]?.url ?? url;
    if (old !== url) moved.set(old, url);
  }
  if (moved.size === 0) return;
  const follow = (url: string): string => moved.get(url) ?? url;
  list.favorites = list.favorites?.map((entry) => (typeof entry === 'string' ? follow(entry) : entry));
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
