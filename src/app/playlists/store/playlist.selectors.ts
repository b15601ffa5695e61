import { createFeatureSelector, createSelector } from '@ngrx/store';
import type { PlaylistState } from './playlist.reducer';

const selectPlaylistState = createFeatureSelector<PlaylistState>('playlistState');

/** Every source, without its channels. */
export const selectAllPlaylists = createSelector(selectPlaylistState, (state) => state.playlists);
export const selectAllPlaylistsLoaded = createSelector(
  selectPlaylistState,
  (state) => state.allPlaylistsLoaded,
);
export const selectPlaylistsLoadFailure = createSelector(
  selectPlaylistState,
  (state) => state.playlistsLoadFailure,
);
export const selectActivePlaylistId = createSelector(
  selectPlaylistState,
  (state) => state.selectedId || null,
);
/** Null also while the list of sources is not loaded. */
export const selectActivePlaylist = createSelector(
  selectAllPlaylists,
  selectActivePlaylistId,
  (playlists, id) => playlists.find(({ _id }) => _id === id) ?? null,
);
/** Addresses of channels. */
export const selectActivePlaylistFavorites = createSelector(selectActivePlaylist, (playlist) =>
  (playlist?.favorites ?? []).filter((favorite) => typeof favorite === 'string'),
);
export const selectSelectedFilters = createSelector(selectPlaylistState, (state) => state.selectedFilters);

export const selectChannels = createSelector(selectPlaylistState, (state) => state.channels);
export const selectChannelsLoading = createSelector(selectPlaylistState, (state) => state.channelsLoading);
