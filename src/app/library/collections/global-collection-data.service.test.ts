/*
 * Checks how the collection service keeps its shown list right when loads, writes and lock changes
 * overlap or fail. The favourites, the history and the parental lock are replaced by mocks, so
 * each test decides when an answer arrives and what it holds. Most of the cases turn on order:
 * which load is the latest, and whether something changed while it ran.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import type { UnifiedCollectionItem } from './collection-item';
import { FavoritesDataService } from './favorites-data.service';
import { GlobalCollectionDataService } from './global-collection-data.service';
import { RecentDataService } from './recent-data.service';

/**
 * The uid holds the id but not the content type, so `item(2)` and `item(2, 'movie')` share one
 * uid.
 */
const item = (
  id: number,
  contentType: UnifiedCollectionItem['contentType'] = 'live',
  viewedAt = '',
): UnifiedCollectionItem => ({
  ...{ uid: `xtream::x::${id}`, sourceType: 'xtream', contentType, viewedAt },
  ...{ playlistId: 'x', playlistName: 'X', name: `${contentType} ${id}` },
});
const all = { scope: 'all' } as const;

describe('GlobalCollectionDataService', () => {
  const version = signal(0);
  const favorites = {
    getFavorites: vi.fn(),
    addFavorite: vi.fn(),
    removeFavorite: vi.fn(),
    reorder: vi.fn(),
  };
  const recent = { getRecentItems: vi.fn(), removeRecentItem: vi.fn() };
  let data: GlobalCollectionDataService;

  beforeEach(() => {
    // The reset also removes implementations and one-time answers left by the test before.
    for (const method of [...Object.values(favorites), ...Object.values(recent)]) {
      method.mockReset().mockResolvedValue(undefined);
    }
    favorites.getFavorites.mockResolvedValue([item(1), item(2, 'movie')]);
    TestBed.configureTestingModule({
      providers: [
        GlobalCollectionDataService,
        { provide: FavoritesDataService, useValue: favorites },
        { provide: RecentDataService, useValue: recent },
        { provide: ParentalLockService, useValue: { version } },
      ],
    });
    data = TestBed.inject(GlobalCollectionDataService);
  });

  it('drops the answer to an earlier request', async () => {
    // The placeholder is replaced at once, since a promise runs its executor while it is being
    // created.
    let answerFirst: (items: UnifiedCollectionItem[]) => void = () => undefined;
    favorites.getFavorites.mockReturnValueOnce(new Promise((resolve) => (answerFirst = resolve)));
    const first = data.load({ mode: 'favorites', scope: 'playlist', playlistId: 'x' });
    const second = data.load({ mode: 'favorites', ...all });
    expect(await second).toHaveLength(2);
    // The older load is answered last. Its ticket is no longer the latest, so it answers nothing
    // and the two items stay.
    answerFirst([]);
    expect(await first).toBeUndefined();
    expect(data.allItems()).toHaveLength(2);
    expect(data.loadedRequest()).toMatchObject(all);
    expect(data.isLoading()).toBe(false);
  });

  it('keeps the list after a failure, and says so', async () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
    await data.load({ mode: 'favorites', ...all });
    favorites.getFavorites.mockRejectedValueOnce(new Error('offline'));
    const reload = data.load({ mode: 'favorites', ...all });
    // Checked before the load is awaited: with items on show it counts as a reload, not as a first
    // load.
    expect([data.isLoading(), data.isReloading()]).toEqual([false, true]);
    expect(await reload).toBeUndefined();
    expect([data.loadFailed(), data.isReloading(), data.allItems().length]).toEqual([true, false, 2]);
  });

  it('reads the list again when the parental lock changes', async () => {
    await data.load({ mode: 'favorites', ...all });
    // The effect must have run once and read the version before a change of the version can
    // trigger it.
    TestBed.tick();
    favorites.getFavorites.mockClear().mockResolvedValueOnce([item(1)]);
    version.set(1);
    TestBed.tick();
    await vi.waitFor(() => expect(data.allItems()).toHaveLength(1));

    // During a load it is the same load that answers.
    favorites.getFavorites.mockImplementationOnce(async () => {
      // The version moves while the list is being read, so that answer of one item is thrown away.
      // The same load reads again and gets the two default items.
      version.set(2);
      return [item(1)];
    });
    expect(await data.load({ mode: 'favorites', ...all })).toHaveLength(2);

    vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
    favorites.getFavorites.mockRejectedValueOnce(new Error('offline'));
    version.set(3);
    TestBed.tick();
    // After a failed load the list normally stays. Here the version has changed since it was
    // shown, so it may hold locked items and is emptied.
    await vi.waitFor(() => expect(data.allItems()).toEqual([]));
  });

  it('keeps the order that the user gives while an older one is read', async () => {
    let stored = [item(1), item(2), item(3)];
    favorites.getFavorites.mockImplementation(async () => stored);
    favorites.reorder.mockImplementation(async (items: UnifiedCollectionItem[]) => {
      // The delay lets the running read answer with the old order before the new one is stored.
      await new Promise((resolve) => setTimeout(resolve));
      stored = items;
    });
    const reload = (): Promise<unknown> => data.load({ mode: 'favorites', ...all });
    await reload();
    const [first, second] = [
      [item(2), item(1), item(3)],
      [item(2), item(3), item(1)],
    ];
    // This load reads 1, 2, 3 before either reorder begins. It must notice the pending writes,
    // wait for them and read again.
    const running = reload();
    const writes = [data.reorder(first, all), data.reorder(second, all)];
    // Whichever finishes first, the list has to show the second order already.
    await Promise.race([running, writes[1]]);
    expect(data.allItems()).toEqual(second);
    await Promise.all([running, ...writes]);
    expect(data.allItems()).toEqual(second);
  });

  it('tells apart titles of different types with the same id', async () => {
    recent.getRecentItems.mockResolvedValue([item(1), item(2), item(2, 'movie')]);
    await data.load({ mode: 'recent', ...all });
    // Uid 2 is a favourite as a film, but the list also has a channel 2 that is not one, so the
    // uid gets no mark.
    expect([...data.favoriteUidSet()]).toEqual([item(1).uid]);
    await data.toggleFavorite(item(2));
    expect(favorites.addFavorite).toHaveBeenCalledWith(item(2));
    await data.removeItem('recent', item(2, 'movie'));
    expect(data.allItems()).toEqual([item(1), item(2)]);
  });

  it('changes nothing that could not be stored', async () => {
    await data.load({ mode: 'favorites', ...all });
    favorites.removeFavorite.mockRejectedValue(new Error('full'));
    // The service waits for the store before it touches the list or the marks, so a rejection
    // leaves both as they were.
    await expect(data.removeItem('favorites', item(1))).rejects.toThrow('full');
    await expect(data.toggleFavorite(item(1))).rejects.toThrow('full');
    expect(data.allItems()).toHaveLength(2);
    expect(data.favoriteUidSet().has(item(1).uid)).toBe(true);
  });

  it('puts a played channel in its place', async () => {
    recent.getRecentItems.mockResolvedValue([
      item(1, 'live', '1993'),
      item(2, 'live', '1992'),
      // The clock was ahead.
      item(2, 'movie', '9999'),
    ]);
    await data.load({ mode: 'recent', ...all });
    // The new record replaces the one from 1992 and sorts before 1993. The time 9999 lies ahead of
    // the clock, counts as unknown and goes last.
    data.promoteRecentItem(item(2, 'live', '1994'));
    expect(data.allItems().map(({ name }) => name)).toEqual(['live 2', 'live 1', 'movie 2']);
  });
});
