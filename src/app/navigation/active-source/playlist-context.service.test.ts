/*
 * Runs the service against a real router and the real playlist reducer, and checks which source
 * counts as active and where switching to another one leads. `open` builds a fresh injector at an
 * address, `load` puts the sources into the store, and `goTo` moves on within the same injector.
 * Local storage outlives `open`, which is how a test plays a second start of the program; it is
 * emptied after each test.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideStore, Store } from '@ngrx/store';
import { afterEach, describe, expect, it } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { PlaylistContextService } from './playlist-context.service';

@Component({ template: '' })
class Page {}

const LAST_ACTIVE = 'playlist-switcher:last-active-playlist-id';
const SECTIONS = 'playlist-switcher:last-sections:v2';
const XTREAM: PlaylistMeta = { _id: 'x1', serverUrl: 'http://tv', macAddress: '00:1A:79:00:00:01' };
const PLAYLISTS: PlaylistMeta[] = [
  XTREAM,
  { _id: 'x2', serverUrl: 'http://tv' },
  { _id: 's1', macAddress: '00:1A:79:00:00:01' },
  { _id: 's2', macAddress: '00:1A:79:00:00:02' },
  { _id: 'm1' },
];
let context: PlaylistContextService;

/** A page of the program, opened at an address. */
async function open(url: string): Promise<void> {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: '**', component: Page }]),
      provideStore({ playlistState: playlistReducer }),
    ],
  });
  // The navigation ends before the service exists, so the service has to take the source from the
  // router's current address, not from an event.
  await TestBed.inject(Router).navigateByUrl(url);
  context = TestBed.inject(PlaylistContextService);
  // Runs the effect that notes or restores the active source.
  TestBed.tick();
}

function load(playlists = PLAYLISTS): void {
  TestBed.inject(Store).dispatch(PlaylistActions.loadPlaylistsSuccess({ playlists }));
  TestBed.tick();
}

const goTo = (url: string): Promise<boolean> => TestBed.inject(Router).navigateByUrl(url);
const target = (id: string): string => {
  // The first letter of an id gives the provider without a lookup, so `s3`, which is in no list,
  // works too.
  const provider = id.startsWith('x') ? 'xtreams' : id.startsWith('s') ? 'stalker' : 'playlists';
  return context.resolveTargetCommands(provider, id).join('/');
};

afterEach(() => {
  localStorage.clear();
});

describe('the active source', () => {
  it('is the one of the address, else the one used last', async () => {
    await open('/workspace/dashboard');
    load();
    expect(context.activePlaylist()).toBeNull();
    await goTo('/workspace/xtreams/x1/live/12');
    expect(context.activePlaylist()).toBe(XTREAM);
    await goTo('/workspace/sources');
    // The sources page names no source, so the one activated by the previous address stays.
    expect([context.routePlaylistId(), context.activePlaylist()]).toEqual([null, XTREAM]);
  });

  it('is taken up again at the next start', async () => {
    await open('/workspace/stalker/s1/vod');
    load();
    await open('/workspace/dashboard');
    // The new store has no sources yet, so the noted id is taken up only after `load`.
    expect(context.activePlaylist()).toBeNull();
    load();
    expect(context.activePlaylist()?._id).toBe('s1');

    // This time the noted `s1` is not among the loaded sources, so its note is removed.
    await open('/workspace/dashboard');
    load([XTREAM]);
    expect([context.activePlaylist(), localStorage.getItem(LAST_ACTIVE)]).toEqual([null, null]);
  });
});

describe('going over to another source', () => {
  // The rows cover sections that both kinds have, counterparts such as `itv` and `live`, a section
  // that a playlist replaces by `all`, and the fallback `vod`.
  it.each([
    ['/workspace/xtreams/x1/series/3', 'x2', 'workspace/xtreams/x2/series'],
    ['/workspace/stalker/s1/itv', 'x1', 'workspace/xtreams/x1/live'],
    ['/workspace/xtreams/x1/recently-added', 's1', 'workspace/stalker/s1/recent'],
    ['/workspace/xtreams/x1/vod', 'm1', 'workspace/playlists/m1/all'],
    ['/workspace/playlists/m1/groups', 's1', 'workspace/stalker/s1/vod'],
    ['/workspace/sources', 'x1', 'workspace/xtreams/x1/vod'],
    ['/workspace/global-favorites', 'm1', 'workspace/playlists/m1/favorites'],
  ])('from %s to %s leads to %s', async (url, id, expected) => {
    await open(url);
    expect(target(id)).toBe(expected);
  });

  it('opens the section used last where the current one is missing', async () => {
    await open('/workspace/stalker/s1/series');
    await goTo('/workspace/stalker/s2/itv');
    await goTo('/workspace/stalker/s2/radio');
    // `radio` is no listed section, so it is neither remembered nor reused: `s1` gets its own last
    // section, and `s3`, never opened, the last one of its kind.
    expect([target('s1'), target('s3')]).toEqual(['workspace/stalker/s1/series', 'workspace/stalker/s3/itv']);

    // Loading without `s1` prunes its own memory, which leaves `itv`, the last section of its
    // kind.
    load(PLAYLISTS.filter(({ _id }) => _id !== 's1'));
    expect(target('s1')).toBe('workspace/stalker/s1/itv');
  });

  it.each(['{', '[]', '{"playlists":{"s1":{"provider":"radio"}},"providers":7}'])(
    'starts anew when %s is stored',
    async (stored) => {
      localStorage.setItem(SECTIONS, stored);
      await open('/workspace/stalker/s1/series');
      await goTo('/workspace/stalker/s1/radio');
      // The first address stored `series` anew, so `s2` finds it as the last section of its kind.
      expect(target('s2')).toBe('workspace/stalker/s2/series');
    },
  );
});
