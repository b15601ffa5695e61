import { TestBed } from '@angular/core/testing';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { TmdbCacheService } from './tmdb-cache.service';
import { standInHost } from '../../../testing/desktop-host';

describe('TmdbCacheService', () => {
  afterEach(() => {
    vi.useRealTimers();
  });

  it('asks once for everybody, and again when the answer is too old', async () => {
    vi.useFakeTimers();
    const cache = TestBed.inject(TmdbCacheService);
    const ask = vi.fn(() => Promise.resolve({ id: 7 }));
    const both = [cache.remember('movie:7', 1000, ask), cache.remember('movie:7', 1000, ask)];
    expect(await Promise.all(both)).toEqual([{ id: 7 }, { id: 7 }]);
    await cache.remember('movie:7', 1000, ask);
    expect(ask).toHaveBeenCalledOnce();
    // An answer of exactly the greatest age still counts, so 1001 ms is the first age that is too
    // old for 1000.
    vi.advanceTimersByTime(1001);
    await cache.remember('movie:7', 1000, ask);
    expect(ask).toHaveBeenCalledTimes(2);
  });

  it('keeps neither failures nor null, and only the newest answers', async () => {
    const cache = TestBed.inject(TmdbCacheService);
    await expect(cache.remember('a', 1000, () => Promise.reject(new Error('offline')))).rejects.toThrow();
    expect(await cache.remember('a', 1000, () => Promise.resolve(null))).toBeNull();
    for (let id = 0; id < 201; id++) await cache.remember(`movie:${id}`, 1000, () => Promise.resolve('é'));
    // The 201st answer pushes out `movie:0`. Each payload is "é" in its JSON quotes, which makes 2
    // + 2 bytes, and 200 * 4 is 800.
    expect(await cache.getStats()).toEqual({ entries: 200, bytes: 800 });
    const first = vi.fn(() => Promise.resolve('new'));
    expect(await cache.remember('movie:0', 1000, first)).toBe('new');
    expect(await cache.clear()).toBe(200);
  });

  it('clears the database between the writes before and after', async () => {
    const log: string[] = [];
    let finishWrite: (() => void) | undefined;
    // Every read fails, which counts as nothing kept, so `ask` still runs. A write hangs until
    // `finishWrite` is called, which gives the clearing something to wait for.
    standInHost({
      dbGetTmdbMetadata: () => Promise.reject(new Error('locked')),
      dbSetTmdbMetadata: async (key: string) => {
        await new Promise<void>((resolve) => (finishWrite = resolve));
        log.push(key);
      },
      dbClearTmdbMetadata: () => {
        log.push('clear');
        return Promise.resolve({ deleted: 3 });
      },
    });
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    const cache = TestBed.inject(TmdbCacheService);
    await cache.remember('before', 1000, () => Promise.resolve(1));
    const cleared = cache.clear();
    await cache.remember('after', 1000, () => Promise.resolve(2));
    await vi.waitFor(() => finishWrite?.());
    expect(await cleared).toBe(3);
    // The second write sets a new `finishWrite` once its turn comes, so each attempt calls it
    // again until the log is complete.
    await vi.waitFor(() => {
      finishWrite?.();
      expect(log).toEqual(['before', 'clear', 'after']);
    });
    expect(await cache.getStats()).toBeNull();
  });
});
