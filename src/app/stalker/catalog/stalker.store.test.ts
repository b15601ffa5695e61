/*
 * Runs the real store against a fake portal whose answers the tests set through
 * `portal.interrupt`, by default from `lists`, `categories` and `failures`. A test makes a choice,
 * lets `settle` run the effects and wait for answers, then compares what is shown with the
 * requests logged. `takeRequests` empties that log, so its result depends on where it was last
 * called. `beforeEach` sets up the portal, the data and the store again.
 */
import { TestBed } from '@angular/core/testing';
import { signal } from '@angular/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { type FakeStalkerPortal, PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { stalkerFailureTexts } from '../protocol/stalker-error-texts';
import { toStalkerCatalogItem } from '../items/stalker-catalog-items';
import { StalkerStore } from './stalker.store';

const SOURCE: PlaylistMeta = { _id: 'a', portalUrl: PORTAL, macAddress: '00:1A:79:00:00:01' };
/**
 * Page size of the fake portal: its 40 films come as 14, 14 and 12.
 */
const PAGE = 14;

/**
 * A signal, so that the store's computed values follow when a test locks or unlocks a category.
 */
const lockedIds = signal<string[]>([]);
let portal: FakeStalkerPortal;
let store: StalkerStore;
/** What the portal has, by type and category. */
let lists: Record<string, { id: number; category_id?: string; [key: string]: unknown }[]>;
/**
 * Not typed as a list, because a test also answers with a plain text here.
 */
let categories: unknown;
/**
 * How many of the next list requests fail; requests for categories don't count.
 */
let failures: number;

/** The lists that have been asked for since the last call. */
function takeRequests(): string[] {
  // A request for page 1 of a search reads 'vod 5 1 Film'. One for categories has no category or
  // page, so it reads 'vod categories'.
  return portal.requests
    .splice(0)
    .filter(({ params: { action } }) => ['get_categories', 'get_ordered_list'].includes(action))
    .map(({ params: { type, category = 'categories', p = '', search = '' } }) =>
      [type, category, p, search].filter(Boolean).join(' '),
    );
}

/** Lets effects run and answers come, until nothing is loading any more. */
async function settle(): Promise<void> {
  // Throwing makes `waitFor` try again, and each try runs the effects that may start the next
  // request.
  await vi.waitFor(() => {
    TestBed.tick();
    const isBusy = store.isPaginatedContentLoading() || store.isCategoryResourceLoading();
    if (isBusy) throw new Error('still loading');
  });
}

const shownIds = (): unknown[] => store.getPaginatedContent().map(({ id }) => id);

beforeEach(async () => {
  ({ portal } = setUpStalkerClient(SOURCE));
  lockedIds.set([]);
  failures = 0;
  categories = [{ id: '5', title: 'Drama' }];
  const films = Array.from({ length: 40 }, (_, place) => ({
    id: 100 + place,
    name: `Film ${place}`,
    category_id: place < 20 ? '5' : '6',
    screenshot_uri: `pictures/${place}.jpg`,
  }));
  // Films 20 to 39 say they are of category 6, yet 'vod 6' is empty: they are found under '*'
  // alone.
  lists = { 'vod *': films, 'vod 5': films.slice(0, 20), 'vod 6': [], 'series *': [{ id: 7 }] };
  portal.interrupt = ({ params: { action, type, category, p } }) => {
    if (action === 'get_categories') return { js: categories };
    if (action !== 'get_ordered_list') return undefined;
    if (failures-- > 0) return new Error('HTTP Error 502: Bad Gateway');
    const list = lists[`${type} ${category}`];
    // Page 3 starts at 28 and so gets the last 12 films.
    const from = (Number(p) - 1) * PAGE;
    // As text, as many portals write it.
    return { js: { total_items: String(list.length), data: list.slice(from, from + PAGE) } };
  };
  // Has to come before the store is injected, since providers can't be overridden after that.
  TestBed.overrideProvider(ParentalLockService, {
    useValue: {
      active: () => lockedIds().length > 0,
      withholdsEverything: () => false,
      lockedStalkerIds: () => lockedIds(),
    },
  });
  store = TestBed.inject(StalkerStore);
  store.setCurrentPlaylist(SOURCE);
});

describe('the lists of a portal', () => {
  it('come page by page, each asked for once, also when they are shown again', async () => {
    store.selectSection('vod', '*');
    await settle();
    expect(takeRequests()).toEqual(['vod categories', 'vod * 1']);
    expect(store.getPaginatedContent()[0]).toMatchObject({ cover: 'http://tv.example/pictures/0.jpg' });
    expect([shownIds().length, store.totalCount(), store.hasMoreContent()]).toEqual([PAGE, 40, true]);

    // Both calls share the request for page 2; the call after them gets page 3, and with 40 of 40
    // rows the list is whole.
    await Promise.all([store.nextPage(), store.nextPage()]);
    await store.nextPage();
    expect([shownIds().length, store.hasMoreContent()]).toEqual([40, false]);
    store.selectSection('vod', '5');
    await settle();
    store.selectSection('vod', '*');
    await settle();
    expect(shownIds()).toHaveLength(40);
    // Going back to '*' adds no request, because its listing was kept with all 40 rows.
    expect(takeRequests()).toEqual(['vod * 2', 'vod * 3', 'vod 5 1']);
  });

  it('are those of the last choice, whatever answers come late', async () => {
    // Holds back the answers for '*' until the test lets them go.
    const answers: (() => void)[] = [];
    const answer = portal.interrupt;
    portal.interrupt = (request) =>
      request.params['category'] === '*'
        ? new Promise((resolve) => answers.push(() => resolve(answer(request))))
        : answer(request);
    store.selectSection('vod', '*');
    // `settle` would not end here, as the list stays loading while its answer is held back.
    await vi.waitFor(() => {
      TestBed.tick();
      expect(answers).toHaveLength(1);
    });
    store.selectSection('vod', '5');
    await settle();
    // This answer fills the listing of '*', which is no longer shown, so the total stays at the 20
    // of category 5.
    answers[0]();
    await settle();
    expect(store.totalCount()).toBe(20);

    // Another MAC address makes it another portal. Its list counts as loading before any request,
    // being empty with more to come.
    store.setCurrentPlaylist({ ...SOURCE, macAddress: '00:1A:79:00:00:02' });
    expect(store.getPaginatedContent()).toEqual([]);
    expect(store.isPaginatedContentLoading()).toBe(true);
  });

  it('show what has failed, and go on there', async () => {
    // One failure is enough here, because a first page isn't tried a second time by itself.
    failures = 1;
    store.selectSection('vod', '5');
    await settle();
    // Does nothing after a failure; had it asked again, the error would be gone below.
    await store.nextPage();
    expect(store.contentError()).toBeInstanceOf(Error);
    await store.retryContentPage();
    expect([store.contentError(), shownIds().length]).toEqual([null, PAGE]);

    // The fake clock moves on with real time in steps of 500 ms, so the wait of 1000 ms before the
    // second try ends by itself.
    vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 500 });
    failures = 1;
    await store.nextPage();
    // The second try brought the other 6 films of category 5, and the failure never showed.
    expect([store.appendError(), shownIds().length]).toEqual([null, 20]);
    vi.useRealTimers();
  });

  it('say in the words of the portal why they do not come', async () => {
    portal.interrupt = ({ params: { action } }) =>
      action.startsWith('get_') ? 'Too many connections.' : undefined;
    store.selectSection('vod', '5');
    await settle();
    // The translator gives back the key, so the title is checked by its key and the description by
    // the portal's own text.
    const { title, description } = stalkerFailureTexts(store.contentError(), (key) => key);
    expect([title, description]).toEqual([expect.stringContaining('UNKNOWN'), 'Too many connections.']);
  });

  it('leave out what is locked, pass over pages of nothing else, and ask for nothing when that changes', async () => {
    lockedIds.set(['5']);
    store.selectSection('vod', '*');
    await settle();
    // Page 1 is films 0 to 13, all locked. Page 2 is films 14 to 27, of which 20 to 27 are free,
    // hence ids 120 to 127.
    expect(shownIds()).toEqual([120, 121, 122, 123, 124, 125, 126, 127]);
    expect(store.getCategoryResource().map(({ category_id }) => category_id)).toEqual(['*']);
    expect(takeRequests()).toEqual(['vod categories', 'vod * 1', 'vod * 2']);
    lockedIds.set([]);
    await settle();
    // Locked rows stay in the listing and are left out when shown, so unlocking brings back all 28
    // that were read.
    expect(shownIds()).toHaveLength(28);
    expect(takeRequests()).toEqual([]);
  });

  // The rows for page 2 come from a function, because `lists` isn't filled yet when this table is
  // built.
  it.each([
    ['a portal that answers each page with the first', () => lists['vod 5'].slice(0, PAGE), PAGE],
    ['a portal that miscounts', () => [], PAGE],
  ])('end with %s', async (_, nextPage, count) => {
    const answer = portal.interrupt;
    store.selectSection('vod', '5');
    await settle();
    portal.interrupt = (request) =>
      request.params['p'] === '2' ? { js: { total_items: 999, data: nextPage() } } : answer(request);
    await store.nextPage();
    // A page that adds nothing new ends the list, and the total is then what is shown, not the 999
    // claimed.
    expect([store.hasMoreContent(), store.totalCount()]).toEqual([false, count]);
  });

  it('are read by category where a portal gives all titles only so', async () => {
    // '*' is empty, so the categories are read one after another: 5 is locked, 6 has nothing, 7
    // gives 2 and 3.
    lists = { 'vod *': [], 'vod 5': [{ id: 1 }], 'vod 6': [], 'vod 7': [{ id: 2 }, { id: 3 }] };
    categories = ['5', '6', '7'].map((id) => ({ id, title: `Category ${id}` }));
    lockedIds.set(['5']);
    store.selectSection('vod', '*');
    await settle();
    expect([shownIds(), store.hasMoreContent()]).toEqual([[2, 3], false]);
    // The portal is already known to be divided, so the search goes straight to the categories
    // without asking for '*'.
    store.setSearchPhrase('Film');
    await settle();
    expect(takeRequests()).toEqual([
      ...['vod categories', 'vod * 1', 'vod 5 1', 'vod 6 1', 'vod 7 1'],
      ...['vod 5 1 Film', 'vod 6 1 Film', 'vod 7 1 Film'],
    ]);
  });

  it('are empty where a portal has no such section, and come also without their categories', async () => {
    // Without categories and without an error, all titles aren't asked for, so 'vod * 1' is
    // missing from the requests below.
    categories = [];
    store.selectSection('vod', '*');
    await settle();
    expect([store.contentError(), store.totalCount()]).toEqual([null, 0]);
    // No list, so reading the categories fails. That says nothing about the titles, and 'series *
    // 1' is asked for all the same.
    categories = 'none';
    // Who comes back to the section has them asked for again.
    for (const section of ['series', 'vod', 'series'] as const) {
      store.selectSection(section, '*');
      await settle();
    }
    expect([shownIds(), store.getCategoryResource()]).toEqual([[7], []]);
    categories = [{ id: '1', title: 'Crime' }];
    await store.retryContentPage();
    await settle();
    expect(store.getCategoryResource()).toHaveLength(2);
    // The categories of films are known, though empty, and aren't asked for again. Those of series
    // are asked for on the first visit, on the return and by the retry.
    expect(takeRequests()).toEqual([
      'vod categories',
      'series categories',
      'series * 1',
      'series categories',
      'series categories',
    ]);
  });
});

it('reads seasons and episodes to their end', async () => {
  // Given in reverse and over three pages, so the test needs both reading to the end and sorting.
  const rows = Array.from({ length: 30 }, (_, place) => ({
    id: place,
    name: `Season ${30 - place}`,
    is_episode: true,
    series_number: String(30 - place),
  }));
  portal.interrupt = ({ params: { action, p } }) =>
    action === 'get_ordered_list'
      ? { js: { total_items: 30, data: rows.slice((Number(p) - 1) * PAGE, Number(p) * PAGE) } }
      : undefined;
  store.setSelectedContentType('series');
  store.setSelectedItem(toStalkerCatalogItem({ id: '12:3', name: 'Series' }));
  await vi.waitFor(() => {
    TestBed.tick();
    expect(store.getSerialSeasonsResource()).toHaveLength(30);
  });
  // By number, place 9 is season 10; sorted as text it would stand right after season 1.
  expect(store.getSerialSeasonsResource()[9].name).toBe('Season 10');
  expect(portal.requests.at(-1)?.params).toMatchObject({ movie_id: '12', type: 'series' });
  const episodes = await store.fetchVodSeriesEpisodes('9', '3');
  expect(episodes.map(({ series_number }) => Number(series_number))).toEqual(
    rows.map((_, place) => place + 1),
  );
});

it('prepares a download while the portal is down', async () => {
  // Every request fails, yet the download resolves: it gets the portal's address and the item's
  // own `cmd` instead of a stream link.
  portal.interrupt = () => new Error('HTTP Error 502: Bad Gateway');
  const item = toStalkerCatalogItem({ id: '12', name: 'Film', cmd: '/media/12.mpg' });
  expect(await store.resolveVodPlayback({ item, use: 'download' })).toMatchObject({
    streamUrl: 'http://tv.example/',
    portalLink: { cmd: '/media/12.mpg' },
  });
});
