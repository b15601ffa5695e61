/*
 * Checks the two halves of the decision to start a broken stream again. `pauseBeforeStart` and
 * `breakKindOfStatus` are plain functions and are tried with tables. `PlayedTime` reads
 * `Date.now`, so its tests run on a fake clock that only `wait` moves.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { PlayedTime } from './played-time.ts';
import { breakKindOfStatus, pauseBeforeStart, type StreamBreak } from './stream-break.ts';

const steady = { hasPlayed: true, playedMs: 60_000, awayMs: 0 };
const tried = { hasPlayed: true, playedMs: 0 };
const never = { hasPlayed: false, playedMs: 0, awayMs: 0 };

// An away stream takes the first start due at least 500 ms from now: away for 8000 ms it is the
// one at 15,000, so the pause is 7000. At 6900 the start at 7000 is too near, which leaves 15,000
// - 6900 = 8100. At 60,000 none is left.
it.each<[string, Omit<StreamBreak, 'kind'> & { kind: StreamBreak['kind'] }, number | null]>([
  ['a server that has hung up', { kind: 'away', ...steady }, 1000],
  ['one that is still down', { kind: 'away', ...tried, awayMs: 8000 }, 7000],
  ['one that was asked a moment ago', { kind: 'away', ...tried, awayMs: 6900 }, 8100],
  ['one that was down for a minute', { kind: 'away', ...tried, awayMs: 60_000 }, null],
  ['one that never answered', { kind: 'away', ...never }, null],
  ['a channel that is gone', { kind: 'missing', ...tried, awayMs: 15_000 }, null],
  ['a refusal', { kind: 'refused', ...steady }, null],
  ['a refused address that was good once', { kind: 'refused', ...steady, isRenewable: true }, 0],
  ['the refusal of a new address', { kind: 'refused', ...tried, awayMs: 50, isRenewable: true }, null],
  ['a refusal while a stream counts', { kind: 'refused', ...never, isStillCounted: true }, 2000],
  ['a damaged moment', { kind: 'damaged', ...steady }, 0],
  ['what is damaged from its start', { kind: 'damaged', ...steady, playedMs: 900 }, null],
  ['what browsers cannot read', { kind: 'unreadable', ...steady }, null],
])('after %s', (_, broken, pause) => {
  expect(pauseBeforeStart(broken)).toBe(pause);
});

// No status counts as 0, so as no answer. 429 is the one refusal in the 400s that passes with
// time.
it.each([
  [undefined, 'away'],
  [503, 'away'],
  [429, 'away'],
  [404, 'missing'],
  [403, 'refused'],
  [458, 'refused'],
])('takes the status %s as %s', (status, kind) => {
  expect(breakKindOfStatus(status)).toBe(kind);
});

let played: PlayedTime;
// Vitest calls the function returned here after each test, which gives the real clock back.
beforeEach(() => {
  vi.useFakeTimers();
  played = new PlayedTime();
  return () => vi.useRealTimers();
});
const wait = (seconds: number): void => void vi.advanceTimersByTime(seconds * 1000);
/**
 * Notes at 0, 0.5 and so on up to `seconds`, then waits once more: the clock ends half a second
 * after the last note, hence the 500 ms away below.
 */
const play = (seconds: number): void => {
  for (let step = 0; step <= 2 * seconds; step++, wait(0.5)) played.note(true);
};

// The first `end` comes before any note and gives no time away. The 15 seconds are less than the
// steady 20, so the time still counts from the last note of the first stretch: 0.5 + 15 + 0.5 = 16
// seconds. Another 20 seconds clear it.
it('counts the time away from the last good stretch, however often the stream came back for a moment', () => {
  expect(played.end()).toEqual({ hasPlayed: false, playedMs: 0, awayMs: 0 });
  play(20);
  expect(played.end()).toEqual({ hasPlayed: true, playedMs: 20_000, awayMs: 500 });
  play(15);
  expect(played.end()).toMatchObject({ playedMs: 15_000, awayMs: 16_000 });
  play(20);
  expect(played.end()).toMatchObject({ playedMs: 20_000, awayMs: 500 });
});

// A second `end` without play between keeps counting from the first one; a gap above two minutes
// starts the count anew.
it('counts neither pauses nor the sleep of the device', () => {
  play(20);
  played.note(false);
  wait(600);
  expect(played.end().awayMs).toBe(0);
  wait(1);
  expect(played.end().awayMs).toBe(1000);
  wait(8 * 3600);
  expect(played.end().awayMs).toBe(0);
});
