import type { Playlist, PlaylistMeta } from './playlist.ts';

export type SourceType = 'm3u' | 'xtream' | 'stalker';

/** The kind of a source, by which it is shown and opened. */
export function sourceTypeOf(playlist: Pick<Playlist, 'serverUrl' | 'macAddress'>): SourceType {
  if (playlist.serverUrl) return 'xtream';
  return playlist.macAddress ? 'stalker' : 'm3u';
}

/** Whether a source may have channels to show. Portals keep theirs to themselves until they are opened. */
export function hasChannelList(playlist: Pick<Playlist, 'serverUrl' | 'macAddress'>): boolean {
  return sourceTypeOf(playlist) !== 'stalker';
}

/** For filtering by kind: a record with both a server and a MAC address counts as either. */
export function matchesSourceType(
  playlist: Pick<Playlist, 'serverUrl' | 'macAddress'>,
  type: SourceType,
): boolean {
  if (type === 'xtream') return Boolean(playlist.serverUrl);
  if (type === 'stalker') return Boolean(playlist.macAddress);
  return sourceTypeOf(playlist) === 'm3u';
}

/** Whether the record has a complete Xtream account. */
export function isXtreamPlaylist(playlist: PlaylistMeta): boolean {
  return Boolean(playlist.serverUrl && playlist.username && playlist.password);
}

/** Whether the record has all that a Stalker portal is asked with. */
export function isStalkerPlaylist(playlist: PlaylistMeta): boolean {
  return Boolean(playlist.portalUrl && playlist.macAddress);
}

export function isPortalPlaylist(playlist: PlaylistMeta): boolean {
  return isXtreamPlaylist(playlist) || isStalkerPlaylist(playlist);
}

/** The record without its channels, also where older records kept them. */
export function toPlaylistMeta(playlist: Playlist): PlaylistMeta {
  const meta: Playlist & { items?: unknown; header?: unknown } = { ...playlist };
  delete meta.playlist;
  delete meta.items;
  delete meta.header;
  return meta;
}
