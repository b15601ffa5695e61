/*
 * Turns a source into a playlist record and writes it to the two browser stores. Downloading and
 * parsing come first; only then is the write lock of that playlist taken and a transaction opened,
 * since an IndexedDB transaction closes by itself while it waits for the network. Adding stores
 * the record directly, whereas refreshing merges the new channels into what is stored at that
 * moment. Both hand back records without channels.
 */
import type { IDBPTransaction } from 'idb';
import { createM3uPlaylistRecord } from '~common/playlists/m3u-playlist-record';
import { mergeRefreshedPlaylist } from '~common/playlists/merge-refreshed-playlist';
import { parseM3u } from '~common/playlists/parse-m3u';
import type { Playlist, PlaylistMeta, RefreshOutcome } from '~common/playlists/playlist';
import { toPlaylistMeta } from '~common/playlists/playlist-kind';
import { decodeText } from '~common/text/decode-text';
import type { BrowserDatabase, BrowserStores } from '~/core/storage/browser-database';
import type { PlaylistWriteLocks } from '../records/playlist-locks';
import { requestParsedPlaylist } from './parsed-playlist-request';
import { readContent, writeContent } from './playlist-content';
import type { NewM3uSource, PlaylistRefresh } from './playlist-storage';
import { toFailureRecord } from './worker-answer';

// No Angular here: this runs in a worker.

/** Takes M3U lists into the browser's database: reads them, and stores record and channels. */
export class M3uIntake {
  constructor(
    private readonly database: BrowserDatabase,
    private readonly locks: PlaylistWriteLocks,
    /** The web backend, which may ask what a page may not. */
    private readonly backendUrl: string,
  ) {}

  async add(source: NewM3uSource): Promise<PlaylistMeta> {
    const record = await this.readSource(source);
    await this.locks.write(record._id, () => this.database.change(STORES, (stores) => store(stores, record)));
    return toPlaylistMeta(record);
  }

  async refresh(playlists: PlaylistMeta[]): Promise<PlaylistRefresh> {
    const refresh: PlaylistRefresh = { playlists: [], outcomes: [] };
    for (const playlist of playlists) {
      const { _id: playlistId, title = '' } = playlist;
      // Every list gets its outcome before any work on it, which keeps the outcomes in the order
      // of the request. The object is changed later in place, and `skipped` stays when
      // `refreshOne` gives nothing.
      const outcome: RefreshOutcome = { playlistId, title, status: 'skipped' };
      refresh.outcomes.push(outcome);
      try {
        const updated = await this.refreshOne(playlist);
        if (!updated) continue;
        refresh.playlists.push(updated);
        outcome.status = 'updated';
      } catch (error) {
        // The message is left out of the outcome; the status and code remain where they are known.
        const { message: _message, ...failure } = toFailureRecord(error);
        outcome.status = 'failed';
        outcome.failure = failure;
      }
    }
    return refresh;
  }

  /** The stored record with the new channels; undefined when there is no address, or no such source any more. */
  private async refreshOne({ _id, url, userAgent }: PlaylistMeta): Promise<PlaylistMeta | undefined> {
    if (!url) return undefined;
    const refreshed = await requestParsedPlaylist(this.backendUrl, { url, userAgent });
    return this.locks.write(_id, () =>
      this.database.change(STORES, async (stores) => {
        // Read again inside the lock, because the record may have changed during the download. If
        // it was deleted meanwhile, nothing is written, so a refresh does not bring it back.
        const stored = await stores.objectStore('playlists').get(_id);
        if (!stored) return undefined;
        const playlist = await readContent(stores.objectStore('playlist-content'), _id);
        const merged = mergeRefreshedPlaylist(stored, playlist?.items ?? [], refreshed);
        // Uses the stores of the running transaction, so the merged record and its channels are
        // saved together or not at all.
        await store(stores, merged);
        return toPlaylistMeta(merged);
      }),
    );
  }

  private async readSource(source: NewM3uSource): Promise<Playlist> {
    if ('url' in source) {
      const record = await requestParsedPlaylist(this.backendUrl, source);
      // `||` also passes over a title of spaces, which trims to an empty string and gives way to
      // the title from the backend.
      const title = source.title?.trim() || record.title;
      // The user agent is kept in the record because `refreshOne` sends it again with the next
      // request.
      return { ...record, title, filename: title, ...(source.userAgent && { userAgent: source.userAgent }) };
    }
    if ('filePath' in source) throw new Error('A browser reads no paths');
    const text = 'text' in source ? source.text : decodeText(new Uint8Array(await source.file.arrayBuffer()));
    return createM3uPlaylistRecord(source.title, parseM3u(text), '', 'TEXT');
  }
}

/**
 * The tuple type keeps the literal store names, from which the transaction type in `store` is
 * made.
 */
const STORES: ['playlists', 'playlist-content'] = ['playlists', 'playlist-content'];

async function store(
  stores: IDBPTransaction<BrowserStores, typeof STORES, 'readwrite'>,
  record: Playlist,
): Promise<void> {
  await stores.objectStore('playlists').put(toPlaylistMeta(record));
  // A record without `playlist` leaves the stored channels untouched. One with an empty channel
  // list clears them.
  if (record.playlist) {
    await writeContent(stores.objectStore('playlist-content'), record._id, record.playlist);
  }
}
