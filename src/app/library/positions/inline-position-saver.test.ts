/*
 * Feeds the position saver a row of player times under a fake clock and compares the saved
 * positions with the expected ones. play() lets 10 s pass after each report, so the times in the
 * table can be read against the saver's limits of 15 s between saves and 5 s before the start.
 */
import { signal } from '@angular/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackPosition } from '~common/players/player-records';
import { createInlinePositionSaver } from './inline-position-saver';

// The saver reads Date.now(), which the fake timers move along with them.
beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

const film: ResolvedPlayback = {
  streamUrl: 'http://tv.example.com/7.mp4',
  title: 'Film',
  contentInfo: { playlistId: 'a', contentXtreamId: 7, contentType: 'vod' },
};

/** Reports these times, 10 s apart, and answers the positions saved. */
function play(playback: ResolvedPlayback, times: number[], duration = 5400): (number | undefined)[][] {
  const saved: PlaybackPosition[] = [];
  const saver = createInlinePositionSaver({
    playback: signal(playback),
    save: vi.fn(),
    onSaved: (position) => saved.push(position),
  });
  for (const currentTime of times) {
    saver.handleTimeUpdate({ currentTime, duration });
    vi.advanceTimersByTime(10_000);
  }
  return saved.map(({ positionSeconds, durationSeconds }) => [positionSeconds, durationSeconds]);
}

// In the first case 10 comes 10 s after the first save and is skipped, while 20 comes 20 s after
// it and is saved. The jump to 900 counts as 900 s, although only 10 s went by. With a start at
// 600, times below 595 are ignored; a start at 600 in a stream of 500 s can't be reached and is
// not waited for.
it.each([
  [
    'at once, then after more than 15 s',
    film,
    [0.9, 10, 20, 30],
    5400,
    [
      [0, 5400],
      [20, 5400],
    ],
  ],
  [
    'at once after a jump',
    film,
    [0, 900, 905],
    5400,
    [
      [0, 5400],
      [900, 5400],
    ],
  ],
  [
    'not before the player has jumped to the start',
    { ...film, startTime: 600 },
    [0, 1, 595],
    5400,
    [[595, 5400]],
  ],
  ['at once when the start lies behind the end', { ...film, startTime: 600 }, [3], 500, [[3, 500]]],
  ['without a duration', film, [3], Number.NaN, [[3, 0]]],
  ['no time that is none', film, [Number.NaN], 5400, []],
  ['nothing of live streams', { ...film, contentInfo: undefined }, [1], 5400, []],
])('saves %s', (_name, playback, times, duration, expected) => {
  expect(play(playback, times, duration)).toEqual(expected);
});

it('saves once where the stream was left', () => {
  const save = vi.fn();
  const saver = createInlinePositionSaver({ playback: signal(film), save, onSaved: vi.fn() });
  // The clock stands still here, so 9 is only 9 s from the first save and stays unsaved until the
  // reset.
  for (const currentTime of [0, 9]) saver.handleTimeUpdate({ currentTime, duration: 5400 });
  saver.reset();
  // Finds nothing left to save, so 9 is not written twice.
  saver.reset();
  expect(save.mock.calls.map(([, { positionSeconds }]) => positionSeconds)).toEqual([0, 9]);
});
