/*
 * Drives one guard through failures, resets and time to show when `check` throws, and that port
 * and scheme keep servers apart.
 */
import { afterEach, expect, it, vi } from 'vitest';
import { isConnectivityGuardSkip } from '../../common/portals/portal-requests.ts';
import { ConnectivityGuard } from './connectivity-guard.ts';

afterEach(() => vi.useRealTimers());

it('leaves a server alone for half a minute after three failures in a row', () => {
  // The guard compares `Date.now()`, which the fake timers move too.
  vi.useFakeTimers();
  const guard = new ConnectivityGuard();
  const dead = new URL('http://dead.test:8080/portal.php');
  const isPaused = (url = dead) => {
    try {
      guard.check(url);
      return false;
    } catch (error) {
      return isConnectivityGuardSkip((error as Error).message);
    }
  };
  const fail = (times: number) => {
    for (let count = 0; count < times; count++) guard.countFailure(dead);
  };

  fail(2);
  guard.reset(dead);
  fail(2);
  expect(isPaused()).toBe(false);
  fail(1);
  expect(isPaused()).toBe(true);
  expect(isPaused(new URL('http://dead.test:9090/'))).toBe(false);
  expect(isPaused(new URL('https://dead.test:8080/'))).toBe(false);

  // The pause ends at exactly 30 seconds, but the count stays at 3, so a single further failure
  // pauses again.
  vi.advanceTimersByTime(30_000);
  expect(isPaused()).toBe(false);
  fail(1);
  expect(isPaused()).toBe(true);
  guard.reset(dead);
  expect(isPaused()).toBe(false);
});
