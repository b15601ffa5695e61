/*
 * Runs `IdleRelock` on fake timers, with one instance shared by the tests and stopped after each
 * so that no listener or timer leaks into the next.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { IdleRelock } from './idle-relock';

const MINUTE = 60_000;
const lock = vi.fn();
let isBusy = false;
const relock = new IdleRelock(document, () => isBusy, lock);
const press = (): boolean => document.body.dispatchEvent(new KeyboardEvent('keydown', { bubbles: true }));

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  lock.mockReset();
  isBusy = false;
});
afterEach(() => {
  relock.stop();
  vi.useRealTimers();
});

it('locks after the time without interaction, once', () => {
  relock.start(5);
  vi.advanceTimersByTime(4 * MINUTE);
  press();
  // The key at 4 minutes restarts the count, so at 8.9 minutes 0.1 are left.
  vi.advanceTimersByTime(4.9 * MINUTE);
  expect(lock).not.toHaveBeenCalled();
  vi.advanceTimersByTime(60 * MINUTE);
  expect(lock).toHaveBeenCalledOnce();
});

it('counts playing as interaction', () => {
  relock.start(5);
  isBusy = true;
  // Each check while busy renews the last interaction.
  vi.advanceTimersByTime(30 * MINUTE);
  isBusy = false;
  press();
  vi.advanceTimersByTime(4 * MINUTE);
  expect(lock).not.toHaveBeenCalled();
  vi.advanceTimersByTime(MINUTE);
  expect(lock).toHaveBeenCalledOnce();
});

it('locks at the first key after the computer slept past the time', () => {
  relock.start(5);
  // Moves the clock without running timers, so the key itself finds the 5 minutes exceeded.
  vi.setSystemTime(60 * MINUTE);
  press();
  expect(lock).toHaveBeenCalledOnce();
});

it('locks in time also when the clock was set back', () => {
  relock.start(5);
  // By the clock, -595 minutes will have passed, by the page's time 5; the larger one counts.
  vi.setSystemTime(-600 * MINUTE);
  vi.advanceTimersByTime(5 * MINUTE);
  expect(lock).toHaveBeenCalledOnce();
});

it('never locks with 0 minutes', () => {
  relock.start(5);
  relock.start(0);
  vi.advanceTimersByTime(1000 * MINUTE);
  expect(lock).not.toHaveBeenCalled();
});
