import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { newestEntriesFirst } from '~/playlists/records/playlist-lists';

/** In the order of the favourites, which are addresses. Of channels with the same address the first one counts. */
export function favoriteChannels(
  favorites: readonly string[],
  channels: readonly M3uChannel[],
): M3uChannel[] {
  const wanted = new Set(favorites);
  const found = new Map<string, M3uChannel>();
  for (const channel of channels) {
    if (wanted.has(channel.url) && !found.has(channel.url)) found.set(channel.url, channel);
  }
  return favorites.flatMap((url) => found.get(url) ?? []);
}

/**
 * The channels of a history that the list still has, newest first. They are known by their address, and by their id
 * where several have it or it has changed.
 */
export function recentChannels(
  history: NonNullable<PlaylistMeta['recentlyViewed']>,
  channels: readonly M3uChannel[],
): M3uChannel[] {
  const entries = newestEntriesFirst(history.filter((entry) => entry.source === 'm3u'));
  if (entries.length === 0) return [];
  const byUrl = new Map(channels.toReversed().map((channel) => [channel.url, channel]));
  const byId = new Map(channels.map((channel) => [channel.id, channel]));
  const found = new Map<string, M3uChannel>();
  for (const { url, channel_id } of entries) {
    const address = url.trim();
    const ofId = byId.get(channel_id);
    const channel = ofId?.url === address ? ofId : (byUrl.get(address) ?? ofId);
    if (channel && !found.has(channel.url)) found.set(channel.url, channel);
  }
  return [...found.values()];
}
