/*
 * Forwards playback positions to XtreamDataSource and decides for each kind of call whether a
 * failure reaches the caller. Single saves, clearings and readings have a forgiving form that goes
 * through orElse; saving and clearing also have an OrThrow form, on which the forgiving one is
 * built. Reading all positions of a playlist and the batches reject, and empty batches end here
 * without asking the store.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import { createLogger } from '~/core/logging/logger';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import type { PortalPlaybackPositions } from '../portal-tokens';

/** Positions of any portal. What only shows them goes on without an answer. */
@Injectable({ providedIn: 'root' })
export class PortalPlaybackPositionsService implements PortalPlaybackPositions {
  private readonly store = inject(XtreamDataSource);
  private readonly logger = createLogger('PortalPlaybackPositionsService');

  getPlaybackPosition(
    playlistId: string,
    contentId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    return this.orElse(null, 'read', this.store.getPlaybackPosition(playlistId, contentId, contentType));
  }

  getSeriesPlaybackPositions(playlistId: string, seriesXtreamId: number): Promise<PlaybackPosition[]> {
    return this.orElse([], 'read', this.store.getSeriesPlaybackPositions(playlistId, seriesXtreamId));
  }

  getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    // The failure stays visible here, because an empty list would say that the playlist has no
    // positions.
    return this.store.getAllPlaybackPositions(playlistId);
  }

  savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    return this.orElse(undefined, 'save', this.savePlaybackPositionOrThrow(playlistId, position));
  }

  clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    const clearing = this.clearPlaybackPositionOrThrow(playlistId, contentXtreamId, contentType);
    return this.orElse(undefined, 'clear', clearing);
  }

  /**
   * For callers whose next step depends on the save, such as createMovieWatchedToggle, which
   * changes the page only after this resolves.
   */
  savePlaybackPositionOrThrow(playlistId: string, position: PlaybackPosition): Promise<void> {
    return this.store.savePlaybackPosition(playlistId, position);
  }

  clearPlaybackPositionOrThrow(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    return this.store.clearPlaybackPosition(playlistId, contentXtreamId, contentType);
  }

  async savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void> {
    // With nothing to save it resolves at once and leaves the store alone.
    if (positions.length > 0) await this.store.savePlaybackPositionsBatch(playlistId, positions);
  }

  async clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void> {
    if (items.length > 0) await this.store.clearPlaybackPositionsBatch(playlistId, items);
  }

  private orElse<T>(answer: T, action: string, work: Promise<T>): Promise<T> {
    // Catches rejections only. The store is called while the arguments are evaluated, so a direct
    // throw there would go straight to the caller.
    return work.catch((error: unknown) => {
      this.logger.error(`Failed to ${action} playback positions:`, error);
      return answer;
    });
  }
}
