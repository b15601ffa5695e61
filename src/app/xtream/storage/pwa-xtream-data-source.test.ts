import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { ContentType, XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { CompletedTitles } from '~/playlists/xtream/completed-titles';
import { webContentId } from '~/playlists/xtream/content-id';
import { sectionOf, type XtreamSection } from '~/playlists/xtream/sections';
import { type KeptSection, MemoryCatalogue } from './memory-catalogue';
import { PwaXtreamDataSource } from './pwa-xtream-data-source';

const title = (type: ContentType, xtream_id: number, category_id = 1): XtreamContentRow =>
  ({
    id: webContentId(type, xtream_id),
    type,
    xtream_id,
    category_id,
    title: `${type} ${xtream_id}`,
  }) as XtreamContentRow;
const category = (id: number) => ({ id, xtream_id: id, name: `Category ${id}` }) as XtreamCategoryRow;

/**
 * The playlist stub hands out this very object, so a test moves the source to another server by
 * changing its serverUrl.
 */
const account = { _id: 'a', title: 'TV', serverUrl: 'http://tv', username: 'u', password: 'p' };
const kept = new Map<XtreamSection, KeptSection>();
const load = vi.fn(async (_id: string, section: XtreamSection) => void kept.set(section, onServer[section]));
const locked = signal<number[]>([]);
/**
 * Number 12 is there in all three sections, so that mixing up the types would show. Only film 13
 * is in category 2, which the lock test locks.
 */
const onServer: Record<XtreamSection, KeptSection> = {
  live: { categories: [category(1)], titles: [title('live', 12)] },
  vod: { categories: [category(1), category(2)], titles: [title('movie', 12), title('movie', 13, 2)] },
  series: { categories: [category(1)], titles: [title('series', 12)] },
};

let source: PwaXtreamDataSource;
beforeEach(() => {
  localStorage.clear();
  kept.clear();
  // Forgets the calls but leaves the implementation in place.
  load.mockClear();
  locked.set([]);
  // Locks apply to films only: `locked` holds their category ids, and the lock is active as soon
  // as there is one.
  const lock = {
    active: () => locked().length > 0,
    withholdsEverything: () => false,
    lockedXtreamIds: (_id: string, type: string) => (type === 'movies' ? locked() : []),
    isXtreamCategoryLocked: (_id: string, type: string, id: number) =>
      type === 'movies' && locked().includes(id),
  };
  account.serverUrl = 'http://tv';
  TestBed.configureTestingModule({
    providers: [
      {
        provide: MemoryCatalogue,
        useValue: { get: (_id: string, section: XtreamSection) => kept.get(section), load },
      },
      { provide: ParentalLockService, useValue: lock },
      { provide: PlaylistsService, useValue: { getPlaylistById: () => Promise.resolve(account) } },
    ],
  });
  source = TestBed.inject(PwaXtreamDataSource);
});
afterEach(() => vi.useRealTimers());

const favorites = async (): Promise<string[]> => (await source.getFavorites('a')).map((row) => row.title);
/**
 * Fills `kept` for the section of a type, as if the user had opened it.
 */
const open = (type: ContentType): Promise<void> => load('a', sectionOf(type)).then(() => undefined);

it('keeps a film apart from the series and the channel of the same number', async () => {
  await open('movie');
  await source.addFavorite(webContentId('movie', 12), 'a');
  expect(await favorites()).toEqual(['movie 12']);
  // The series has the same number 12 but another web id.
  expect(await source.isFavorite(webContentId('series', 12), 'a')).toBe(false);
});

it('shows favourites by the title that the page has, and waits for no catalogue where one is missing', async () => {
  await source.addFavorite(webContentId('movie', 12), 'a', { title: 'A film', category_id: '2' });
  await source.addFavorite(webContentId('series', 12), 'a');
  // Holds the series load open, so that the list can be read while the catalogue is still on its
  // way.
  const list = Promise.withResolvers<undefined>();
  load.mockImplementationOnce((_id, section) =>
    list.promise.then(() => void kept.set(section, onServer[section])),
  );
  // The series has no stored title yet, so it is left out and not waited for.
  expect(await favorites()).toEqual(['A film']);
  // The film was stored with its title and needs no load.
  expect(load.mock.calls.map(([, section]) => section)).toEqual(['series']);

  const { version } = TestBed.inject(CompletedTitles);
  list.resolve(undefined);
  // The version rises when missing titles have been filled in, which happens after the load and
  // not within a call that could be awaited.
  await vi.waitFor(() => expect(version()).toBe(1));
  load.mockClear();
  expect(await favorites()).toEqual(['A film', 'series 12']);
  expect(load).not.toHaveBeenCalled();
});

it('shows no title of the provider before', async () => {
  await source.addFavorite(webContentId('movie', 12), 'a', { title: 'Old film' });
  expect(await favorites()).toEqual(['Old film']);
  account.serverUrl = 'http://other';
  // The first read after the change must already be without the old title, although the new one
  // has yet to be loaded.
  expect(await favorites()).not.toContain('Old film');
  // The same number now gets its name from the list in `onServer`, and the favourite itself has
  // survived the change.
  await vi.waitFor(async () => expect(await favorites()).toEqual(['movie 12']));
});

it('withholds locked titles from catalogue, favourites and search', async () => {
  await open('movie');
  await source.addFavorite(webContentId('movie', 12), 'a');
  await source.addFavorite(webContentId('movie', 13), 'a');
  // Locked after both favourites were added, so the film in category 2 has to be withheld on
  // reading.
  locked.set([2]);
  const lists = [
    await source.getContent('a', 'vod'),
    await source.searchContent('a', 'MOVIE', ['movie'], false, { offset: 0, limit: 9 }),
  ];
  // Catalogue, search and favourites must each come down to film 12. The search also shows that
  // upper and lower case are the same to it.
  expect([...lists.map((list) => list.map((row) => row.title)), await favorites()]).toEqual(
    Array(3).fill(['movie 12']),
  );
  // One list leaves the locked category out, the other keeps it and marks it as locked.
  expect((await source.getCategories('a', 'vod')).map(({ id }) => id)).toEqual([1]);
  expect((await source.getAllCategories('a', 'movies')).map((row) => row.locked)).toEqual([false, true]);
});

it('remembers the last 50 titles, each once', async () => {
  vi.useFakeTimers();
  const view = async (id: number): Promise<void> => {
    // Recent items are sorted by the time of viewing, so each view needs a time of its own.
    vi.advanceTimersByTime(1000);
    await source.addRecentItem(webContentId('movie', id), 'a');
  };
  onServer.vod.titles.push(...Array.from({ length: 51 }, (_, at) => title('movie', 100 + at)));
  kept.set('vod', onServer.vod);
  // These are 51 views, one more than is kept, so 100 drops out. Viewing 110 again moves it to the
  // front without a second entry, and 101 remains as the oldest.
  for (let id = 100; id <= 150; id++) await view(id);
  await view(110);
  const recent = (await source.getRecentItems('a')).map(({ xtream_id }) => xtream_id);
  expect([recent.length, recent[0], recent.at(-1)]).toEqual([50, 110, 101]);
});

it('keeps positions, and everything of a source until it is deleted', async () => {
  const position = {
    contentXtreamId: 5,
    contentType: 'episode',
    seriesXtreamId: 2,
    positionSeconds: 9,
  } as const;
  await source.savePlaybackPosition('a', position);
  // Same type and number, so this replaces the first position.
  await source.savePlaybackPosition('a', { ...position, positionSeconds: 10 });
  expect(await source.getSeriesPlaybackPositions('a', 2)).toMatchObject([{ positionSeconds: 10 }]);
  // The number matches but the type does not: a position belongs to both.
  expect(await source.getPlaybackPosition('a', 5, 'vod')).toBeNull();
  // The catalogue stub has no forget() of its own, so it gets one before the deletion.
  Reflect.set(TestBed.inject(MemoryCatalogue), 'forget', () => undefined);
  await source.deletePlaylist('a');
  // Looks at the whole storage, so a key of another kind left behind would fail too.
  expect(localStorage.length).toBe(0);
});

it('says when the browser has no room for a change', async () => {
  // A property set on localStorage itself would become a stored item, so the method is replaced on
  // the prototype.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError');
  });
  // The failed write has to reach the caller, who would otherwise take the favourite as saved.
  await expect(source.addFavorite(1, 'a')).rejects.toThrow();
  vi.restoreAllMocks();
});
