import { createActionGroup, emptyProps, props } from '@ngrx/store';
import type { M3uChannel, Playlist, PlaylistMeta } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import type { PlaylistPatch } from '../records/playlist-patch';

/** The list of sources. */
export const PlaylistActions = createActionGroup({
  source: 'Playlists',
  events: {
    /** Shows the start-up screen until the list is there. */
    'Load Playlists': emptyProps(),
    'Load Playlists Success': props<{ playlists: PlaylistMeta[] }>(),
    /** With the key of the text that says why. */
    'Load Playlists Failure': props<{ reason: string }>(),
    /** A source that is stored already. */
    'Playlist Added': props<{ playlist: PlaylistMeta }>(),
    /** Sources whose channels were read again and stored. */
    'Update Many Playlists': props<{ playlists: PlaylistMeta[] }>(),
    /** Changes fields of a source and stores them too, unless `persist` is false. */
    'Update Playlist Meta': props<{ playlist: PlaylistPatch; persist?: boolean }>(),
    'Set Active Playlist': props<{ playlistId: string }>(),
    /** Deletes a source. */
    'Remove Playlist': props<{ playlistId: string }>(),
    /** A source that is deleted already. */
    'Playlist Removal Committed': props<{ playlistId: string }>(),
    /** A source that is in the list, but no longer in the storage: another window has removed it. */
    'Playlist Found Missing': props<{ playlistId: string }>(),
    /** All sources are deleted already. */
    'Remove All Playlists': emptyProps(),
    /** Shows the channels of a list that is not kept. */
    'Handle Adding Playlist By Url': props<{ playlist: Playlist; isTemporary: boolean }>(),
  },
});

/** The channels of the open M3U list. */
export const ChannelActions = createActionGroup({
  source: 'Channels',
  events: {
    'Set Channels Loading': props<{ loading: boolean }>(),
    'Set Channels': props<{ channels: M3uChannel[] }>(),
  },
});

/** Favourites of the active M3U list; channels are named by their address. */
export const FavoritesActions = createActionGroup({
  source: 'Favorites',
  events: {
    /** Adds the channel, or removes it when it is one. */
    'Update Favorites': props<{ channel: M3uChannel }>(),
    'Set Favorites': props<{ channelIds: string[] }>(),
    /** Favourites as they are stored. */
    'Hydrate Favorites': props<{ channelIds: string[] }>(),
  },
});

export const FilterActions = createActionGroup({
  source: 'Filters',
  events: {
    /** Kinds of sources to list. */
    'Set Selected Filters': props<{ selectedFilters: SourceType[] }>(),
  },
});
