import type { IsoText } from './iso-text.ts';
import type { PortalItemEntry } from './playlists/playlist.ts';
import type { ContentType } from './portals/xtream-records.ts';

/** A recently viewed, favourite or newly added title of any source. */
export interface GlobalActivityItem {
  /** Identity within the source; for M3U a channel's id or address. */
  id: string | number;
  title: string;
  type: ContentType;
  playlist_id: string;
  playlist_name: string;
  source: 'xtream' | 'stalker' | 'm3u';
  /** Recently viewed titles; empty when not known. */
  viewed_at?: IsoText;
  /** Favourites and newly added titles. */
  added_at?: IsoText;
  category_id: string | number;
  /** Xtream: the provider's id; else as `id`. */
  xtream_id: string | number;
  poster_url?: string;
  backdrop_url?: string;
  tmdb_id?: number;
  release_year?: number;
  original_title?: string;
  /** M3U: the key of the channel in the guide. */
  epg_lookup_key?: string;
  /** Stalker: the stored item. */
  stalker_item?: PortalItemEntry;
  /** Wins over `type`: a series of a Stalker portal may be filed among the films. */
  watch_kind?: 'movie' | 'series';
}
