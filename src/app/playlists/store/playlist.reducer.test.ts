import type { Action } from '@ngrx/store';
import { describe, expect, it } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { ChannelActions, EpgActions, FavoritesActions, PlaylistActions } from './playlist.actions';
import { playlistReducer, type PlaylistState } from './playlist.reducer';
import {
  selectActiveChannel,
  selectActiveEpgProgram,
  selectActivePlaybackUrl,
  selectActivePlaylist,
  selectActivePlaylistFavorites,
  selectActivePlaylistId,
  selectAllPlaylists,
  selectCurrentEpgProgram,
} from './playlist.selectors';

const news = { id: 'uuid', url: 'http://tv/news', epgParams: '' } as M3uChannel;
const program = { title: 'Evening news' } as EpgProgram;

function stateAfter(...actions: Action[]): { playlistState: PlaylistState } {
  return { playlistState: actions.reduce<PlaylistState | undefined>(playlistReducer, undefined)! };
}

const loaded = (...playlists: PlaylistMeta[]): Action => PlaylistActions.loadPlaylistsSuccess({ playlists });

describe('list of sources', () => {
  it('knows the active source before the list is loaded', () => {
    const activated = PlaylistActions.setActivePlaylist({ playlistId: 'b' });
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
    expect(selectActivePlaylistFavorites(stateAfter(...active, toggle, toggle))).toEqual([]);
    expect(selectAllPlaylists(stateAfter(loaded({ _id: 'a' }), toggle))).toEqual([{ _id: 'a' }]);
  });
});

describe('programme of the active channel', () => {
  const watching = [
    ChannelActions.setActiveChannelSuccess({ channel: news }),
    EpgActions.setCurrentEpgProgram({ program }),
    EpgActions.setActivePlaybackUrl({ url: 'http://tv/archive', program }),
  ];

  it.each<[string, Action, EpgProgram | null]>([
    ['another channel', ChannelActions.setActiveChannelSuccess({ channel: news }), null],
    ['no channel', ChannelActions.resetActiveChannel(), null],
    ['no programme', EpgActions.resetActiveEpgProgram(), null],
    ['going live', EpgActions.returnToLivePlayback(), program],
  ])('ends with %s', (_, action, current) => {
    const state = stateAfter(...watching, action);
    expect(selectActivePlaybackUrl(state)).toBeNull();
    expect(selectActiveEpgProgram(state)).toBeNull();
    expect(selectCurrentEpgProgram(state)).toBe(current);
  });

  it('changes nothing when there is none', () => {
    const live = stateAfter(ChannelActions.setActiveChannelSuccess({ channel: news })).playlistState;
    expect(playlistReducer(live, EpgActions.resetActiveEpgProgram())).toBe(live);
    expect(playlistReducer(live, EpgActions.returnToLivePlayback())).toBe(live);
    expect(selectActiveChannel({ playlistState: live })).toEqual(news);
  });
});
