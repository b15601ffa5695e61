import type { Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackContentInfo, PlaybackPosition } from '~common/players/player-records';

/** A player that was told to resume begins at 0 and jumps; this close to the goal it has arrived. */
const ARRIVED_SECONDS = 5;
const SAVE_EVERY_MS = 15_000;

export interface InlinePositionSaver {
  /** Answers whether the stream has reached the place where it was to begin. */
  handleTimeUpdate(update: { currentTime: number; duration: number }): boolean;
  /** Saves where the stream is now. */
  saveLatest(): void;
  /** Saves where the stream was left. To be called when it ends, and before another one begins. */
  reset(): void;
}

/** Saves the position of the film or episode that plays in the page: at once, then every 15 s, after a jump, and at its end. */
export function createInlinePositionSaver({
  playback,
  save,
  onSaved,
}: {
  playback: Signal<ResolvedPlayback | null | undefined>;
  save: (playlistId: string, position: PlaybackPosition) => unknown;
  onSaved: (position: PlaybackPosition) => void;
}): InlinePositionSaver {
  let isTracking = false;
  let lastSave: { at: number; seconds: number } | null = null;
  let unsaved: (PlaybackPosition & PlaybackContentInfo) | null = null;

  function saveLatest(): void {
    const position = unsaved;
    if (!position) return;
    unsaved = null;
    void save(position.playlistId, position);
    onSaved(position);
  }

  return {
    handleTimeUpdate({ currentTime, duration }) {
      const current = playback();
      if (!current?.contentInfo || !Number.isFinite(currentTime)) return isTracking;

      const knownDuration = Number.isFinite(duration) && duration > 0 ? duration : null;
      const startTime = current.startTime ?? 0;
      const isStartReachable = startTime > 0 && startTime < (knownDuration ?? Infinity);
      if (!isTracking && isStartReachable && currentTime < startTime - ARRIVED_SECONDS) return false;
      isTracking = true;

      unsaved = {
        ...current.contentInfo,
        positionSeconds: Math.floor(currentTime),
        durationSeconds: Math.floor(knownDuration ?? 0),
      };
      const now = Date.now();
      const distance = lastSave
        ? Math.max(now - lastSave.at, Math.abs(currentTime - lastSave.seconds) * 1000)
        : Infinity;
      if (distance <= SAVE_EVERY_MS) return true;
      lastSave = { at: now, seconds: currentTime };
      saveLatest();
      return true;
    },
    saveLatest,
    reset() {
      saveLatest();
      isTracking = false;
      lastSave = null;
    },
  };
}
