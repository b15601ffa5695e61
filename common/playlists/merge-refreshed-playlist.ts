import { normalizeEpgUrlSelection, type EpgSourceLists } from './epg-urls.ts';
import type { M3uChannel, Playlist } from './playlist.ts';

/**
 * Puts the channels of a list that was read again into its stored record. Everything that the user
 * changed stays, and channels with the same address keep their ids, by which favourites and history know them.
 */
export function mergeRefreshedPlaylist(stored: Playlist, refreshed: Playlist): Playlist {
  const merged: Playlist = { ...stored, count: refreshed.count, updateDate: Date.now() };
  if (refreshed.playlist) {
    const items = keepIds(stored.playlist?.items ?? [], refreshed.playlist.items);
    merged.playlist = { ...refreshed.playlist, items };
  }
  const lists = mergeGuideSources(stored, refreshed);
  for (const name of Object.keys(lists) as (keyof EpgSourceLists)[]) {
    if (lists[name].length > 0) merged[name] = lists[name];
    else delete merged[name];
  }
  return merged;
}

/** Several channels may share an address: each stored id is given once, in the order of the list. */
function keepIds(stored: M3uChannel[], refreshed: M3uChannel[]): M3uChannel[] {
  const firstAt = new Map<string, number>();
  const nextAt = new Int32Array(stored.length);
  for (let at = stored.length - 1; at >= 0; at--) {
    nextAt[at] = firstAt.get(stored[at].url) ?? -1;
    firstAt.set(stored[at].url, at);
  }
  return refreshed.map((channel) => {
    const at = firstAt.get(channel.url) ?? -1;
    if (at === -1) return channel;
    firstAt.set(channel.url, nextAt[at]);
    return { ...channel, id: stored[at].id };
  });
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
