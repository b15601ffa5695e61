import type { Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackPosition } from '~common/players/player-records';

/** A player that was told to resume begins at 0 and jumps; this close to the goal it has arrived. */
const ARRIVED_SECONDS = 5;

export interface InlinePositionSaver {
  /** Answers whether the stream has reached the place where it was to begin. */
  handleTimeUpdate(update: { currentTime: number; duration: number }): boolean;
  /** For another stream. */
  reset(): void;
}

/** Saves the position of the film or episode that plays in the page: at once, then every 15 s. */
export function createInlinePositionSaver({
  playback,
  save,
  onSaved,
  throttleMs = 15_000,
}: {
  playback: Signal<ResolvedPlayback | null | undefined>;
  save: (playlistId: string, position: PlaybackPosition) => unknown;
  onSaved: (position: PlaybackPosition) => void;
  throttleMs?: number;
}): InlinePositionSaver {
  let isTracking = false;
  let lastSave: number | null = null;

  return {
    handleTimeUpdate({ currentTime, duration }) {
      const current = playback();
      if (!current?.contentInfo || !Number.isFinite(currentTime)) return isTracking;

      const knownDuration = Number.isFinite(duration) && duration > 0 ? duration : null;
      const startTime = current.startTime ?? 0;
      const isStartReachable = startTime > 0 && startTime < (knownDuration ?? Infinity);
      if (!isTracking && isStartReachable && currentTime < startTime - ARRIVED_SECONDS) return false;
      isTracking = true;

      const now = Date.now();
      if (lastSave !== null && now - lastSave <= throttleMs) return true;
      lastSave = now;
      const position: PlaybackPosition = {
        ...current.contentInfo,
        positionSeconds: Math.floor(currentTime),
        durationSeconds: Math.floor(knownDuration ?? 0),
      };
      void save(current.contentInfo.playlistId, position);
      onSaved(position);
      return true;
    },
    reset() {
      isTracking = false;
      lastSave = null;
    },
  };
}
