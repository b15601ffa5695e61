import type { EpgTrustOptions } from '~common/bridge/bridge-records';
import type {
  M3uChannel,
  M3uSource,
  Playlist,
  PlaylistMeta,
  RefreshOutcome,
} from '~common/playlists/playlist';

/** Where a new M3U list comes from, also a file that the user chose or dropped. */
export type NewM3uSource = M3uSource | { file: File; title: string };

export interface PlaylistRefresh {
  /** The records of the updated lists as they are stored now. */
  playlists: PlaylistMeta[];
  /** One for each list, in order. */
  outcomes: RefreshOutcome[];
}

export interface PlaylistReadOptions {
  /** False: nobody needs the list's own lines, which are most of it. They may be empty then. */
  raw?: boolean;
}

export interface FavoriteChannel {
  /** The channel's id or address, whichever stands among the favourites. */
  favoriteId: string;
  channel: M3uChannel;
}

/**
 * A place for the records of all sources. What it refuses reaches the caller, and the stored records are then as
 * they were. Who writes holds the locks.
 */
export abstract class PlaylistStorage {
  /** In the order of adding, without their channels. */
  abstract list(): Promise<PlaylistMeta[]>;

  /** With its channels. */
  abstract read(id: string, options?: PlaylistReadOptions): Promise<Playlist | undefined>;

  /** In the order of the list. */
  abstract favoriteChannels(id: string): Promise<FavoriteChannel[]>;

  /**
   * The channels of an M3U list as the text of a file; nothing when there are none. In pieces, since a page has no
   * room for a long list as a whole.
   */
  abstract exportM3u(id: string): Promise<Blob[]>;

  /** Stores a new portal. */
  abstract add(source: PlaylistMeta): Promise<void>;

  /**
   * Stores what the function makes of the record, and gives it back. Null where there is no such source, or when the
   * function wants no change. What others write to the record meanwhile is not lost.
   */
  abstract change(
    id: string,
    transform: (stored: PlaylistMeta) => PlaylistMeta | null,
  ): Promise<PlaylistMeta | null>;

  abstract delete(id: string): Promise<void>;

  abstract deleteAll(): Promise<void>;

  /**
   * Reads and stores a new M3U list without holding up the page. Rejects with an error that carries the `status` and
   * `code` where they are known; the status 422 says that there is no channel.
   */
  abstract importM3u(source: NewM3uSource, trust: EpgTrustOptions): Promise<PlaylistMeta>;

  /** Reads stored M3U lists again; likewise. One that fails does not stop the others. */
  abstract refreshM3u(playlists: PlaylistMeta[], trust: EpgTrustOptions): Promise<PlaylistRefresh>;
}
