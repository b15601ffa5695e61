/*
 * Checks how a collection page picks its tab and its scope, and that a title resumes only once.
 * The tab tests feed plain signals to the selection. The others put stubs in place of the route
 * and the history entry, so that each case can say what address and history hold. Local storage is
 * emptied after each test, since a chosen scope is written there and would decide the next case.
 */
import { signal, type WritableSignal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { BehaviorSubject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { ContentType } from '~common/portals/xtream-records';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { HistoryEntry } from '~/navigation/history-entry';
import { CollectionHistoryEntry } from './collection-history-entry';
import { createCollectionScopeState } from './collection-scope-state';
import { ContentTypeSelection } from './content-type-selection';

type Scope = CollectionLoadRequest['scope'];

const film = {
  ...{ uid: 'xtream::x::5', sourceType: 'xtream', contentType: 'movie', xtreamId: 5 },
  ...{ playlistId: 'x', playlistName: 'X', name: 'Film' },
} as UnifiedCollectionItem;

afterEach(() => localStorage.clear());

describe('the tab', () => {
  const items = signal<UnifiedCollectionItem[]>([]);
  const loaded = signal<object | null>(null);
  let wanted: WritableSignal<ContentType | undefined>;
  let types: ContentTypeSelection;
  let isWatching: boolean;
  const load = (...contentTypes: ContentType[]): void => {
    items.set(contentTypes.map((contentType) => ({ ...film, contentType })));
    // A new object each time counts as a new list, even when the items are alike. Changing the
    // items alone doesn't make the selection look for another tab.
    loaded.set({});
  };

  beforeEach(() => {
    items.set([]);
    loaded.set(null);
    wanted = signal(undefined);
    isWatching = false;
    types = new ContentTypeSelection({ items, loaded, wanted, isWatching: () => isWatching });
  });

  it('is one that has items', () => {
    wanted.set('series');
    // Nothing is loaded yet, so the wanted tab holds without items. The first load then moves it
    // to 'live', the first type that has some.
    expect(types.selected()).toBe('series');
    load('live', 'movie');
    expect(types.selected()).toBe('live');
    load('movie');
    expect(types.selected()).toBe('movie');
    load('live', 'movie');
    // 'live' is back, but 'movie' still has items and no other tab was asked for.
    expect(types.selected()).toBe('movie');
  });

  it('stays when its last item is removed, and is left when it was cleared', () => {
    load('live', 'movie');
    types.selected.set('movie');
    // Keeps the first item, the channel, and leaves `loaded` as it was. The tab stays on 'movie'
    // with an empty list until leaveEmpty() is called.
    items.update(([channel]) => [channel]);
    expect([types.selected(), types.current()]).toEqual(['movie', []]);
    types.leaveEmpty();
    expect(types.selected()).toBe('live');
  });

  it('stays without items while a channel plays', () => {
    load('live', 'movie');
    // A plain variable notifies no signal, so it is set before the tab is read for the first time
    // here.
    isWatching = true;
    load('movie');
    types.leaveEmpty();
    expect([types.selected(), types.isShown()]).toEqual(['live', true]);
    types.selected.set('movie');
    load('movie');
    expect(types.selected()).toBe('movie');
  });
});

describe('the scope', () => {
  const query = new BehaviorSubject(convertToParamMap({}));
  const historyState = signal({});
  const open = (playlistId: string | null, isGlobal = false) =>
    TestBed.runInInjectionContext(() =>
      createCollectionScopeState({
        ...{ mode: signal('favorites'), playlistId: signal(playlistId) },
        isGlobal: signal(isGlobal),
        entry: new CollectionHistoryEntry(),
      }),
    );

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        { provide: ActivatedRoute, useValue: { queryParamMap: query } },
        { provide: HistoryEntry, useValue: { state: historyState, replace: () => undefined } },
      ],
    });
  });

  it.each<[string, string | null, boolean, object, Scope | undefined, Scope]>([
    ['one source on its own page', 'x', false, {}, undefined, 'playlist'],
    ['all where there is no source', null, false, { scope: 'playlist' }, 'playlist', 'all'],
    ['all on a page of no source', 'x', true, {}, undefined, 'all'],
    ['what its history entry says', 'x', false, {}, 'all', 'all'],
    ['what its address says', 'x', true, { scope: 'playlist' }, 'all', 'playlist'],
  ])('is %s', (_, playlistId, isGlobal, params, inHistory, expected) => {
    // In the last row all sources disagree: the address says 'playlist', and it wins over 'all'
    // from the history entry and over 'all' as the default of a page of no source.
    query.next(convertToParamMap(params));
    historyState.set(inHistory ? { collectionViewState: { scope: inHistory } } : {});
    expect(open(playlistId, isGlobal).scope()).toBe(expected);
  });

  it('stays as the user chose it, also on the pages of other sources', () => {
    query.next(convertToParamMap({}));
    historyState.set({});
    const first = open('x');
    first.select('all');
    expect(first.scope()).toBe('all');
    // The storage key names the mode but no source, so what was written for 'x' is read again for
    // 'y'.
    expect(open('y').scope()).toBe('all');

    // The pages of all sources have a choice of their own.
    first.select('playlist');
    const global = open('x', true);
    // The key of these pages has 'global-' in it. Nothing is stored there yet, so the default
    // counts and not the 'playlist' chosen just before.
    expect(global.scope()).toBe('all');
    global.select('playlist');
    expect(open('y', true).scope()).toBe('playlist');
  });
});

it('goes on with a title only when it is opened, not after a reload', () => {
  const state = signal<object>({ openCollectionDetailItem: { item: film, resume: 'film' } });
  // Merges the change into the state, so that the next page begins with what the one before has
  // left.
  const replace = (change: object): void => state.update((before) => ({ ...before, ...change }));
  TestBed.configureTestingModule({ providers: [{ provide: HistoryEntry, useValue: { state, replace } }] });
  const openPage = () => {
    const entry = TestBed.runInInjectionContext(() => new CollectionHistoryEntry());
    // Lets pending effects run before the detail is read.
    TestBed.tick();
    return entry.detail();
  };
  expect(openPage()).toMatchObject({ item: film, resume: 'film' });
  expect(openPage()?.item).toMatchObject(film);
  expect(openPage()?.resume).toBeUndefined();
});
