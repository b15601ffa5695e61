/*
 * Runs the restartable timer and the clock signal on fake time that starts at 0, so nothing fires
 * until a test moves the time on.
 */
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { clockSignal } from './clock-signal';
import { RestartableTimer } from './restartable-timer';

beforeEach(() => void vi.useFakeTimers({ now: 0 }));
afterEach(() => void vi.useRealTimers());

it('keeps one pending action, which may start the timer again', () => {
  const timer = new RestartableTimer();
  const log: string[] = [];
  timer.start(100, () => log.push('replaced'));
  timer.start(100, () => {
    log.push('first');
    timer.start(100, () => log.push('second'));
  });
  // The first action fires at 100 and starts the timer from within; the second is then due at 200,
  // just inside this advance.
  vi.advanceTimersByTime(200);
  expect(log).toEqual(['first', 'second']);
  expect(timer.isPending).toBe(false);
  timer.start(100, () => log.push('stopped'));
  timer.stop();
  vi.advanceTimersByTime(200);
  expect(log).toHaveLength(2);
});

it('ends the clock with its owner', () => {
  const clock = TestBed.runInInjectionContext(() => clockSignal(1000));
  vi.advanceTimersByTime(2500);
  expect(clock()).toBe(2000);
  TestBed.resetTestingModule();
  // Resetting the module destroys the injector that owned the clock, so a tick still scheduled
  // would be counted here.
  expect(vi.getTimerCount()).toBe(0);
});
