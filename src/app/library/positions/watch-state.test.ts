/*
 * Ties the seconds watched to a percentage, and the percentage to a watch state. The first table
 * feeds each position to three functions at once, so that their limits stay in step. The second
 * starts from the percentage alone, and the last builds a finished film and reads its state back.
 */
import { describe, expect, it } from 'vitest';
import { isPositionInProgress, isPositionWatched, positionProgressPercent } from './position-progress';
import { buildWatchedMoviePosition, positionWatchState, watchStateFromPercent } from './watch-state';

// Percentages are rounded: 895 of 1000 s is 89.5, which becomes 90 and counts as watched, while
// 894 gives 89. More than ten seconds show as at least 1 %, though 11 of 6000 s is only 0.18 %.
// Without a usable duration the percentage is 0, yet 100 s still count as in progress.
describe('progress of a position', () => {
  it.each([
    // played, of, percent, watched, in progress
    [0, 6000, 0, false, false],
    [10, 6000, 0, false, false],
    [11, 6000, 1, false, true],
    [895, 1000, 90, true, false],
    [894, 1000, 89, false, true],
    [1200, 1000, 100, true, false],
    [100, undefined, 0, false, true],
    [100, 0, 0, false, true],
  ])(
    '%s s of %s s: %s %%, watched %s, in progress %s',
    (positionSeconds, durationSeconds, percent, watched, inProgress) => {
      const position = { positionSeconds, durationSeconds };
      expect(positionProgressPercent(position)).toBe(percent);
      expect(isPositionWatched(position)).toBe(watched);
      expect(isPositionInProgress(position)).toBe(inProgress);
    },
  );
});

it.each([
  [90, 'watched'],
  [89, 'in-progress'],
  [1, 'in-progress'],
  [0, 'unwatched'],
])('shows %s %% as %s', (percent, state) => expect(watchStateFromPercent(percent)).toBe(state));

// The duration of the current position goes before the given one, so 5400 with 6000 ends at 6000.
// NaN and 0 are both passed over, which leaves 1 s of 1 s.
it.each([
  // given, of the current position, end
  [5400, undefined, 5400],
  [5400, 6000, 6000],
  [Number.NaN, 0, 1],
])('marks a film of %s s, last seen with %s s, as watched up to second %s', (given, known, end) => {
  const position = buildWatchedMoviePosition({
    playlistId: 'a',
    contentXtreamId: 7,
    durationSeconds: given,
    currentPosition: { contentXtreamId: 7, contentType: 'vod', positionSeconds: 30, durationSeconds: known },
  });
  expect(position).toMatchObject({ positionSeconds: end, durationSeconds: end });
  expect(positionWatchState(position)).toBe('watched');
});
