/*
 * Switches a film between watched and not watched, in storage first and on the page second. The
 * position signal decides the direction: a watched film is cleared, and one that is not gets a
 * watched position saved. One toggle runs at a time, as busy keeps enabled false until the storage
 * has answered. When the storage fails, the page keeps its position and the promise resolves to
 * false instead of rejecting.
 */
import { computed, type Signal, signal } from '@angular/core';
import type { PlaybackPosition } from '~common/players/player-records';
import type { Logger } from '~/core/logging/logger';
import type { PortalPlaybackPositions } from '../portal-tokens';
import { isPositionWatched } from './position-progress';
import { buildWatchedMoviePosition, type MOVIE_WATCHED_MESSAGE_KEYS } from './watch-state';

export interface MovieWatchedToggleConfig {
  playbackPositions: Pick<
    PortalPlaybackPositions,
    'savePlaybackPositionOrThrow' | 'clearPlaybackPositionOrThrow'
  >;
  position: Signal<PlaybackPosition | null | undefined>;
  applyPosition: (position: PlaybackPosition | null) => void;
  /** A playing film would write its own position over the mark. */
  playingNow: Signal<boolean>;
  positionReady: Signal<boolean>;
  notify: (kind: keyof typeof MOVIE_WATCHED_MESSAGE_KEYS) => void;
  onPersisted?: (playlistId: string) => unknown;
  logger: Logger;
}

export interface MovieWatchedToggle {
  isWatched: Signal<boolean>;
  busy: Signal<boolean>;
  enabled: Signal<boolean>;
  /** Answers whether the mark was changed. */
  toggle(movie: {
    playlistId: string | null | undefined;
    contentXtreamId: number;
    durationSeconds?: number | null;
    /** Whether the page still shows this film. */
    stillCurrent: () => boolean;
  }): Promise<boolean>;
}

/** Marks a film watched, or takes the mark and the position away. */
export function createMovieWatchedToggle(config: MovieWatchedToggleConfig): MovieWatchedToggle {
  const { playbackPositions, position, logger } = config;
  const busy = signal(false);
  // For a film of 5400 seconds, position 4860 is 90 percent and counts as watched; null or
  // undefined counts as not watched.
  const isWatched = computed(() => isPositionWatched(position()));
  const enabled = computed(() => !busy() && !config.playingNow() && config.positionReady());

  async function reportPersisted(playlistId: string): Promise<void> {
    try {
      // Lets toggle finish first, so the page has its new position and busy is false again before
      // the refresh starts.
      await Promise.resolve();
      await config.onPersisted?.(playlistId);
    } catch (error) {
      logger.warn('Refresh after watched toggle failed', error);
    }
  }

  return {
    isWatched,
    busy: busy.asReadonly(),
    enabled,
    async toggle({ playlistId, contentXtreamId, durationSeconds, stillCurrent }) {
      if (!enabled() || !playlistId) return false;
      // Set before the first await, so a second press right after the first already finds the
      // toggle closed.
      busy.set(true);
      try {
        // Null stands for taking the mark away; the storage call, the new position and the message
        // below all follow from it.
        const watched = isWatched()
          ? null
          : buildWatchedMoviePosition({
              playlistId,
              contentXtreamId,
              durationSeconds,
              currentPosition: position(),
            });
        if (watched) await playbackPositions.savePlaybackPositionOrThrow(playlistId, watched);
        else await playbackPositions.clearPlaybackPositionOrThrow(playlistId, contentXtreamId, 'vod');
        void reportPersisted(playlistId);
        // The user may have opened another film during the await, and its position must not be
        // overwritten.
        if (stillCurrent()) {
          config.applyPosition(watched);
          config.notify(watched ? 'marked' : 'unmarked');
        }
        return true;
      } catch (error) {
        logger.error('Watched toggle failed', error);
        if (stillCurrent()) config.notify('failed');
        return false;
      } finally {
        busy.set(false);
      }
    },
  };
}
