/*
 * Reduces a position to whole percent and derives from that whether something was watched or is
 * still in progress.
 */
import type { PlaybackPosition } from '~common/players/player-records';

type Progress = Pick<PlaybackPosition, 'positionSeconds' | 'durationSeconds'> | null | undefined;

const WATCHED_PERCENT = 90;
const BEGUN_SECONDS = 10;

/** In whole percent. What was begun has at least 1; without a known duration it is 0. */
export function positionProgressPercent(position: Progress): number {
  if (!position?.durationSeconds) return 0;
  const percent = (position.positionSeconds / position.durationSeconds) * 100;
  // 20 of 5400 seconds are 0.37 percent and would round to 0, as if never begun.
  if (position.positionSeconds > BEGUN_SECONDS && percent < 1) return 1;
  // Rounding comes before the watched check, so 896 of 1000 seconds become 90 and count as
  // watched.
  return Math.min(Math.round(percent), 100);
}

export function isWatchedPercent(percent: number): boolean {
  return percent >= WATCHED_PERCENT;
}

export function isPositionWatched(position: Progress): boolean {
  return isWatchedPercent(positionProgressPercent(position));
}

export function isPositionInProgress(position: Progress): boolean {
  // Without a duration the percentage is 0, so 60 seconds count as in progress.
  return !!position && position.positionSeconds > BEGUN_SECONDS && !isPositionWatched(position);
}
