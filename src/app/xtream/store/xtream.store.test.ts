/*
 * Tests the store of the open Xtream source against a mocked data source, server, playlist
 * storage, position storage and parental lock. `setUp` registers the mocks in the TestBed and then
 * has it create the store; a test steers them, calls the store as the pages would, and reads the
 * outcome from its signals. Answers have to be set before the call that uses them, because
 * `openPlaylist` sends its requests at once. It does not wait for them either, so several checks
 * poll with `vi.waitFor`.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { provideTranslateService } from '@ngx-translate/core';
import type { PlaybackPosition } from '~common/players/player-records';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import type {
  XtreamCategoryRow,
  XtreamContentRow,
  XtreamPlaylistRecord,
} from '~common/portals/xtream-records';
import { DataService } from '~/core/data/data.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import type { XtreamSection } from '~/playlists/xtream/sections';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamStore } from './xtream.store';

const sourceOf = (id: string, password = 'p'): XtreamPlaylistRecord => ({
  ...{ id, name: id, type: 'xtream', serverUrl: 'http://tv', username: 'u', password },
});

/**
 * Ids 0 to 59 lie in category 1 and 60 to 119 in category 9, which `getCategories` does not name.
 * `added` rises with the id, so Film 59 is the newest one of category 1.
 */
const films = Array.from(
  { length: 120 },
  (_, at) =>
    ({
      type: 'movie',
      xtream_id: at,
      category_id: at < 60 ? 1 : 9,
      title: `Film ${at}`,
      added: at,
    }) as XtreamContentRow,
);

/**
 * What a test may change or count is a `vi.fn`; the plain functions answer the same in the whole
 * suite. Only `vod` has a category and titles, so `live` and `series` come out empty.
 */
function setUp() {
  const dataSource = {
    getCategories: async (_id: string, section: XtreamSection) =>
      (section === 'vod' ? [{ id: 1, xtream_id: 1, name: 'New' }] : []) as XtreamCategoryRow[],
    getContent: async (_id: string, section: XtreamSection) => (section === 'vod' ? films : []),
    isImported: vi.fn(async () => true),
    importSection: vi.fn(async () => undefined),
    getRecentItems: async () => [],
    placeOf: async (playlistId: string) => ({ playlistId }),
    getContentByXtreamId: async () => ({ id: 5 }),
    isFavorite: vi.fn(async () => false),
    addFavorite: vi.fn(async () => undefined),
    removeFavorite: vi.fn(async () => undefined),
  };
  const playlists = {
    updatePlaylistMetaIfCurrent: vi.fn<PlaylistsService['updatePlaylistMetaIfCurrent']>(() =>
      Promise.resolve(null),
    ),
  };
  const api = { getAccountInfo: vi.fn(async (): Promise<XtreamAccountInfo> => ({})) };
  const positions = { getAllPlaybackPositions: vi.fn(async (): Promise<PlaybackPosition[]> => []) };
  // The lock takes no part in these tests: it is not active, names no ids, and its version stays
  // at 0.
  const lock = {
    active: signal(false),
    version: signal(0),
    withholdsEverything: () => false,
    lockedXtreamIds: () => [],
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: XtreamDataSource, useValue: dataSource },
      { provide: ChosenGuideChannels, useValue: { keyOf: () => undefined } },
      provideTranslateService(),
      { provide: PlaylistsService, useValue: playlists },
      { provide: XtreamApiService, useValue: api },
      { provide: PORTAL_PLAYBACK_POSITIONS, useValue: positions },
      { provide: ParentalLockService, useValue: lock },
      { provide: DataService, useValue: {} },
      { provide: Store, useValue: {} },
    ],
  });
  // The store is injected last, since the TestBed accepts no more providers once it has created
  // something.
  return { store: TestBed.inject(XtreamStore), dataSource, playlists, api, positions };
}

describe('XtreamStore', () => {
  let parts: ReturnType<typeof setUp>;
  // A new set for each test, so that neither the selection in the store nor answers queued with
  // `mockReturnValueOnce` reach the next one.
  beforeEach(() => (parts = setUp()));

  it('shows the titles of a category, and returns to where the user was', async () => {
    const { store } = parts;
    store.openPlaylist(sourceOf('a'));
    await store.openContent('vod');
    // Without those of the hidden category.
    expect(store.selectItemsFromSelectedCategory()).toHaveLength(60);
    store.saveCatalogScrollState(700);
    // The term has a leading space and capitals and must still match. It fits Film 5 and Film 50
    // to 59, of which the three added last are expected first.
    store.setCategorySearchTerm(' FILM 5');
    expect(
      store
        .selectItemsFromSelectedCategory()
        .map(({ title }) => title)
        .slice(0, 3),
    ).toEqual(['Film 59', 'Film 58', 'Film 57']);
    store.setCategorySearchTerm('');
    // Reading the position also clears it: the first call gives 700, the second null. The search
    // in between must not have dropped it.
    expect([store.consumeCatalogScrollState(), store.consumeCatalogScrollState()]).toEqual([700, null]);
    store.setSelectedCategory('1');
    // Counts go by category id. The 60 films of category 9 get no entry, as that category is not
    // listed.
    expect([...store.getCategoryItemCounts()]).toEqual([[1, 60]]);
    expect(store.getSelectedCategory()?.name).toBe('New');
  });

  it('drops what a server says of an earlier login', async () => {
    const { store, api, playlists } = parts;
    // Held open, so that the answer for the first login can arrive after the second login has
    // begun.
    const first = Promise.withResolvers<XtreamAccountInfo>();
    api.getAccountInfo.mockReturnValueOnce(first.promise);
    store.openPlaylist(sourceOf('a'));
    api.getAccountInfo.mockResolvedValueOnce({
      user_info: { auth: 1, status: 'Active', allowed_output_formats: [' ts '] },
    });
    // The same id with another password: for the store this is a new login to the same source.
    store.openPlaylist(sourceOf('a', 'new'));
    // The late answer differs in both parts that are checked. `Expired` must not replace the
    // status of the new login, but the time zone is still handed on to be stored.
    first.resolve({ user_info: { auth: 1, status: 'Expired' }, server_info: { timezone: 'Europe/Berlin' } });
    // The format was given as ` ts ` and comes back trimmed.
    expect((await store.getStreamCredentials())?.allowedOutputFormats).toEqual(['ts']);
    expect(store.portalStatus()).toBe('active');
    await vi.waitFor(() => expect(playlists.updatePlaylistMetaIfCurrent).toHaveBeenCalled());
    // The second answer names no time zone, so this patch stems from the first. Its second
    // argument lets the storage decide whether the patch still applies: true for a record with the
    // password `p` that was asked with, false once `new` is stored.
    const [patch, isCurrent] = playlists.updatePlaylistMetaIfCurrent.mock.calls[0];
    expect(patch).toEqual({ _id: 'a', serverTimezone: 'Europe/Berlin' });
    const stored = { _id: 'a', serverUrl: 'http://tv', username: 'u' };
    expect([isCurrent({ ...stored, password: 'p' }), isCurrent({ ...stored, password: 'new' })]).toEqual([
      true,
      false,
    ]);
  });

  it('asks a server again that was not there, when the user tries again or goes on', async () => {
    const { store, api } = parts;
    // Keeps the expected failures out of the test output.
    vi.spyOn(console, 'error').mockReturnValue();
    api.getAccountInfo.mockRejectedValue(new Error('offline'));
    store.openPlaylist(sourceOf('a'));
    await vi.waitFor(() => expect(store.portalStatus()).toBe('unavailable'));
    // Opening the source made the first request, and trying again makes the second, which fails
    // too.
    await store.retryContentInitialization();
    await vi.waitFor(() => expect(api.getAccountInfo).toHaveBeenCalledTimes(2));
    api.getAccountInfo.mockResolvedValue({ user_info: { auth: 1, status: 'Active' } });
    // Going on to a section asks a third time, as the status is still `unavailable`.
    await store.openContent('vod');
    await vi.waitFor(() => expect(store.portalStatus()).toBe('active'));
    // With the status `active`, the next section must cause no request, so the count stays at 3.
    await store.openContent('series');
    expect(api.getAccountInfo).toHaveBeenCalledTimes(3);
  });

  it('fetches what a server could not give when it is back and the user goes on', async () => {
    const { store, api, dataSource } = parts;
    vi.spyOn(console, 'error').mockReturnValue();
    api.getAccountInfo.mockRejectedValue(new Error('offline'));
    // Nothing is imported yet, so opening a section has to import it, and that fails as well.
    dataSource.isImported.mockResolvedValue(false);
    dataSource.importSection.mockRejectedValue({ status: 502 });
    store.openPlaylist(sourceOf('a'));
    await store.openContent('live');
    await vi.waitFor(() => expect(store.contentInitBlockReason()).toBe('unavailable'));
    // The first attempt has to be over before the mocks change, or it could pick up the new
    // answers and succeed by itself.
    await vi.waitFor(() => expect(store.isImporting()).toBe(false));

    api.getAccountInfo.mockResolvedValue({ user_info: { auth: 1, status: 'Active' } });
    // The import makes `isImported` true only when it runs, so `ready` cannot be reached without a
    // second import.
    dataSource.importSection.mockImplementation(async () => {
      dataSource.isImported.mockResolvedValue(true);
    });
    await store.openContent('live');
    await vi.waitFor(() => expect(store.contentLoadStateByType().live).toBe('ready'));
  });

  it('turns the star of the title that is asked for, whatever another one had', async () => {
    const { store, dataSource } = parts;
    const title = { playlistId: 'a', type: 'movie', xtreamId: 4 } as const;
    // Holds for one question only: title 4 is a favourite, and any title asked for later is not.
    dataSource.isFavorite.mockResolvedValueOnce(true);
    await store.checkFavoriteStatus(title);
    expect(store.isFavorite()).toBe(true);
    // The store still shows the star of title 4. Toggling title 5 has to go by its own state, so
    // it is added and the answer is true; going by the star shown would have removed it.
    expect(await store.toggleFavorite({ ...title, xtreamId: 5 })).toBe(true);
    expect(dataSource.removeFavorite).not.toHaveBeenCalled();
  });

  it('shows the positions of the open source only', async () => {
    const { store, positions } = parts;
    const at = (playlistId: string, contentXtreamId: number, positionSeconds: number): PlaybackPosition => ({
      ...{
        playlistId,
        contentXtreamId,
        contentType: 'episode',
        seriesXtreamId: 8,
        positionSeconds,
        durationSeconds: 100,
      },
    });
    const late = Promise.withResolvers<PlaybackPosition[]>();
    // Source `a` gets the promise that is held open; the request for `b` falls back to the empty
    // list.
    positions.getAllPlaybackPositions.mockReturnValueOnce(late.promise);
    store.openPlaylist(sourceOf('a'));
    store.openPlaylist(sourceOf('b'));
    late.resolve([at('a', 1, 50)]);
    // Both positions of `a`, the one from the late list and the one shown directly, belong to
    // series 8. Either would give that series progress if it were let in while `b` is open.
    store.showPosition(at('a', 2, 50));
    await vi.waitFor(() => expect(positions.getAllPlaybackPositions).toHaveBeenCalledTimes(2));
    expect(store.hasSeriesProgress(8)).toBe(false);
    store.showPosition(at('b', 2, 50));
    // 50 of 100 seconds make 50 percent.
    expect([store.hasSeriesProgress(8), store.getProgressPercent(2, 'episode')]).toEqual([true, 50]);
  });
});
