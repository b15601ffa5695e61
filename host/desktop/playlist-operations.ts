/*
 * Turns M3U playlists from a web address, a local file or pasted text into one form of finished
 * bytes, which comes from the parse thread. An import or refresh passes those bytes on to the
 * database, whose answer is the playlist's record; opening by address skips the database and gives
 * the bytes straight to the caller. Automatic updates run through the same refresh step, with a
 * few sources in progress at a time and one outcome noted per source.
 */
import { readFile } from 'node:fs/promises';
import { basename } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { EpgTrustOptions } from '../../common/bridge/bridge-records.ts';
import type { PlaylistFileOperations } from '../../common/bridge/portal-operations.ts';
import type { PlaylistMeta, RefreshOutcome } from '../../common/playlists/playlist.ts';
import { sanitizePlaylistTitle } from '../../common/text/plain-text.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import type { AddressRules } from '../net/address-rules.ts';
import type { RequestLimits } from '../net/guarded-request.ts';
import { fetchPlaylist, readPlaylist } from '../net/playlist-request.ts';
import type { PlaylistRequest } from '../net/playlist-request.ts';
import type { ParseThread } from '../threads/parse-thread.ts';
import { toPlainError } from '../threads/plain-error.ts';
import { FinishedJson } from './bridge/host-operation.ts';
import type { HostOperations } from './bridge/host-operation.ts';

export interface PlaylistParts {
  database: DatabaseThreads;
  parseThread: ParseThread;
  rules: AddressRules;
  limits: RequestLimits;
}

/** Lists may be as long as a text can be in V8, and then need their time. */
const LONGEST_LIST = { bytes: 2 ** 29, whole: 600_000 };
/** Lists that are read again at the same time. */
const REFRESHED_AT_ONCE = 3;

/** Reads M3U lists of any size and stores them; only what a page opens without keeping it goes there whole. */
export function playlistOperations({
  database,
  parseThread,
  rules,
  limits,
}: PlaylistParts): HostOperations<Omit<PlaylistFileOperations, 'getPathForFile'>> {
  // LONGEST_LIST is spread last, so its two limits replace the general ones of the same name.
  const fetchList = (list: PlaylistRequest, { trustedInsecureTlsHosts: trustedTlsHosts }: EpgTrustOptions) =>
    fetchPlaylist(list, { parseThread, rules, limits: { ...limits, ...LONGEST_LIST }, trustedTlsHosts });

  // The file's name becomes the title only when the caller gives none; a given title is used as it
  // is.
  const readList = async (path: string, title = sanitizePlaylistTitle(basename(path))) =>
    readPlaylist(parseThread, { bytes: await readFile(path), title, source: path, kind: 'FILE' });

  async function refresh(source: PlaylistMeta, trust: EpgTrustOptions): Promise<PlaylistMeta | null> {
    const { _id, url, filePath } = source;
    // A playlist with neither address nor path, such as one from pasted text, has nothing to be
    // read from again. The null ends up as the outcome 'skipped'.
    if (!url && !filePath) return null;
    // The address wins when a playlist has both.
    const list = url ? await fetchList({ ...source, url }, trust) : await readList(filePath ?? '');
    return database.ask('refreshM3uPlaylist', _id, list);
  }

  return {
    async importPlaylist(source, trust) {
      let list: Uint8Array;
      if ('url' in source) list = await fetchList(source, trust);
      else if ('filePath' in source) list = await readList(source.filePath, source.title);
      else {
        const bytes = new TextEncoder().encode(source.text);
        list = await readPlaylist(parseThread, { bytes, title: source.title, source: '', kind: 'TEXT' });
      }
      return database.ask('storeM3uPlaylist', list);
    },

    async fetchPlaylistByUrl({ url, userAgent }, trust) {
      // URL.parse gives null for text that is no address instead of throwing, so such text goes on
      // to fetchList.
      const isFile = URL.parse(url)?.protocol === 'file:';
      return new FinishedJson(
        await (isFile ? readList(fileURLToPath(url)) : fetchList({ url, userAgent }, trust)),
      );
    },

    async autoUpdatePlaylists(sources, trust) {
      const playlists: PlaylistMeta[] = [];
      const outcomes: RefreshOutcome[] = [];
      // The workers share this one iterator, so each source is taken once, by whichever worker is
      // free next.
      const waiting = sources.entries();
      async function refreshNext(): Promise<void> {
        for (const [index, source] of waiting) {
          const { _id: playlistId, title = '' } = source;
          try {
            const playlist = await refresh(source, trust);
            // Playlists are in the order in which they finish, while outcomes keep the order of
            // the sources through their index.
            if (playlist) playlists.push(playlist);
            outcomes[index] = { playlistId, title, status: playlist ? 'updated' : 'skipped' };
          } catch (error) {
            // Caught per source, so one failure neither stops its worker nor makes Promise.all
            // reject.
            const { status, code } = toPlainError(error);
            outcomes[index] = { playlistId, title, status: 'failed', failure: { status, code } };
          }
        }
      }
      await Promise.all(Array.from({ length: REFRESHED_AT_ONCE }, refreshNext));
      return { playlists, outcomes };
    },
  };
}
