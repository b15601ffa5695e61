import type { PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamPlaylistRecord } from '~common/portals/xtream-records';
import { toTrimmedString } from '~common/text/loose-values';

/** Null for a source that lacks its server or login. */
export function buildXtreamPlaylistRecord(playlist: PlaylistMeta): XtreamPlaylistRecord | null {
  const { _id: id, title, filename, serverUrl, username, password, serverTimezone } = playlist;
  if (!id || !serverUrl || !username || !password) return null;
  return {
    id,
    name: title || filename || 'Untitled playlist',
    title,
    type: 'xtream',
    serverUrl,
    username,
    password,
    serverTimezone,
    userAgent: toTrimmedString(playlist.userAgent) || undefined,
    referrer: toTrimmedString(playlist.referrer) || undefined,
    origin: toTrimmedString(playlist.origin) || undefined,
  };
}

/** Whether what is loaded for the one record still holds for the other. */
export function isSameXtreamSource(first: XtreamPlaylistRecord, second: XtreamPlaylistRecord): boolean {
  const fields = [
    ...(['id', 'serverUrl', 'username', 'password'] as const),
    ...(['userAgent', 'referrer', 'origin'] as const),
  ];
  return fields.every((field) => first[field] === second[field]);
}
