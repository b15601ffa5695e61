import { expect, it, vi } from 'vitest';
import { createLazyService } from './lazy-service';

it('loads the service at its first call, keeps the order of calls, and tries again after a failure', async () => {
  const calls: number[] = [];
  const service = { add: async (value: number) => calls.push(value) };
  const load = vi.fn(async () => service);
  load.mockRejectedValueOnce(new Error('offline'));
  // Awaiting it must not count as a call.
  const lazy = await Promise.resolve(createLazyService(load));
  expect(load).not.toHaveBeenCalled();

  await expect(lazy.add(0)).rejects.toThrow('offline');
  // Both calls start before the load settles, so they share it; push returns the new length, hence
  // 1 and 2.
  expect(await Promise.all([lazy.add(1), lazy.add(2)])).toEqual([1, 2]);
  expect(calls).toEqual([1, 2]);
  // One failed load and one shared.
  expect(load).toHaveBeenCalledTimes(2);
});
