import type { PlaylistMeta } from '~common/playlists/playlist';
import type { Logger } from '~/core/logging/logger';
import type { PlaylistsService } from '~/playlists/records/playlists.service';
import type { StalkerAuthentication } from '../protocol/stalker-auth-api';
import type { StalkerTiming } from './stalker-watchdog';

/** What the last session left on a source. */
export interface StoredStalkerSession extends StalkerTiming {
  token?: string;
  identityFingerprint?: string;
}

/** Reads and writes the session kept with a source, so that the next start need not log in again. */
export class StalkerSessionStore {
  constructor(
    private readonly playlists: Pick<PlaylistsService, 'getPlaylistById' | 'updateStalkerSession'>,
    private readonly logger: Logger,
  ) {}

  readRow(id: string): Promise<PlaylistMeta | undefined> {
    return this.playlists.getPlaylistById(id);
  }

  async read(playlist: PlaylistMeta, configurationFingerprint: string): Promise<StoredStalkerSession> {
    const own = storedSessionOf(playlist, configurationFingerprint);
    if (own.token && own.watchdogTimeoutSeconds !== undefined) return own;
    try {
      // The record may be from before the last session was written.
      const row = await this.readRow(playlist._id);
      return row ? storedSessionOf(row, configurationFingerprint) : own;
    } catch (error) {
      this.logger.debug('Persisted session lookup failed:', error);
      return own;
    }
  }

  /** Writes a new session to the source when it differs from the one that is there. Nobody waits for it. */
  write(
    id: string,
    { token, watchdogTimeoutSeconds = 120, timeslotSeconds = 0 }: StalkerAuthentication,
    configurationFingerprint: string,
    before: StoredStalkerSession,
  ): void {
    if (
      token === before.token &&
      configurationFingerprint === before.identityFingerprint &&
      watchdogTimeoutSeconds === before.watchdogTimeoutSeconds &&
      timeslotSeconds === before.timeslotSeconds
    ) {
      return;
    }
    const session = {
      stalkerToken: token,
      stalkerSessionIdentity: configurationFingerprint,
      stalkerWatchdogTimeout: watchdogTimeoutSeconds,
      stalkerTimeslot: timeslotSeconds,
    };
    this.playlists
      .updateStalkerSession(id, session)
      .catch((error: unknown) => this.logger.debug('Session write-back failed:', error));
  }
}

/** Without the token when it was given to another configuration. */
export function storedSessionOf(
  playlist: PlaylistMeta,
  configurationFingerprint: string,
): StoredStalkerSession {
  const { stalkerToken, stalkerSessionIdentity: identityFingerprint } = playlist;
  return {
    token: (identityFingerprint === configurationFingerprint && stalkerToken) || undefined,
    identityFingerprint,
    watchdogTimeoutSeconds: playlist.stalkerWatchdogTimeout,
    timeslotSeconds: playlist.stalkerTimeslot,
  };
}
