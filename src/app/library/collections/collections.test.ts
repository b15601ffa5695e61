/*
 * Runs the real favourites and history services against sources held in memory: an M3U list `m`, a
 * Stalker portal `s` and an Xtream account `x`. Playlist records live in a map that the fake
 * storage reads and changes, while Xtream answers come from mocks. The cases mostly change
 * something through a service and read the lists again, so they cover storing, sorting, locking
 * and mapping together. The fixtures are rebuilt before each case.
 */
import { TestBed } from '@angular/core/testing';
import { Store } from '@ngrx/store';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamCollectionRow } from '~common/portals/xtream-records';
import { PlaylistStorage } from '~/playlists/storage/playlist-storage';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import type { UnifiedCollectionItem } from './collection-item';
import { FavoritesDataService } from './favorites-data.service';
import { sourcesOfNamesakes } from './namesakes';
import { RecentDataService } from './recent-data.service';
import { standInHost } from '../../../testing/desktop-host';

/**
 * The name is the id in capitals, so channel `a` appears as 'A' in the expected lists.
 */
const channel = (id: string, group = 'News'): M3uChannel =>
  ({
    id,
    url: `http://tv/${id}`,
    name: id.toUpperCase(),
    group: { title: group },
    tvg: {},
    radio: '',
  }) as M3uChannel;
/**
 * The database id is the provider's id plus 1000, so a mix-up of the two shows at once. All rows
 * share category 7 unless told otherwise.
 */
const row = (xtream_id: number, more: Partial<XtreamCollectionRow> = {}): XtreamCollectionRow => ({
  ...{ id: xtream_id + 1000, xtream_id, playlist_id: 'x', type: 'movie', category_id: 7 },
  ...{ title: `Film ${xtream_id}`, poster_url: '' },
  ...more,
});
/**
 * Takes one digit only: 10 would give '2026-01-010', which is no date.
 */
const day = (number: number): string => `2026-01-0${number}T00:00:00.000Z`;

describe('favourites and history', () => {
  let records: Map<string, PlaylistMeta>;
  // The fake lock reads this variable at each call, so a case can lock and unlock in its middle by
  // assigning a new list.
  let locked: string[];
  const dispatch = vi.fn();
  const xtream = {
    getFavorites: vi.fn(),
    getRecentItems: vi.fn(),
    addFavorite: vi.fn(),
    addRecentItem: vi.fn(),
    removeRecentItem: vi.fn(),
  };
  const favorites = () => TestBed.inject(FavoritesDataService);
  const recent = () => TestBed.inject(RecentDataService);
  const everything = { scope: 'all' } as const;
  const one = (playlistId: string) => ({ scope: 'playlist', playlistId }) as const;
  const namesOf = (items: UnifiedCollectionItem[]) => items.map(({ name }) => name);
  const channelsInOrder = async () =>
    namesOf((await favorites().getFavorites(everything)).filter(({ contentType }) => contentType === 'live'));
  // The exclamation mark only quiets the compiler; a misspelt name gives undefined and fails
  // later, inside the service.
  const find = (items: UnifiedCollectionItem[], name: string) => items.find((item) => item.name === name)!;

  beforeEach(() => {
    // The favourites of `m` are named by address or by id, as both forms occur in a record. In `s`
    // a channel and a film share the id 12, and only their categories tell them apart.
    records = new Map(
      [
        {
          _id: 'm',
          title: 'List',
          updateDate: Date.parse(day(5)),
          favorites: ['http://tv/b', 'a', 'http://tv/adult'],
        },
        {
          _id: 's',
          macAddress: '00:1A:79:00:00:00',
          favorites: [
            { id: 12, category_id: 'itv', tv_genre_id: '3', name: 'Channel 12', added_at: day(1) },
            { id: 12, category_id: 'vod', name: 'Movie 12', added_at: day(2) },
          ],
          recentlyViewed: [
            { id: '7:1', category_id: 'vod', is_series: 1, name: 'Series&nbsp;7', added_at: day(4) },
          ],
        },
        { _id: 'x', title: 'Account', serverUrl: 'http://x' },
      ].map((record) => [record._id, record as PlaylistMeta]),
    );
    const storage: Partial<PlaylistStorage> = {
      list: async () => [...records.values()],
      read: async (id) => records.get(id),
      // In the order of the list, as favourites are looked up in it.
      favoriteChannels: async () => [
        { favoriteId: 'a', channel: channel('a') },
        { favoriteId: 'http://tv/adult', channel: channel('adult', 'XXX') },
        { favoriteId: 'http://tv/b', channel: channel('b') },
      ],
      // A transform that returns nothing leaves the record as it was, and the caller receives that
      // empty result.
      change: async (id, transform) => {
        const changed = transform(records.get(id)!);
        if (changed) records.set(id, changed);
        return changed;
      },
    };
    locked = [];
    // Group titles, genres and categories all come last among the arguments, so one comparison as
    // text serves the three kinds of source.
    const isLocked = (_id: string, ...place: unknown[]) => locked.includes(String(place.at(-1)));
    const lock = {
      active: () => locked.length > 0,
      withholdsEverything: () => false,
      initialize: () => Promise.resolve(),
      isM3uGroupLocked: isLocked,
      isStalkerCategoryLocked: isLocked,
      isXtreamCategoryLocked: isLocked,
      lockedGroupTitles: () => locked,
      lockedStalkerIds: () => locked,
    };
    dispatch.mockReset();
    // Resetting first drops what an earlier case set, such as the rejection with 'offline'.
    xtream.getFavorites
      .mockReset()
      .mockResolvedValue([row(1, { added_at: day(3) }), row(2, { added_at: day(6) })]);
    xtream.getRecentItems.mockReset().mockResolvedValue([row(3, { type: 'live', viewed_at: day(2) })]);
    xtream.addRecentItem.mockReset().mockResolvedValue(undefined);
    TestBed.configureTestingModule({
      providers: [
        { provide: PlaylistStorage, useValue: storage },
        { provide: XtreamDataSource, useValue: xtream },
        { provide: ParentalLockService, useValue: lock },
        { provide: Store, useValue: { dispatch } },
      ],
    });
  });

  it('come from all sources, newest first', async () => {
    // The three channels share day 5, the update of their list, and so stand between Film 2 of day
    // 6 and Film 1 of day 3. Among themselves they follow the record, not the order in which the
    // storage returns them.
    expect(namesOf(await favorites().getFavorites(everything))).toEqual([
      ...['Film 2', 'B', 'A', 'ADULT', 'Film 1', 'Movie 12', 'Channel 12'],
    ]);
    const items = await recent().getRecentItems(everything);
    expect(items).toMatchObject([
      { name: 'Series 7', contentType: 'series', uid: 'stalker::s::7:1' },
      { name: 'Film 3', contentType: 'live', contentId: 1003, playlistName: 'Account' },
    ]);
  });

  it('leave out one source of many that fails, but pass on the failure of a single one', async () => {
    vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
    // Rejects on every call, as both reads below must meet the failure. Of seven favourites the
    // two films drop out, which leaves five.
    xtream.getFavorites.mockRejectedValue(new Error('offline'));
    expect(await favorites().getFavorites(everything)).toHaveLength(5);
    await expect(favorites().getFavorites(one('x'))).rejects.toThrow('offline');
  });

  it('leave out what the parental lock withholds, in the web version also films', async () => {
    // 'XXX' is the group of ADULT, '3' the genre of Channel 12 and '7' the category of both Xtream
    // films. Movie 12 is withheld too, though none of the three is its category.
    locked = ['XXX', '3', '7'];
    expect(namesOf(await favorites().getFavorites(everything))).toEqual(['B', 'A']);
  });

  it.each([one('m'), everything])('keep the order that the user gave them, %o', async (scope) => {
    records.get('m')!.favorites = ['http://tv/b', 'http://tv/adult', 'a'];
    const channels = async () =>
      (await favorites().getFavorites(scope)).filter(({ sourceType }) => sourceType === 'm3u');
    const before = namesOf(await channels());
    expect(before).toEqual(['B', 'ADULT', 'A']);
    locked = ['XXX'];
    // Only B and A are visible here, so the service is handed A and B without the locked channel.
    // ADULT must keep its middle place, as the list shows once the lock is lifted.
    await favorites().reorder((await channels()).reverse(), scope);
    expect(namesOf(await channels())).toEqual(['A', 'B']);
    locked = [];
    expect(namesOf(await channels())).toEqual(['A', 'ADULT', 'B']);
  });

  it('tell the rest of the program of the new order', async () => {
    const [b, a] = await favorites().getFavorites(one('m'));
    // ADULT is not passed and stays third. Each favourite also keeps the form in which it was
    // stored.
    await favorites().reorder([a, b], one('m'));
    // One is stored by its id.
    const playlist = { _id: 'm', favorites: ['a', 'http://tv/b', 'http://tv/adult'] };
    expect(dispatch.mock.lastCall?.[0]).toMatchObject({ playlist, persist: false });
  });

  it('keep the order of all sources on the desktop', async () => {
    const state = new Map<string, string>();
    const dbReorderGlobalFavorites = vi.fn().mockResolvedValue({ success: true });
    standInHost({
      dbReorderGlobalFavorites,
      dbGetAppState: async (key: string) => state.get(key) ?? null,
      dbSetAppState: async (key: string, value: string) => {
        state.set(key, value);
        return { success: true };
      },
    });
    xtream.getFavorites.mockResolvedValue([row(1, { type: 'live' })]);
    const items = await favorites().getFavorites(everything);
    const chosen = ['Channel 12', 'A', 'Film 1', 'ADULT', 'B'];
    await favorites().reorder(
      chosen.map((name) => find(items, name)),
      everything,
    );
    expect(await channelsInOrder()).toEqual(chosen);
    // Of the five channels only the Xtream one has a row in the database, so it alone is sent
    // there, by its content id.
    expect(dbReorderGlobalFavorites).toHaveBeenCalledWith([{ contentId: 1001, playlistId: 'x' }]);
    dbReorderGlobalFavorites.mockResolvedValue({ success: false });
    await expect(favorites().reorder(items, everything)).rejects.toThrow('refused');
  });

  it('keep the order of all sources in the web version, and within it that of one account', async () => {
    xtream.getFavorites.mockResolvedValue([row(1, { type: 'live' }), row(2, { type: 'live' })]);
    const items = await favorites().getFavorites(everything);
    const chosen = ['Film 2', 'A', 'Film 1', 'B', 'ADULT', 'Channel 12'];
    await favorites().reorder(
      chosen.map((name) => find(items, name)),
      everything,
    );
    expect(await channelsInOrder()).toEqual(chosen);
    // The account's channels hold places one and three of the common order. They swap these two
    // places, while A and B stay where they are.
    await favorites().reorder([find(items, 'Film 1'), find(items, 'Film 2')], one('x'));
    expect(namesOf(await favorites().getFavorites(one('x')))).toEqual(['Film 1', 'Film 2']);
    expect((await channelsInOrder()).slice(0, 4)).toEqual(['Film 1', 'A', 'Film 2', 'B']);
  });

  it('lose a film, and not the channel with the same id', async () => {
    const items = await favorites().getFavorites(one('s'));
    // Both items have the uid `stalker::s::12`, so removal has to look at the type or section too.
    await favorites().removeFavorite(find(items, 'Movie 12'));
    expect(namesOf(await favorites().getFavorites(one('s')))).toEqual(['Channel 12']);
    // Channel 12 is still a favourite at this point; adding it again must not list it twice.
    await favorites().addFavorite(find(items, 'Channel 12'));
    await favorites().addFavorite(find(items, 'Movie 12'));
    expect(namesOf(await favorites().getFavorites(one('s')))).toEqual(['Channel 12', 'Movie 12']);
  });

  it('take up a played station, which stays a station of its genre', async () => {
    // The genre stands only on the item and not in `stalkerItem`. It is read back from the stored
    // entry, so recording has to write it there.
    const station: UnifiedCollectionItem = {
      ...{
        uid: 'stalker::s::5',
        sourceType: 'stalker',
        contentType: 'live',
        playlistId: 's',
        playlistName: '',
      },
      ...{ name: 'Jazz', radio: 'true', stalkerId: '5', stalkerGenreId: '9' },
      stalkerItem: { id: 5, name: 'Jazz', category_id: 'radio' },
    };
    const { viewedAt } = await recent().recordLivePlayback(station);
    expect(Date.parse(viewedAt!)).toBeGreaterThan(Date.now() - 10_000);
    const [item] = await recent().getRecentItems(one('s'));
    expect(item).toMatchObject({ name: 'Jazz', radio: 'true', contentType: 'live', stalkerGenreId: '9' });
    // Uses the item as read back, whose uid has the `radio::` part that the played one lacks.
    await recent().removeRecentItem(item);
    expect(namesOf(await recent().getRecentItems(one('s')))).toEqual(['Series 7']);
  });

  it('take up a played channel of a list once', async () => {
    const [b, a] = await favorites().getFavorites(one('m'));
    // A is played first and last: it must appear once, and ahead of B.
    for (const item of [a, b, a]) await recent().recordLivePlayback(item);
    const items = await recent().getRecentItems(one('m'));
    expect(items).toMatchObject([
      { name: 'A', streamUrl: 'http://tv/a', channelId: 'a', groupTitle: 'News' },
      { name: 'B' },
    ]);
    await recent().removeRecentItemsBatch(items);
    expect(records.get('m')?.recentlyViewed).toEqual([]);
  });

  it('keep Xtream channels by their content id, with their names', async () => {
    // Without a content id the service has to work one out, instead of passing on the 1003 of the
    // row.
    const item = { ...(await recent().getRecentItems(one('x')))[0], contentId: undefined };
    // In the web version made of type and id: film 3 is another title.
    expect((await recent().recordLivePlayback(item)).contentId).toBe(9);
    expect(xtream.addRecentItem).toHaveBeenCalledWith(9, 'x', expect.objectContaining({ title: 'Film 3' }));
  });
});

it('tells items apart by their sources where their names are the same', () => {
  const item = (uid: string, name: string, playlistId: string) =>
    ({ uid, name, playlistId, playlistName: `List ${playlistId}` }) as UnifiedCollectionItem;
  const items = [
    item('1', 'News', 'a'),
    item('2', 'News', 'b'),
    item('3', 'Jazz', 'a'),
    item('4', 'Jazz', 'a'),
  ];
  // Both Jazz items come from list a, so its name would not tell them apart and they are left out.
  expect([...sourcesOfNamesakes(items)]).toEqual([
    ['1', 'List a'],
    ['2', 'List b'],
  ]);
});
