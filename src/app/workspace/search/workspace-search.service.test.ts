/*
 * Runs the search field service and the sync service behind it in a test frame, where only the
 * settings search is a stub. Each test opens an address with `open`, types or presses Enter
 * through the service, then lets fake time pass with `wait` before it reads the router's address,
 * the signals or the store mocks. The debounce and the navigations run on that fake clock, so a
 * test has to call `wait` before it can expect a change in the address. What a call sets at once,
 * such as the labels, is read without waiting.
 */
import { Location } from '@angular/common';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { openFrame, SOURCES } from '../../../testing/workspace-frame';
import { SettingsSearchService } from '~/settings/search/settings-search.service';
import { WorkspaceSearchSyncService } from './workspace-search-sync.service';
import { WorkspaceSearchService } from './workspace-search.service';

const reveal = vi.fn();
/**
 * One stub serves all tests here. Its `search` knows a single word, so "theme" stands for a hit
 * and every other text for none.
 */
const settingsSearch = {
  query: signal(''),
  search: (text: string) => (text === 'theme' ? [{ entry: 'THEME' }] : []),
  reveal,
  // Has to return a function, because the sync service registers the result to be called on
  // destruction.
  onReveal: () => () => undefined,
};

/**
 * Adds the search services to the frame's providers; the caller's options are spread first, so a
 * `providers` among them would be replaced.
 */
async function open(url: string, options?: Parameters<typeof openFrame>[1]) {
  const frame = await openFrame(url, {
    ...options,
    providers: [
      WorkspaceSearchSyncService,
      WorkspaceSearchService,
      { provide: SettingsSearchService, useValue: settingsSearch },
    ],
  });
  // Injecting it creates the sync service too, at the latest here, and with it the effects that
  // the tests rely on.
  const search = TestBed.inject(WorkspaceSearchService);
  /** Lets the time pass, and the navigations that follow. */
  const wait = async (ms: number): Promise<void> => {
    await vi.advanceTimersByTimeAsync(ms);
    // Runs the effects. They may start a navigation, which settles in the next advance by 0 ms;
    // the second tick then runs the effects that depend on the new address.
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(0);
    TestBed.tick();
  };
  // Lets the first run of the effects finish, so that a test starts from a settled page.
  await wait(0);
  return { ...frame, search, wait };
}

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
});

describe('the typed text', () => {
  it('takes effect after a pause, in the address and the catalogue', async () => {
    const { search, router, xtream, wait } = await open('/workspace/xtreams/x/vod?sort=new');
    // Opening the page has already passed the empty query to the catalogue. Without clearing, the
    // set below would hold '' as well.
    xtream.setCategorySearchTerm.mockClear();
    search.onSearchInput('ab');
    await wait(300);
    // Starts the 350 ms anew at 300 ms, so the query is due at 650 ms. At 600 ms the address is
    // still the old one, and the next 50 ms bring the change.
    search.onSearchInput('abc ');
    await wait(300);
    expect(router.url).toBe('/workspace/xtreams/x/vod?sort=new');
    await wait(50);
    expect(router.url).toBe('/workspace/xtreams/x/vod?sort=new&q=abc');
    // A set, because the number of calls doesn't matter. What matters is that the half-typed "ab"
    // didn't get through.
    expect(new Set(xtream.setCategorySearchTerm.mock.calls.flat())).toEqual(new Set(['abc']));
    // The field keeps the trailing space; only the query in effect is trimmed.
    expect(search.searchQuery()).toBe('abc ');

    // Blanks are trimmed to an empty query, which removes `q` and leaves `sort` in place.
    search.onSearchInput('  ');
    await wait(350);
    expect(router.url).toBe('/workspace/xtreams/x/vod?sort=new');
  });

  it('gives way to Back, also while more is typed', async () => {
    const { search, router, wait } = await open('/workspace/stalker/s/vod?q=old');
    expect(search.searchQuery()).toBe('old');
    // Makes the router follow `Location.back()` below.
    router.setUpLocationChangeListener();
    await router.navigateByUrl('/workspace/stalker/s/vod?q=new');
    await wait(0);
    search.onSearchInput('new w');
    await wait(350);
    // Leaves a timer running while Back is on its way. One step back reaches "old" although "new
    // w" was written in between, so that writing added no history entry.
    search.onSearchInput('new wor');
    TestBed.inject(Location).back();
    await wait(0);
    expect(router.url).toBe('/workspace/stalker/s/vod?q=old');
    expect(search.searchQuery()).toBe('old');
    // Longer than the 350 ms of the interrupted typing: its timer must have been stopped, or "new
    // wor" would take effect now.
    await wait(400);
    expect(router.url).toContain('q=old');
  });

  it('never calls off the way to another page', async () => {
    const { search, router, wait } = await open('/workspace/xtreams/x/vod');
    // Replaced by the resolver with its own `ready`, so the test decides when the settings page
    // may open.
    let enter = (): void => undefined;
    router.resetConfig([
      {
        path: 'workspace/settings',
        resolve: { slow: () => new Promise<void>((ready) => (enter = ready)) },
        children: [],
      },
      ...router.config,
    ]);
    search.onSearchInput('news');
    void router.navigateByUrl('/workspace/settings');
    // The debounce ends at 350 ms, while the navigation still waits for its resolver. Writing the
    // query into the old address at that moment would cancel it.
    await wait(400);
    enter();
    await wait(0);
    expect(router.url).toBe('/workspace/settings');
    expect(search.searchQuery()).toBe('');

    await router.navigateByUrl('/workspace/xtreams/x/vod');
    await wait(0);
    // Changes the query in effect and navigates in the same call, so here too the address must not
    // be written for the page being left.
    search.openPlaylistSearchFromPalette('news');
    await wait(0);
    expect(router.url).toBe('/workspace/xtreams/x/search?q=news');
  });
});

describe('Enter', () => {
  it('opens the full search from the dashboard', async () => {
    // Visiting the source first makes it the active one, which the dashboard then searches.
    // Without the desktop shell there is no search across all sources to prefer.
    const { search, goTo, router, wait } = await open('/workspace/xtreams/x/live', { isDesktop: false });
    await goTo('/workspace/dashboard');
    expect(search.searchCapability().behavior).toBe('advanced-only');
    expect(search.searchScopeLabel()).toBe(SOURCES.xtream.title);
    search.onSearchEnter(' news ');
    await wait(0);
    expect(router.url).toBe('/workspace/xtreams/x/search?q=news');
  });

  it('searches all sources from there where that is possible', async () => {
    const { search, router, wait } = await open('/workspace/dashboard');
    search.onSearchEnter('news');
    await wait(0);
    expect(router.url).toBe('/workspace/search?q=news');
  });

  it('jumps to a setting, or filters them', async () => {
    const { search, router, wait } = await open('/workspace/settings');
    // A hit is revealed and the method returns before the query is applied; without a hit the
    // query goes into the address.
    search.onSearchEnter('theme');
    expect(reveal).toHaveBeenCalledWith('THEME');
    search.onSearchEnter('other');
    await wait(0);
    expect(router.url).toBe('/workspace/settings?q=other');
  });
});

describe('the search field', () => {
  it.each([
    ['sources', 'Search sources (all playlists)...', 'Sources'],
    ['global-recent', 'Filter this section...', 'Recently viewed'],
    ['search', 'Search all playlists...', 'Global search'],
    ['xtreams/x/favorites', 'Filter this section...', 'Favorites'],
    ['xtreams/x/search', 'Search in this playlist...', 'Advanced search'],
    ['xtreams/x/vod', 'Search in this section...', 'Movies / Sports'],
    ['stalker/s/vod', 'Search in this section...', 'Movies'],
    ['settings', 'Search settings...', ''],
  ])('says what it searches on %s', async (path, placeholder, scope) => {
    const { search, routeState, xtream } = await open(`/workspace/${path}`);
    // Set for every row, but only the Xtream section page shows it, as "Movies / Sports".
    xtream.getSelectedCategory.set({ name: 'Sports' });
    expect(search.canUseSearch()).toBe(true);
    expect(routeState.translateText(search.searchPlaceholder())).toBe(placeholder);
    expect(search.searchScopeLabel()).toBe(scope);
  });

  it.each([
    ['dashboard', [SOURCES.stalker], true],
    ['search', [SOURCES.stalker], true],
    ['search', [SOURCES.xtream], false],
    ['xtreams/x/downloads/7', [SOURCES.xtream], true],
  ])('is off on %s when there is nothing to search', async (path, sources, isDesktop) => {
    // Searching all sources takes both the desktop shell and a searchable source: the rows for
    // `search` each lack one of them.
    const { search } = await open(`/workspace/${path}`, { sources, isDesktop });
    expect(search.canUseSearch()).toBe(false);
  });

  it('says when only loaded channels are found', async () => {
    const { search, stalker, goTo } = await open('/workspace/stalker/s/itv');
    // Without a query in effect nothing is filtered, so there is nothing to point out.
    expect(search.searchStatusLabel()).toBe('');
    search.onSearchEnter('news');
    expect(search.searchStatusLabel()).toBe('Loaded channels only');
    stalker.itvFullListActive.set(true);
    expect(search.searchStatusLabel()).toBe('');
    // The full list is still active here, but it counts for `itv` alone; radio keeps the label.
    await goTo('/workspace/stalker/s/radio?q=news');
    expect(search.searchStatusLabel()).toBe('Loaded channels only');
  });
});
