/*
 * Tests the browse page's logic without its components: reading stored facets, saving rows for the
 * start page, and loading channels from several sources. The last test runs the real data service
 * and filter state on stubs of the playlists, the portal and the parental lock. It goes from
 * loading through filtering to a change of the lock, and each part builds on the state that the
 * one before left.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, expect, it, vi } from 'vitest';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { BrowseDataService } from './browse-data.service';
import { parseFacetsJson } from './browse-items';
import { FacetFilterStateService } from './facet-filter-state.service';
import { SavedFiltersService } from './saved-filters.service';

const KEY = 'tivox-saved-filters-v1';

// The saved rows lie in `localStorage`, which the tests of this file share.
afterEach(() => localStorage.clear());

// `7` is valid JSON but no object, so it has to end as an empty selection like the broken texts.
it.each([
  ['{"genre":"News"}', { genre: 'News' }],
  ['not JSON', {}],
  ['null', {}],
  ['', {}],
  ['7', {}],
])('reads the facets %j', (text, facets) => expect(parseFacetsJson(text)).toEqual(facets));

it('keeps saved rows, and drops what is none', () => {
  const row = { id: 'a', label: 'English', selection: { language: 'English' }, createdAt: 1 };
  // Stored before the service is injected, so that it finds them at its start. The second row has
  // a text as its time and the third is null; just the first may survive.
  localStorage.setItem(KEY, JSON.stringify([row, { ...row, createdAt: 'today' }, null]));
  const saved = TestBed.inject(SavedFiltersService);
  expect(saved.all()).toEqual([row]);
  const { id, label } = saved.save({ brand: 'BBC', quality: 'HD' });
  // The label has the quality before the brand, although the selection names the brand first.
  expect(label).toBe('HD · BBC');
  expect(saved.get(id)).toBe(saved.all()[0]);
  expect(JSON.parse(localStorage.getItem(KEY)!)).toHaveLength(2);
  // The order of the keys doesn't matter to `find`, but the kinds must be the same: quality alone
  // doesn't find a row with quality and brand.
  expect(saved.find({ quality: 'HD', brand: 'BBC' })?.id).toBe(id);
  expect(saved.find({ quality: 'HD' })).toBeUndefined();
  saved.remove(id);
  expect(JSON.parse(localStorage.getItem(KEY)!)).toEqual([row]);
});

it('shows the channels of all sources that can be read, without locked ones, by what is chosen', async () => {
  // Two signals, as the service watches the version: changing `locked` alone would start no new
  // load.
  const version = signal(0);
  const locked = signal<string[]>([]);
  const channel = (name: string, title: string) =>
    ({ id: name, name, url: '', group: { title }, tvg: {} }) as M3uChannel;
  // One source of each kind, and a second account whose import fails.
  const playlists: PlaylistMeta[] = [
    { _id: 'm', title: 'List' },
    { _id: 'x', title: 'Account', serverUrl: 'http://x', username: 'u', password: 'p' },
    { _id: 'gone', title: 'Gone', serverUrl: 'http://gone', username: 'u', password: 'p' },
    { _id: 's', title: 'Box', macAddress: '00' },
  ];
  // The first is a heading, not a channel, and must not turn up in any result.
  const items = [
    channel('##### UK #####', 'Sports | UK'),
    channel('Sky Sports HD', 'Sports | UK'),
    channel('Night HD', 'XXX'),
  ];
  const rows = [
    { title: 'CNN', category_id: 1 },
    { title: 'Euro HD', category_id: 1 },
  ] as XtreamContentRow[];
  const xtream = {
    isImported: async () => false,
    importSection: vi.fn(async (id: string) => {
      if (id === 'gone') throw new Error('offline');
    }),
    // The two numbers differ on purpose: the rows have `category_id: 1`, so their genre Sports is
    // found only by `id`.
    getCategories: async () => [{ id: 1, xtream_id: 9, name: 'Sports' }],
    getContent: async () => rows,
  };
  TestBed.configureTestingModule({
    providers: [
      BrowseDataService,
      { provide: XtreamDataSource, useValue: xtream },
      {
        provide: PlaylistsService,
        useValue: {
          getAllPlaylists: () => Promise.resolve(playlists),
          getPlaylist: async () => ({ playlist: { items } }),
        },
      },
      {
        provide: ParentalLockService,
        useValue: {
          ...{ version, active: () => locked().length > 0, withholdsEverything: () => false },
          ...{ initialize: async () => undefined, lockedGroupTitles: locked },
        },
      },
    ],
  });
  vi.spyOn(console, 'error').mockReturnValue();
  const data = TestBed.inject(BrowseDataService);
  const filter = TestBed.inject(FacetFilterStateService);
  const names = () => data.items().map(({ name }) => name);
  // Runs the effect of the constructor, which starts the first load.
  TestBed.tick();
  await vi.waitFor(() => expect(data.isLoading()).toBe(false));
  // In the order of the sources: two from the list, two from the account. The failed account and
  // the box add none.
  expect(names()).toEqual(['Sky Sports HD', 'Night HD', 'CNN', 'Euro HD']);
  expect(data.failedSources()).toEqual(['Gone']);
  // Sports counts Sky Sports HD, CNN and Euro HD; HD counts Sky Sports HD, Night HD and Euro HD.
  // The kinds keep their own order, so UK with 1 stands before both.
  expect(data.availableValues().slice(0, 3)).toEqual([
    { kind: 'region', value: 'UK', count: 1 },
    { kind: 'genre', value: 'Sports', count: 3 },
    { kind: 'quality', value: 'HD', count: 3 },
  ]);

  // Both kinds must fit: CNN lacks the quality, and Night HD lacks the genre.
  filter.toggle('genre', 'Sports');
  filter.toggle('quality', 'HD');
  expect(names()).toEqual(['Sky Sports HD', 'Euro HD']);
  filter.toggle('quality', 'HD');
  expect(filter.active()).toEqual({ genre: 'Sports' });
  filter.clear();

  locked.set(['XXX']);
  version.set(1);
  TestBed.tick();
  // `load` empties the sources before its first `await`, so a channel that is now locked
  // disappears at once and not just when the new load is done.
  expect(names()).toEqual([]);
  await vi.waitFor(() => expect(names()).toEqual(['Sky Sports HD', 'CNN', 'Euro HD']));
});
