/*
 * Stands between callers and PlaybackPositionBridge and settles who learns of a failure. The
 * bridge rejects; orElse logs the error and puts a substitute in its place, whereas methods that
 * bypass orElse hand the rejection to the caller. No positions are kept here, so a repeated
 * reading asks the bridge again.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import { createLogger } from '~/core/logging/logger';
import { PlaybackPositionBridge } from './playback-position-bridge';

/**
 * Positions of the desktop catalogue. Failures are logged and answered with nothing, except where a refresh relies on
 * the answer: the batches and `getAllPlaybackPositionsOrThrow` reject.
 */
@Injectable({ providedIn: 'root' })
export class PlaybackPositionService {
  private readonly bridge = inject(PlaybackPositionBridge);
  private readonly logger = createLogger('PlaybackPositionService');

  /**
   * Resolves after a failed save too, so a caller cannot tell from the promise whether the
   * position was stored.
   */
  savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    return this.orElse(undefined, 'save', this.bridge.savePlaybackPosition(playlistId, position));
  }

  getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    const reading = this.bridge.getPlaybackPosition(playlistId, contentXtreamId, contentType);
    // Null can mean that no position is stored or that the reading failed; only the log tells the
    // two apart.
    return this.orElse(null, 'read', reading);
  }

  getSeriesPlaybackPositions(playlistId: string, seriesXtreamId: number): Promise<PlaybackPosition[]> {
    return this.orElse([], 'read', this.bridge.getSeriesPlaybackPositions(playlistId, seriesXtreamId));
  }

  /** Newest first. */
  getRecentPlaybackPositions(playlistId: string, limit?: number): Promise<PlaybackPosition[]> {
    return this.orElse([], 'read', this.bridge.getRecentPlaybackPositions(playlistId, limit));
  }

  getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    return this.orElse([], 'read', this.bridge.getAllPlaybackPositions(playlistId));
  }

  /**
   * Keeps a failed reading apart from a playlist without positions; getAllPlaybackPositions
   * answers both with an empty list.
   */
  getAllPlaybackPositionsOrThrow(playlistId: string): Promise<PlaybackPosition[]> {
    return this.bridge.getAllPlaybackPositions(playlistId);
  }

  clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    const clearing = this.bridge.clearPlaybackPosition(playlistId, contentXtreamId, contentType);
    return this.orElse(undefined, 'clear', clearing);
  }

  clearAllPlaybackPositions(playlistId: string): Promise<void> {
    return this.orElse(undefined, 'clear', this.bridge.clearAllPlaybackPositions(playlistId));
  }

  savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void> {
    // An empty list is passed on to the bridge as well.
    return this.bridge.savePlaybackPositionsBatch(playlistId, positions);
  }

  clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void> {
    return this.bridge.clearPlaybackPositionsBatch(playlistId, items);
  }

  private orElse<T>(answer: T, action: string, work: Promise<T>): Promise<T> {
    // The bridge call has already begun when it arrives here. The bridge does its work in async
    // methods, so a missing desktop bridge comes as a rejection that this catch sees, not as an
    // earlier throw.
    return work.catch((error: unknown) => {
      this.logger.error(`Failed to ${action} playback positions:`, error);
      return answer;
    });
  }
}
