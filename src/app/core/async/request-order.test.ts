/*
 * Exercises the two helpers for overlapping work: tickets that go out of date, and a queue that
 * outlives a failing task.
 */
import { expect, it } from 'vitest';
import { createLatestRequestTracker, createSerialQueue } from './request-order';

it('accepts only the answer to the latest request', () => {
  const requests = createLatestRequestTracker();
  const first = requests.start();
  const second = requests.start();
  expect([first, second].map((ticket) => requests.isLatest(ticket))).toEqual([false, true]);
});

it('runs tasks one after another, also behind a failed one', async () => {
  const enqueue = createSerialQueue();
  const log: string[] = [];
  const slow = enqueue(async () => {
    log.push('slow begins');
    await new Promise((resolve) => setTimeout(resolve, 5));
    log.push('slow fails');
    throw new Error('full');
  });
  // Handed over while the slow task has yet to finish, so the log would show it earlier if the
  // queue did not wait. It returns a plain value, not a promise.
  const quick = enqueue(() => {
    log.push('quick');
    return 7;
  });
  await expect(slow).rejects.toThrow('full');
  expect(await quick).toBe(7);
  expect(log).toEqual(['slow begins', 'slow fails', 'quick']);
});
