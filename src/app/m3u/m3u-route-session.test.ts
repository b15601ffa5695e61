/*
 * Drives the route session through a real router and store, with the reading of lists held open
 * until a test answers it. That makes the order of events a free choice: a test can leave a page
 * first and let its list arrive afterwards. Each test opens addresses, answers reads by list id
 * and compares the channels and the loading flag in the store.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router, withAutoCleanupInjectors } from '@angular/router';
import { provideStore, Store } from '@ngrx/store';
import { beforeEach, expect, it, vi } from 'vitest';
import type { M3uChannel, Playlist } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { BrowserStorageError } from '~/core/storage/browser-database';
import { provideRouteSession } from '~/navigation/route-session';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import {
  selectActivePlaylistFavorites,
  selectChannels,
  selectChannelsLoading,
} from '~/playlists/store/playlist.selectors';
import { M3uWorkspaceRouteSession } from './m3u-route-session';
import { standInHost } from '../../testing/desktop-host';

@Component({ template: '' })
class Page {}

const channelOf = (name: string): M3uChannel => ({ id: name, name, url: name }) as M3uChannel;
/**
 * The second favourite is an object and not an id, and must not reach the store: of list "a" only
 * "a1" is left.
 */
const listOf = (id: string): Playlist => ({
  _id: id,
  favorites: [`${id}1`, { id: 5 }],
  playlist: { header: { attrs: {}, raw: '' }, items: [channelOf(`${id}1`), channelOf(`${id}2`)] },
});

/** Ends the reading of a list; without a record there is none. */
const answers = new Map<string, (playlist?: Playlist) => void>();
/**
 * Keeps the resolver under the id of the list. A second read of the same list replaces the first
 * resolver, so an answer then ends the later read.
 */
const getPlaylist = vi.fn(
  (id: string) => new Promise<Playlist | undefined>((resolve) => answers.set(id, resolve)),
);

const showNotice = vi.fn();

// The session is provided on the route with the id, so going from list a to list b keeps the same
// instance. withAutoCleanupInjectors destroys the injector of a route that is no longer in use,
// and that ends the session when the user leaves for another page.
beforeEach(() => {
  getPlaylist.mockClear();
  TestBed.configureTestingModule({
    providers: [
      provideRouter(
        [
          {
            path: 'workspace/playlists/:id',
            providers: [provideRouteSession(M3uWorkspaceRouteSession)],
            children: [{ path: ':view', component: Page }],
          },
          { path: '**', component: Page },
        ],
        withAutoCleanupInjectors(),
      ),
      provideStore({ playlistState: playlistReducer }),
      { provide: RuntimeService, useValue: {} },
      { provide: PlaylistsService, useValue: { getPlaylist } },
      { provide: NoticesService, useValue: { show: showNotice } },
    ],
  });
  // Both lists are known to the store but have no entries there, so channels can come only from
  // getPlaylist.
  TestBed.inject(Store).dispatch(
    PlaylistActions.loadPlaylistsSuccess({ playlists: [{ _id: 'a' }, { _id: 'b' }] }),
  );
});

const open = (path: string): Promise<boolean> => TestBed.inject(Router).navigateByUrl(`/workspace/${path}`);

/**
 * Does nothing when no read of that list was started.
 */
async function answer(id: string, playlist?: Playlist): Promise<void> {
  answers.get(id)?.(playlist);
  // Two turns are needed: in the first the session's read method returns the list, in the second
  // its caller goes on and publishes it.
  await Promise.resolve();
  await Promise.resolve();
}

function shown(): { channels: string[]; isLoading: boolean } {
  const store = TestBed.inject(Store);
  return {
    channels: store
      .selectSignal(selectChannels)()
      .map(({ name }) => name),
    isLoading: store.selectSignal(selectChannelsLoading)(),
  };
}

it('reads a list once for all pages with its channels, and again after another page', async () => {
  await open('playlists/a/all');
  expect(shown()).toEqual({ channels: [], isLoading: true });
  // Changes the page while the list is still being read. The running read goes on and serves the
  // new page too.
  await open('playlists/a/groups');
  await answer('a', listOf('a'));
  expect(shown()).toEqual({ channels: ['a1', 'a2'], isLoading: false });
  expect(TestBed.inject(Store).selectSignal(selectActivePlaylistFavorites)()).toEqual(['a1']);

  await open('playlists/a/groups?q=news');
  expect(getPlaylist).toHaveBeenCalledTimes(1);
  // Favourites is not a page that shows the channels of a list, so nothing is loading there, and
  // coming back to "all" reads the list a second time.
  await open('playlists/a/favorites');
  expect(shown().isLoading).toBe(false);
  await open('playlists/a/all');
  expect(shown().isLoading).toBe(true);
  expect(getPlaylist).toHaveBeenCalledTimes(2);
});

// The three ways to make a read outdated: another list, a page outside the lists, and another page
// of the same list.
it.each(['playlists/b/all', 'sources', 'playlists/a/recent'])(
  'drops the answer that comes after the user went to %s',
  async (next) => {
    await open('playlists/a/all');
    await open(next);
    await answer('a', listOf('a'));
    expect(shown().channels).toEqual([]);
  },
);

it('shows nothing of the list before once another one is open', async () => {
  await open('playlists/a/all');
  await answer('a', listOf('a'));
  await open('playlists/b/all');
  // Checked before list b is answered: the old channels have to go on navigation, not when the new
  // ones arrive.
  expect(shown().channels).toEqual([]);
  // Deleted meanwhile.
  await answer('b', undefined);
  expect(shown()).toEqual({ channels: [], isLoading: false });

  await open('playlists/a/all');
  await answer('a', listOf('a'));
  // A page without a list of its own, as the way back in the browser may lead to.
  await open('playlists/b/mistyped');
  // This page starts no read, so the channels of list a have to be cleared by the change of list
  // alone.
  expect(shown()).toEqual({ channels: [], isLoading: false });
});

it('says why a list shows no channels', async () => {
  // Keeps the expected error out of the test output.
  vi.spyOn(console, 'error').mockImplementationOnce(() => undefined);
  getPlaylist.mockRejectedValueOnce(new BrowserStorageError('outdated'));
  await open('playlists/a/all');
  // The read fails by itself and not through answer, so the test waits for the state instead of
  // counting turns.
  await vi.waitFor(() => expect(shown()).toEqual({ channels: [], isLoading: false }));
  expect(showNotice).toHaveBeenCalledWith('STORAGE.OUTDATED', expect.anything());
});

it('takes the headers of a list back when it is left', async () => {
  // Has to return a promise, because the session attaches a catch to the result.
  const setUserAgent = vi.fn(() => Promise.resolve());
  standInHost({ setUserAgent });
  await open('playlists/a/all');
  await answer('a', { ...listOf('a'), userAgent: 'Box/1' });
  expect(setUserAgent).toHaveBeenLastCalledWith('Box/1', undefined);
  await open('sources');
  // Leaving sets both headers to undefined, so that requests for other sources don't carry the
  // user agent of this list.
  expect(setUserAgent).toHaveBeenLastCalledWith(undefined, undefined);
  vi.unstubAllGlobals();
});
