/*
 * Drives a queue of string keys on fake timers and checks which requests begin, when, and what
 * stays pending. Starts are recorded in `started`, and `finish` keeps the resolver of the latest
 * request for a key, so a test decides when and how a request ends.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { PacedQueue } from './paced-queue';

describe('PacedQueue', () => {
  let started: string[];
  let finish: Map<string, (outcome?: 'again') => void>;
  let unwanted: Set<string>;
  let queue: PacedQueue<string>;
  beforeEach(() => {
    vi.useFakeTimers();
    started = [];
    finish = new Map();
    unwanted = new Set();
    queue = new PacedQueue(
      (key) => !unwanted.has(key),
      (key) => {
        started.push(key);
        return new Promise((resolve) => finish.set(key, resolve));
      },
    );
  });
  afterEach(() => void vi.useRealTimers());

  it('runs two at a time, 200 ms apart, and skips what is no longer wanted', async () => {
    queue.add(['a', 'b', 'c', 'd']);
    expect(started).toEqual(['a']);
    await vi.advanceTimersByTimeAsync(199);
    expect(started).toEqual(['a']);
    await vi.advanceTimersByTimeAsync(1000);
    expect(started).toEqual(['a', 'b']);
    // Two requests have run since 200 ms, so c still waits at 1199 ms. The turn at 1200 ms skips
    // it without a pause and starts d at once.
    unwanted.add('c');
    finish.get('a')!();
    await vi.advanceTimersByTimeAsync(200);
    expect(started).toEqual(['a', 'b', 'd']);
    expect([...queue.pending()]).toEqual(['b', 'd']);
  });

  it('asks again when the answer was void, and once for a key added twice', async () => {
    queue.add(['a']);
    queue.add(['a', 'b', 'b']);
    // b waits just once by now and a goes behind it: b starts at 200 ms, a again at 400 ms.
    finish.get('a')!('again');
    await vi.advanceTimersByTimeAsync(400);
    expect(started).toEqual(['a', 'b', 'a']);
  });

  it('forgets dropped requests: their places are free and their answers change nothing', async () => {
    queue.add(['a', 'b', 'c']);
    await vi.advanceTimersByTimeAsync(200);
    // Kept here because the second request for a replaces this resolver in `finish`.
    const outdated = finish.get('a')!;
    queue.clear();
    queue.add(['a', 'd']);
    await vi.advanceTimersByTimeAsync(400);
    // The second a runs under a new mark, so this answer neither frees its place nor queues it
    // again.
    outdated('again');
    await vi.advanceTimersByTimeAsync(400);
    expect(started).toEqual(['a', 'b', 'a', 'd']);
    expect([...queue.pending()]).toEqual(['a', 'd']);
  });
});
