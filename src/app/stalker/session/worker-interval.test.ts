import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startWorkerInterval } from './worker-interval';

const workers: FakeWorker[] = [];

class FakeWorker {
  onmessage: (() => void) | null = null;
  onerror: (() => void) | null = null;
  readonly postMessage = vi.fn();
  readonly terminate = vi.fn();

  constructor() {
    workers.push(this);
  }
}

const revokeObjectURL = vi.fn();
beforeEach(() => {
  vi.useFakeTimers();
  workers.length = 0;
  revokeObjectURL.mockReset();
  vi.stubGlobal('Worker', FakeWorker);
  vi.stubGlobal('URL', Object.assign(URL, { createObjectURL: () => 'blob:timer', revokeObjectURL }));
});
afterEach(() => {
  expect(vi.getTimerCount()).toBe(0);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('takes its ticks from a worker, and ends it', () => {
  const tick = vi.fn();
  const stop = startWorkerInterval(tick, 1000);
  expect(workers[0].postMessage).toHaveBeenCalledWith(1000);
  workers[0].onmessage?.();
  expect(tick).toHaveBeenCalledOnce();
  stop();
  expect(workers[0].terminate).toHaveBeenCalledOnce();
  expect(revokeObjectURL).toHaveBeenCalledWith('blob:timer');
  expect(workers[0].onerror).toBeNull();
});

it.each([
  ['has none', () => vi.stubGlobal('Worker', undefined)],
  ['refuses one', () => vi.stubGlobal('Worker', vi.fn().mockThrow(new Error('policy')))],
  ['loses it', () => queueMicrotask(() => workers[0].onerror?.())],
])('ticks in the page where the browser %s', async (_, spoil) => {
  const tick = vi.fn();
  spoil();
  const stop = startWorkerInterval(tick, 1000);
  await vi.advanceTimersByTimeAsync(2000);
  expect(tick).toHaveBeenCalledTimes(2);
  stop();
});
