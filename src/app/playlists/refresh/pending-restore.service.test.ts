/*
 * Takes data from park through a snapshot to applyAndConsume, on a localStorage that is emptied
 * before each case. The service compares the stored text with the revision of the snapshot, so an
 * outcome depends on what is parked when the call gets its turn. joinRestoreStates keeps no state
 * and is checked apart from the service.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { XtreamRestoreState } from '../xtream/xtream-data-source';
import { joinRestoreStates, PendingRestoreService } from './pending-restore.service';

/**
 * Needs at least one id where something is to be parked, since park ignores a state whose lists
 * are all empty.
 */
const stateOf = (...favorites: number[]): XtreamRestoreState => ({
  hiddenCategories: [],
  favorites: favorites.map((xtreamId) => ({ contentType: 'movie', xtreamId })),
  recentlyViewed: [],
  playbackPositions: [],
});

describe('PendingRestoreService', () => {
  let service: PendingRestoreService;
  beforeEach(() => {
    localStorage.clear();
    service = new PendingRestoreService();
  });
  // The spies on Storage.prototype would otherwise last into the next cases.
  afterEach(() => vi.restoreAllMocks());

  const snapshotOf = (id: string) => service.getSnapshotOrThrow(id)!;

  it('keeps the data over the end of the page, until they are put back', async () => {
    service.park('a', stateOf(1));
    // A new instance has empty maps, as after a reload, so the data can come from localStorage
    // only.
    service = new PendingRestoreService();
    const snapshot = snapshotOf('a');
    const failing = service.applyAndConsume('a', snapshot, () => Promise.reject(new Error('offline')));
    await expect(failing).rejects.toThrow('offline');
    expect(service.get('a')).toEqual(stateOf(1));

    const action = vi.fn().mockResolvedValue(undefined);
    // The second call waits for the first, finds nothing parked and its revision noted as
    // consumed, and so succeeds without the action.
    const both = [1, 2].map(() => service.applyAndConsume('a', snapshot, action));
    expect(await Promise.all(both)).toEqual(['consumed', 'consumed']);
    expect(action).toHaveBeenCalledExactlyOnceWith(stateOf(1));
    expect(service.get('a')).toBeNull();
  });

  it('does not forget data that are parked while older ones are put back', async () => {
    service.park('a', stateOf(1));
    const snapshot = snapshotOf('a');
    // The action itself parks other data. The text then differs from the revision, and discard is
    // not reached.
    const outcome = service.applyAndConsume('a', snapshot, async () => service.park('a', stateOf(1, 2)));
    expect(await outcome).toBe('superseded');
    expect(service.get('a')).toEqual(stateOf(1, 2));

    service.discard('a');
    const action = vi.fn();
    // Nothing is parked now, and this revision was never noted as consumed.
    expect(await service.applyAndConsume('a', snapshot, action)).toBe('superseded');
    // A snapshot of another source is turned down before it gets into a queue.
    expect(await service.applyAndConsume('b', snapshot, action)).toBe('consume-failed');
    expect(action).not.toHaveBeenCalled();
  });

  it('keeps what the browser refuses to store while the page lives', async () => {
    vi.spyOn(console, 'error').mockReturnValue();
    // park falls back to the map in memory, which is read before localStorage, so the data can
    // still be put back and forgotten.
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('', 'QuotaExceededError');
    });
    service.park('a', stateOf(1));
    expect(await service.applyAndConsume('a', snapshotOf('a'), () => Promise.resolve())).toBe('consumed');
    expect(service.get('a')).toBeNull();
  });

  // Broken text counts as nothing parked, while missing lists are filled in as empty ones.
  it.each([
    ['{broken', null],
    ['{"favorites":[]}', stateOf()],
  ])('reads %s', (text, expected) => {
    localStorage.setItem('xtream-restore-a', text);
    expect(service.getOrThrow('a')).toEqual(expected);
  });

  it('tells refused access from absent data', () => {
    vi.spyOn(Storage.prototype, 'getItem').mockImplementation(() => {
      throw new DOMException('', 'SecurityError');
    });
    expect(() => service.getOrThrow('a')).toThrow();
    expect(service.get('a')).toBeNull();
  });
});

describe('joinRestoreStates', () => {
  it('keeps what waits already and takes the newer of two positions', () => {
    const at = (contentXtreamId: number, positionSeconds: number, updatedAt?: string) =>
      ({ contentXtreamId, contentType: 'vod', positionSeconds, updatedAt }) as const;
    const parked = {
      ...stateOf(1, 2),
      playbackPositions: [at(1, 10, '2026-01-02'), at(2, 10, '2026-01-02')],
    };
    // For item 1 the parked position is newer (01-02 against 01-01), so 10 stays; for item 2 the
    // new one is, so 20 wins. The dates are compared as text.
    const next = { ...stateOf(3, 2), playbackPositions: [at(2, 20, '2026-01-03'), at(1, 20, '2026-01-01')] };
    const joined = joinRestoreStates(parked, next);
    // The order is that of next, 3 and 2, followed by what only parked has, 1.
    expect(joined.favorites.map(({ xtreamId }) => xtreamId)).toEqual([3, 2, 1]);
    expect(joined.playbackPositions.map(({ positionSeconds }) => positionSeconds)).toEqual([20, 10]);
  });
});
