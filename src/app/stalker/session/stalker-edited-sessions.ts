import type { PlaylistMeta } from '~common/playlists/playlist';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { acquireStalkerPlaylistEditLock, EditRefusedError } from '~/playlists/records/playlist-locks';
import { playlistChanges, type StalkerSessionPatch } from '~/playlists/records/playlist-patch';
import type { PlaylistsService } from '~/playlists/records/playlists.service';
import {
  applyStalkerConnectionFields,
  stalkerConfigurationFingerprint,
  stalkerEditFingerprint,
} from './stalker-fingerprints';
import { STALE_CONFIGURATION } from './stalker-repair-discoveries';
import type { StalkerTokenCache } from './stalker-token-cache';
import type { StalkerWatchdog } from './stalker-watchdog';

/** An edit in progress; whoever holds it may store or cancel it. */
export interface StalkerEditFence {
  readonly playlistId: string;
  /** The record as it was stored when the edit began, and its connection. */
  readonly source: PlaylistMeta;
  readonly sourceFingerprint: string;
}

interface Edit extends StalkerEditFence {
  release?: () => void;
  isWriting?: boolean;
}

export interface StoreEditOptions {
  /** Write the connection only: the user may have changed the rest meanwhile. */
  preserveCurrentMetadata?: boolean;
}

type Playlists = Pick<
  PlaylistsService,
  'getPlaylistById' | 'transformPlaylistMeta' | 'updatePlaylistMetaIfCurrent'
>;

/** Keeps requests apart from edits of the connection, so that no answer or token counts for another one. */
export class StalkerEditedSessions {
  /** By source, the connection that was last found to be the right one. */
  private readonly authoritative = new Map<string, string>();
  private readonly edits = new Map<string, Edit>();

  constructor(
    private readonly tokens: StalkerTokenCache,
    private readonly watchdog: StalkerWatchdog,
    private readonly playlists: Playlists,
  ) {}

  /** Refuses every other connection of the source from now on. Gives the configuration's fingerprint. */
  markAuthoritative(playlist: PlaylistMeta): string {
    this.authoritative.set(playlist._id, stalkerEditFingerprint(playlist));
    return stalkerConfigurationFingerprint(playlist);
  }

  /** Rejects unless the record has the connection that counts. Gives the configuration's fingerprint. */
  async guard(playlist: PlaylistMeta): Promise<string> {
    const { _id: id } = playlist;
    const known = this.authoritative.get(id);
    const own = stalkerEditFingerprint(playlist);
    if (known !== undefined && known !== own && !this.edits.has(id)) {
      // Another window may have changed it.
      const isStored = await this.isStored(id, own);
      if (isStored && this.authoritative.get(id) === known) this.authoritative.set(id, own);
    }
    this.assertCurrent(playlist);
    return stalkerConfigurationFingerprint(playlist);
  }

  assertCurrent(playlist: PlaylistMeta): void {
    const known = this.authoritative.get(playlist._id);
    const isOther = known !== undefined && known !== stalkerEditFingerprint(playlist);
    if (isOther || this.edits.has(playlist._id)) throw new Error(STALE_CONFIGURATION);
  }

  /**
   * Stops all requests of the source, in this window and in others. `source` is the record that the edit began with,
   * `before` what has to end first.
   */
  async beginEdit(source: PlaylistMeta, before?: Promise<unknown>): Promise<StalkerEditFence> {
    const { _id: playlistId } = source;
    if (this.edits.has(playlistId))
      throw new EditRefusedError('elsewhere', 'Stalker playlist edit already in progress');
    const edit: Edit = { playlistId, source, sourceFingerprint: stalkerEditFingerprint(source) };
    this.edits.set(playlistId, edit);
    try {
      await before;
      edit.release = await acquireStalkerPlaylistEditLock(playlistId);
      if (!(await this.isStored(playlistId, edit.sourceFingerprint)))
        throw new EditRefusedError('outdated', STALE_CONFIGURATION);
      await this.tokens.loginEnded(playlistId);
      return edit;
    } catch (error) {
      this.end(edit);
      throw error;
    }
  }

  /** Does nothing for an edit that has ended or is being stored. */
  cancelEdit(fence: StalkerEditFence): void {
    const edit = this.edits.get(fence.playlistId);
    if (edit === fence && !edit.isWriting) this.end(edit);
  }

  /** Stores the edited source with its new session and ends the edit. Gives the stored record. */
  async replace(
    resolved: PlaylistMeta,
    fence: StalkerEditFence,
    options: StoreEditOptions = {},
  ): Promise<PlaylistMeta> {
    const { _id: id } = resolved;
    const edit = this.edits.get(id);
    if (!edit || edit !== fence || edit.isWriting) throw new Error(STALE_CONFIGURATION);
    edit.isWriting = true;
    try {
      const session = isFullStalkerPortal(resolved) ? sessionOf(resolved) : null;
      const persisted = await this.write(resolved, session, edit, options);
      if (!persisted) throw new Error('Resolved Stalker playlist could not be persisted');
      const fingerprint = this.markAuthoritative(resolved);
      if (session) {
        this.tokens.set(id, session.stalkerToken, fingerprint);
        this.watchdog.applyProfileTiming(id, {
          watchdogTimeoutSeconds: session.stalkerWatchdogTimeout,
          timeslotSeconds: session.stalkerTimeslot,
        });
      } else {
        this.tokens.clear(id);
      }
      return persisted;
    } finally {
      this.end(edit);
    }
  }

  private end(edit: Edit): void {
    this.edits.delete(edit.playlistId);
    edit.release?.();
  }

  private write(
    resolved: PlaylistMeta,
    stalkerSessionPatch: StalkerSessionPatch | null,
    { source, sourceFingerprint }: Edit,
    { preserveCurrentMetadata }: StoreEditOptions,
  ): Promise<PlaylistMeta | null> {
    const isSource = (stored: PlaylistMeta): boolean => stalkerEditFingerprint(stored) === sourceFingerprint;
    if (preserveCurrentMetadata) {
      const transform = (stored: PlaylistMeta): PlaylistMeta | null =>
        isSource(stored) ? applyStalkerConnectionFields(stored, resolved, stalkerSessionPatch) : null;
      return this.playlists.transformPlaylistMeta(resolved._id, transform);
    }
    // Other windows may have changed the rest while the portal was tried.
    const patch = { ...changedFields(source, resolved), _id: resolved._id, stalkerSessionPatch };
    return this.playlists.updatePlaylistMetaIfCurrent(patch, isSource);
  }

  private async isStored(id: string, editFingerprint: string): Promise<boolean> {
    try {
      const stored = await this.playlists.getPlaylistById(id);
      return stored !== undefined && stalkerEditFingerprint(stored) === editFingerprint;
    } catch {
      return false;
    }
  }
}

/** A field that is gone is undefined. */
function changedFields(before: PlaylistMeta, after: PlaylistMeta): Partial<PlaylistMeta> {
  const fields = Object.keys(playlistChanges(before, after) ?? {}) as (keyof PlaylistMeta)[];
  return Object.fromEntries(fields.map((field) => [field, after[field]]));
}

function sessionOf(resolved: PlaylistMeta): StalkerSessionPatch & { stalkerToken: string } {
  const { stalkerToken, stalkerWatchdogTimeout, stalkerTimeslot, stalkerAccountInfo } = resolved;
  if (!stalkerToken) throw new Error('Resolved full Stalker portal is missing a session token');
  const stalkerSessionIdentity = stalkerConfigurationFingerprint(resolved);
  return {
    stalkerToken,
    stalkerSessionIdentity,
    stalkerWatchdogTimeout,
    stalkerTimeslot,
    stalkerAccountInfo,
  };
}
