/*
 * Reads and writes playback positions through the desktop bridge and turns the ways in which that
 * can go wrong into rejected promises. Readings go through read, saves and clearings through
 * change; both fetch the bridge first and then run the given call on it. Saved positions get a
 * time on the way if they have none. Listening for updates stands apart: without a bridge it gives
 * undefined instead of failing.
 */
import { inject, Injectable } from '@angular/core';
import type { OpResult } from '~common/bridge/bridge-records';
import type { DesktopBridge } from '~common/bridge/desktop-bridge';
import type { LibraryPushes } from '~common/bridge/library-operations';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { RuntimeService } from '~/core/bridge/runtime.service';

/** Positions in the desktop database. Every method rejects after a failure. */
@Injectable({ providedIn: 'root' })
export class PlaybackPositionBridge {
  private readonly runtime = inject(RuntimeService);

  get isAvailable(): boolean {
    return this.runtime.isDesktopShell;
  }

  savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    return this.change('save', (bridge) => bridge.dbSavePlaybackPosition(playlistId, stamped(position)));
  }

  savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void> {
    // Positions are stamped one by one, so a batch can mix times that were kept with new ones.
    return this.change('save', (bridge) =>
      bridge.dbSavePlaybackPositionsBatch(playlistId, positions.map(stamped)),
    );
  }

  getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    return this.read((bridge) => bridge.dbGetPlaybackPosition(playlistId, contentXtreamId, contentType));
  }

  getSeriesPlaybackPositions(playlistId: string, seriesXtreamId: number): Promise<PlaybackPosition[]> {
    return this.read((bridge) => bridge.dbGetSeriesPlaybackPositions(playlistId, seriesXtreamId));
  }

  getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    return this.read((bridge) => bridge.dbGetAllPlaybackPositions(playlistId));
  }

  clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    return this.change('clear', (bridge) =>
      bridge.dbClearPlaybackPosition(playlistId, contentXtreamId, contentType),
    );
  }

  clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void> {
    return this.change('clear', (bridge) => bridge.dbClearPlaybackPositionsBatch(playlistId, items));
  }

  /** Tells of positions that the host stored itself, as mpv and VLC report them. Answers how to stop listening. */
  onPlaybackPositionUpdate(
    listener: (position: LibraryPushes['onPlaybackPositionUpdate']) => void,
  ): (() => void) | undefined {
    return desktopBridge()?.onPlaybackPositionUpdate(listener);
  }

  /**
   * Being async, it turns the throw of connectedBridge into a rejection, so callers have one way
   * to handle errors.
   */
  private async read<T>(ask: (bridge: DesktopBridge) => Promise<T> | undefined): Promise<T> {
    const answer = ask(connectedBridge());
    // An undefined answer is taken to mean that the bridge lacks the operation. A position that
    // was not found arrives as a promise of null and passes this check.
    if (!answer) throw new Error('Playback position read method is unavailable');
    return answer;
  }

  private async change(
    kind: 'save' | 'clear',
    ask: (bridge: DesktopBridge) => Promise<OpResult> | undefined,
  ): Promise<void> {
    const answer = ask(connectedBridge());
    if (!answer) throw new Error(`Playback position ${kind} method is unavailable`);
    // The host can answer without rejecting and still report that it did not succeed; unchecked,
    // such a save would look done.
    if (!(await answer).success) throw new Error(`Playback position ${kind} did not succeed`);
  }
}

function connectedBridge(): DesktopBridge {
  const bridge = desktopBridge();
  if (!bridge) throw new Error('Playback position storage is unavailable');
  return bridge;
}

/** The newest position of a series is found by this time. */
function stamped(position: PlaybackPosition): PlaybackPosition {
  // A time that is already there is kept, so storing an old position again does not make it the
  // newest. The new time is an ISO string in UTC, which sorts correctly as text.
  return { ...position, updatedAt: position.updatedAt ?? new Date().toISOString() };
}
