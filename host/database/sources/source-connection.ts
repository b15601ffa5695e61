/*
 * Reads and changes the account side of a source in its stored record. Reading maps the record to
 * a portal connection, with null for M3U lists and unknown ids. Writing sets the time zone alone,
 * and only while the record still has the account that the caller names.
 */
import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import { sourceTypeOf } from '../../../common/playlists/playlist-kind.ts';
import type { PlaylistMeta } from '../../../common/playlists/playlist.ts';
import type { XtreamPlaylistRecord } from '../../../common/portals/xtream-records.ts';
import type { OperationsByThread } from '../operations.ts';
import { changeRecord, readRecord } from './stored-record.ts';

/** The account of a source, as the catalogue's callers know it, is a view of the source's one record. */
export const sourceConnectionOperations = {
  read: {
    dbGetPlaylist(database, id) {
      const record = readRecord(database, id);
      return record && sourceTypeOf(record) !== 'm3u' ? toConnection(record) : null;
    },
  },

  write: {
    dbSetPlaylistServerTimezone: (database, id, { serverUrl, username, password }, zone) =>
      database.transaction(() => {
        // Read and compared in the same transaction as the change, so the account can't be swapped
        // in between. With username 'ann' stored and 'bob' given, nothing is written and `success`
        // is false.
        const stored = readRecord(database, id);
        const isSameAccount =
          stored?.serverUrl === serverUrl && stored.username === username && stored.password === password;
        return { success: isSameAccount && changeRecord(database, { _id: id, serverTimezone: zone }) };
      }),
  },
} satisfies OperationsByThread<CatalogueOperations>;

function toConnection(record: PlaylistMeta): XtreamPlaylistRecord {
  const { _id: id, title, filename, portalUrl: url, macAddress } = record;
  const type = sourceTypeOf(record) === 'stalker' ? 'stalker' : 'xtream';
  // An empty title falls through to the file name: '' and 'tv' give the name 'tv', while `title`
  // stays ''.
  return { ...sharedFields(record), id, name: title || filename || '', title, type, url, macAddress };
}

function sharedFields(source: PlaylistMeta | XtreamPlaylistRecord) {
  const { updateDate, serverUrl, username, password, serverTimezone, userAgent, referrer, origin } = source;
  return { updateDate, serverUrl, username, password, serverTimezone, userAgent, referrer, origin };
}
