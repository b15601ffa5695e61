/*
 * Checks the reducer through its selectors, without effects or storage. Each test folds a series
 * of actions into a state, starting from the initial one, and looks at what the selectors make of
 * it.
 */
import type { Action } from '@ngrx/store';
import { describe, expect, it } from 'vitest';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { FavoritesActions, PlaylistActions } from './playlist.actions';
import { playlistReducer, type PlaylistState } from './playlist.reducer';
import {
  selectActivePlaylist,
  selectActivePlaylistFavorites,
  selectActivePlaylistId,
  selectAllPlaylists,
} from './playlist.selectors';

/**
 * The id and the address differ, so the tests show which of them names a favourite.
 */
const news = { id: 'uuid', url: 'http://tv/news', epgParams: '' } as M3uChannel;

/**
 * The undefined start makes the reducer use its initial state. At least one action is needed, or
 * the result stays undefined despite the assertion. The key is the one under which the selectors
 * look for the state.
 */
function stateAfter(...actions: Action[]): { playlistState: PlaylistState } {
  return { playlistState: actions.reduce<PlaylistState | undefined>(playlistReducer, undefined)! };
}

const loaded = (...playlists: PlaylistMeta[]): Action => PlaylistActions.loadPlaylistsSuccess({ playlists });

describe('list of sources', () => {
  it('knows the active source before the list is loaded', () => {
    const activated = PlaylistActions.setActivePlaylist({ playlistId: 'b' });
    // The id is remembered but matches no record, so the selector gives null until the list
    // arrives.
    expect(selectActivePlaylist(stateAfter(activated))).toBeNull();
    expect(selectActivePlaylist(stateAfter(activated, loaded({ _id: 'a' }, { _id: 'b' })))).toEqual({
      _id: 'b',
    });
  });

  it('has no active source when that one is removed', () => {
    const state = stateAfter(
      loaded({ _id: 'a' }, { _id: 'b' }),
      PlaylistActions.setActivePlaylist({ playlistId: 'a' }),
      PlaylistActions.removePlaylist({ playlistId: 'a' }),
    );
    // Removing b instead would have left a selected.
    expect(selectActivePlaylistId(state)).toBeNull();
    expect(selectAllPlaylists(state)).toEqual([{ _id: 'b' }]);
  });

  it('takes from a refreshed list only what refreshing changes', () => {
    const state = stateAfter(
      loaded({ _id: 'a', title: 'New title', favorites: ['x'], epgUrls: ['gone'], count: 1 }),
      PlaylistActions.updateManyPlaylists({
        playlists: [
          { _id: 'a', title: 'Old title', favorites: ['new address of x'], count: 2, updateDate: 5 },
          { _id: 'deleted', count: 9 },
        ],
      }),
    );
    // The title stays, favourites and count are taken over, and epgUrls goes because the refreshed
    // record has none. The unknown id is not added to the list.
    expect(selectAllPlaylists(state)).toEqual([
      { _id: 'a', title: 'New title', favorites: ['new address of x'], count: 2, updateDate: 5 },
    ]);
  });
});

describe('favourites', () => {
  it('belong to the active source alone', () => {
    const toggle = FavoritesActions.updateFavorites({ channel: news });
    const active = [loaded({ _id: 'a' }), PlaylistActions.setActivePlaylist({ playlistId: 'a' })];
    expect(selectActivePlaylistFavorites(stateAfter(...active, toggle))).toEqual([news.url]);
    // The second toggle undoes the first.
    expect(selectActivePlaylistFavorites(stateAfter(...active, toggle, toggle))).toEqual([]);
    // With no source selected, the toggle changes no record, even though there is only one.
    expect(selectAllPlaylists(stateAfter(loaded({ _id: 'a' }), toggle))).toEqual([{ _id: 'a' }]);
  });
});
