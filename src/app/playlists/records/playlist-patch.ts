import type {
  M3uRecentEntry,
  Playlist,
  PlaylistChanges,
  PlaylistMeta,
  PortalItemEntry,
} from '~common/playlists/playlist';
import { toPlaylistMeta } from '~common/playlists/playlist-kind';
import { firstText, leadingIdPart, toTrimmedString } from '~common/text/loose-values';
import { stalkerItemSection } from '~/core/portals/portal-items';

/** What a session with a Stalker portal leaves on the source. */
export type StalkerSessionPatch = Pick<
  Playlist,
  | 'stalkerToken'
  | 'stalkerSessionIdentity'
  | 'stalkerWatchdogTimeout'
  | 'stalkerTimeslot'
  | 'stalkerAccountInfo'
>;

/** New values for some fields of a source; a field given as undefined is removed. */
export type PlaylistPatch = Partial<PlaylistMeta> &
  Pick<PlaylistMeta, '_id'> & {
    /** Replaces everything that the last session left; null removes it. */
    stalkerSessionPatch?: StalkerSessionPatch | null;
  };

/** The source with the fields of the patch. Channels that came along with either are left out. */
export function applyPlaylistPatch(record: PlaylistMeta, patch: PlaylistPatch): PlaylistMeta {
  const { stalkerSessionPatch: session, ...fields } = patch;
  const patched = toPlaylistMeta({ ...record, ...fields });
  if (session !== undefined) {
    patched.stalkerToken = session?.stalkerToken;
    patched.stalkerSessionIdentity = session?.stalkerSessionIdentity;
    patched.stalkerWatchdogTimeout = session?.stalkerWatchdogTimeout;
    patched.stalkerTimeslot = session?.stalkerTimeslot;
    patched.stalkerAccountInfo = session?.stalkerAccountInfo;
  }
  for (const field of Object.keys(patched) as (keyof PlaylistMeta)[]) {
    if (patched[field] === undefined) delete patched[field];
  }
  return patched;
}

/** The fields in which two versions of a source differ, null for a removed one. Null when they are the same. */
export function playlistChanges(before: PlaylistMeta, after: PlaylistMeta): PlaylistChanges | null {
  const fields = Object.keys({ ...before, ...after }) as (keyof PlaylistMeta)[];
  const changed = fields.filter((field) => JSON.stringify(before[field]) !== JSON.stringify(after[field]));
  if (changed.length === 0) return null;
  return { ...Object.fromEntries(changed.map((field) => [field, after[field] ?? null])), _id: before._id };
}

/** Tells whether two entries of a history are the same item; empty when the entry does not say. */
export function recentEntryIdentity(entry: M3uRecentEntry | PortalItemEntry): string {
  if (entry.source === 'm3u') return toTrimmedString(entry.url);
  const { id, stream_id, series_id, movie_id } = entry;
  const itemId = leadingIdPart(firstText(id, stream_id, series_id, movie_id));
  return itemId && `${stalkerItemSection(entry)}:${itemId}`;
}

export function playlistDisplayTitle(
  { title, filename, url, portalUrl }: PlaylistMeta,
  fallback: string,
): string {
  return title || filename || url || portalUrl || fallback;
}
