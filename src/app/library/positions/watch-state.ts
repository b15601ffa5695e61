import type { PlaybackPosition } from '~common/players/player-records';
import { isWatchedPercent, positionProgressPercent } from './position-progress';

export type WatchState = 'watched' | 'in-progress' | 'unwatched';

/** What to say after a film was marked by hand. */
export const MOVIE_WATCHED_MESSAGE_KEYS = {
  marked: 'XTREAM.MOVIE_MARKED_WATCHED',
  unmarked: 'XTREAM.MOVIE_MARKED_UNWATCHED',
  failed: 'XTREAM.MOVIE_WATCH_UPDATE_FAILED',
} as const;

export function watchStateFromPercent(percent: number): WatchState {
  if (isWatchedPercent(percent)) return 'watched';
  return percent > 0 ? 'in-progress' : 'unwatched';
}

export function positionWatchState(position: PlaybackPosition | null | undefined): WatchState {
  return watchStateFromPercent(positionProgressPercent(position));
}

/** A series is never marked watched as a whole: the provider may add episodes. */
export function seriesWatchState(started: boolean): WatchState {
  return started ? 'in-progress' : 'unwatched';
}

/** The position at the end of a film. Without a known duration it is 1 s of 1 s, which counts as watched too. */
export function buildWatchedMoviePosition({
  playlistId,
  contentXtreamId,
  durationSeconds,
  currentPosition,
}: {
  playlistId: string;
  contentXtreamId: number;
  durationSeconds?: number | null;
  currentPosition?: PlaybackPosition | null;
}): PlaybackPosition {
  const durations = [currentPosition?.durationSeconds, durationSeconds];
  const end = durations.find((seconds) => seconds && Number.isFinite(seconds) && seconds > 0) ?? 1;
  return {
    playlistId,
    contentXtreamId,
    contentType: 'vod',
    positionSeconds: end,
    durationSeconds: end,
    updatedAt: new Date().toISOString(),
  };
}
