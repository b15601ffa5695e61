import { InjectionToken } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { PlaylistPatch } from './records/playlist-patch';

/** Refused: the source can't be edited now, and the portal was not asked. */
export type StalkerConnectionResolveStatus = 'resolved' | 'auth-rejected' | 'unreachable' | 'refused';

export type StalkerConnectionResolution =
  /** The edited source as it is to be applied. */
  | { status: Extract<StalkerConnectionResolveStatus, 'resolved'>; playlist: PlaylistPatch }
  /** With a text to show. Nothing was stored. */
  | { status: Exclude<StalkerConnectionResolveStatus, 'resolved'>; message: string };

/** Tries changed connection settings of a Stalker source at its portal, and stores those that work. */
export interface StalkerPlaylistConnectionEditor {
  /**
   * `source` is the record as it was stored when the edit began. After the answer `resolved` all requests of the
   * source wait for `applyResolvedConnection`, which has to follow at once.
   */
  resolveConnection(edited: PlaylistMeta, source?: PlaylistMeta): Promise<StalkerConnectionResolution>;
  /** Gives the stored record. `preserveCurrentMetadata` writes the connection and nothing else. */
  applyResolvedConnection(
    resolved: PlaylistPatch,
    options?: { preserveCurrentMetadata?: boolean },
  ): Promise<PlaylistMeta>;
}

export const STALKER_PLAYLIST_CONNECTION_EDITOR = new InjectionToken<StalkerPlaylistConnectionEditor>(
  'STALKER_PLAYLIST_CONNECTION_EDITOR',
);
