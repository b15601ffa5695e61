import type { M3uChannel, Playlist } from '~common/playlists/playlist';

export const GLOBAL_FAVORITES_ID = 'global-favorites';

/** The favourite channels of all M3U lists, in the form of a list of their own. It is stored nowhere. */
export function buildGlobalFavoritesPlaylist(channels: M3uChannel[]): Playlist {
  return {
    _id: GLOBAL_FAVORITES_ID,
    filename: 'Global favorites',
    count: channels.length,
    favorites: channels.map(({ url }) => url),
    playlist: { header: { attrs: {}, raw: '' }, items: channels },
  };
}
