/*
 * Holds the list of sources, the selected one, the channels of the open list and the kinds to
 * show. Changes are applied at once, before anything is written; the effects put a record back
 * with playlistAdded when storing fails. The selection is kept as an id apart from the list, so it
 * can be set before loading and outlasts a reload. Changes to a single record go through
 * changePlaylist, and those to favourites reach it through changeFavorites with the selected id.
 */
import { createReducer, on } from '@ngrx/store';
import type { M3uChannel, Playlist, PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import { withFavoriteChannel } from '../records/playlist-lists';
import { applyPlaylistPatch } from '../records/playlist-patch';
import { ChannelActions, FavoritesActions, FilterActions, PlaylistActions } from './playlist.actions';

export interface PlaylistState {
  /** In the order of adding. */
  playlists: PlaylistMeta[];
  /** Empty for none; may name a source that is not loaded yet. */
  selectedId: string;
  /**
   * Stays false after a failed load, so it is playlistsLoadFailure that tells a failure from a
   * load still running.
   */
  allPlaylistsLoaded: boolean;
  /** The key of the text that says why the last load failed. */
  playlistsLoadFailure: string | null;
  selectedFilters: SourceType[];
  /** Those of the open M3U list. */
  channels: M3uChannel[];
  /**
   * Setting the channels also ends the loading, without a separate action.
   */
  channelsLoading: boolean;
}

const initialState: PlaylistState = {
  playlists: [],
  selectedId: '',
  allPlaylistsLoaded: false,
  playlistsLoadFailure: null,
  selectedFilters: ['m3u', 'xtream', 'stalker'],
  channels: [],
  channelsLoading: false,
};

/** What reading a list again changes in its record; the rest is the user's. */
const REFRESHED_FIELDS = [
  'count',
  'updateDate',
  'epgUrls',
  'detectedEpgUrls',
  'manualEpgUrls',
  'disabledEpgUrls',
  // They follow channels whose address has changed.
  'favorites',
  'recentlyViewed',
] as const satisfies (keyof PlaylistMeta)[];

/**
 * Starting a load keeps the old records and resets only the flags. Adding replaces a record with
 * the same id in its place and appends it otherwise, so ids stay unique when a source is brought
 * back.
 */
export const playlistReducer = createReducer<PlaylistState>(
  initialState,

  on(PlaylistActions.loadPlaylists, (state) => ({
    ...state,
    allPlaylistsLoaded: false,
    playlistsLoadFailure: null,
  })),
  on(PlaylistActions.loadPlaylistsSuccess, (state, { playlists }) => ({
    ...state,
    playlists,
    allPlaylistsLoaded: true,
    playlistsLoadFailure: null,
  })),
  on(PlaylistActions.loadPlaylistsFailure, (state, { reason }) => ({
    ...state,
    playlistsLoadFailure: reason,
  })),
  on(PlaylistActions.playlistAdded, (state, { playlist }) => ({
    ...state,
    playlists: state.playlists.some(({ _id }) => _id === playlist._id)
      ? state.playlists.map((other) => (other._id === playlist._id ? playlist : other))
      : [...state.playlists, playlist],
  })),
  on(PlaylistActions.updateManyPlaylists, (state, { playlists }) => {
    // Looked up by id while going through the present list, so the order stays and a source
    // deleted during the refresh does not return.
    const refreshed = new Map(playlists.map((playlist) => [playlist._id, playlist]));
    return {
      ...state,
      playlists: state.playlists.map((playlist) => {
        const changes = refreshed.get(playlist._id);
        if (!changes) return playlist;
        // A field that the refreshed record lacks is passed on as undefined rather than left out,
        // so an old value goes too: epgUrls ['gone'] does not survive a refresh without epgUrls.
        const fields = REFRESHED_FIELDS.map((field) => [field, changes[field]]);
        return applyPlaylistPatch(playlist, { _id: playlist._id, ...Object.fromEntries(fields) });
      }),
    };
  }),
  on(PlaylistActions.updatePlaylistMeta, (state, { playlist: patch }) =>
    changePlaylist(state, patch._id, (playlist) => applyPlaylistPatch(playlist, patch)),
  ),
  on(PlaylistActions.setActivePlaylist, (state, { playlistId }) => ({ ...state, selectedId: playlistId })),
  on(PlaylistActions.removePlaylist, PlaylistActions.playlistRemovalCommitted, (state, { playlistId }) => ({
    ...state,
    playlists: state.playlists.filter(({ _id }) => _id !== playlistId),
    selectedId: state.selectedId === playlistId ? '' : state.selectedId,
  })),
  on(PlaylistActions.removeAllPlaylists, (state) => ({ ...state, playlists: [], selectedId: '' })),

  on(ChannelActions.setChannelsLoading, (state, { loading }) => ({ ...state, channelsLoading: loading })),
  on(ChannelActions.setChannels, (state, { channels }) => ({ ...state, channels, channelsLoading: false })),
  on(FavoritesActions.updateFavorites, (state, { channel }) =>
    changeFavorites(state, (favorites) =>
      withFavoriteChannel(favorites, channel, !favorites.includes(channel.url)),
    ),
  ),
  on(FavoritesActions.setFavorites, FavoritesActions.hydrateFavorites, (state, { channelIds }) =>
    changeFavorites(state, () => channelIds),
  ),

  on(FilterActions.setSelectedFilters, (state, { selectedFilters }) => ({ ...state, selectedFilters })),
);

/**
 * Applies a change to one record and leaves the other records as the same objects, so what depends
 * on them sees no change.
 */
function changePlaylist(
  state: PlaylistState,
  id: string,
  change: (playlist: PlaylistMeta) => PlaylistMeta,
): PlaylistState {
  // An unknown id gives back the same state object, so selectors do not compute anew. This also
  // covers favourites toggled while no source is selected.
  if (!state.playlists.some(({ _id }) => _id === id)) return state;
  return {
    ...state,
    playlists: state.playlists.map((playlist) => (playlist._id === id ? change(playlist) : playlist)),
  };
}

/**
 * The change gets an empty list when the record has no favourites yet, so callers need not check
 * for that. What it returns replaces the whole list.
 */
function changeFavorites(
  state: PlaylistState,
  change: (favorites: NonNullable<Playlist['favorites']>) => Playlist['favorites'],
): PlaylistState {
  return changePlaylist(state, state.selectedId, (playlist) => ({
    ...playlist,
    favorites: change(playlist.favorites ?? []),
  }));
}
