/*
 * Pauses and resumes a bare video element on a faked clock, with one case on each side of the
 * limit of 60 seconds.
 */
import { expect, it, onTestFinished, vi } from 'vitest';
import { followLongPauses } from './live-return';

it.each([
  [50_000, []],
  [70_000, ['leave', 'come back']],
])('after a pause of %i ms a channel goes on with %j', (pause, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const media = document.createElement('video');
  const happened: string[] = [];
  followLongPauses(media, new AbortController().signal, {
    leave: () => happened.push('leave'),
    comeBack: () => happened.push('come back'),
  });
  media.dispatchEvent(new Event('pause'));
  vi.advanceTimersByTime(pause);
  media.dispatchEvent(new Event('play'));
  // Long enough for a timer left running after the return to show itself.
  vi.advanceTimersByTime(100_000);
  expect(happened).toEqual(expected);
});
