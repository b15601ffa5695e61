import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import { sourceTypeOf } from '../../../common/playlists/playlist-kind.ts';
import type { PlaylistChanges, PlaylistMeta } from '../../../common/playlists/playlist.ts';
import type { XtreamPlaylistRecord } from '../../../common/portals/xtream-records.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { changeRecord, insertRecord, readRecord, withChanges } from './stored-record.ts';

/** The account of a source, as the catalogue's callers know it, is a view of the source's one record. */
export const sourceConnectionOperations = {
  read: {
    dbGetPlaylist(database, id) {
      const record = readRecord(database, id);
      return record && sourceTypeOf(record) !== 'm3u' ? toConnection(record) : null;
    },
  },

  write: {
    dbCreatePlaylist: (database, row) =>
      database.transaction(() => {
        const given = fromConnection(row);
        const stored = readRecord(database, row.id);
        if (stored) changeRecord(database, { ...given, ...stored });
        else
          insertRecord(database, withChanges({ _id: row.id, importDate: new Date().toISOString() }, given));
        return SUCCESS;
      }),

    dbUpdatePlaylist(database, id, { name, username, password, serverUrl, lastUpdated }) {
      const updateDate = lastUpdated === undefined ? undefined : Date.parse(lastUpdated);
      const changes = { _id: id, title: name, username, password, serverUrl, updateDate };
      return { success: database.transaction(() => changeRecord(database, changes)) };
    },

    dbSetPlaylistServerTimezone: (database, id, { serverUrl, username, password }, zone) =>
      database.transaction(() => {
        const stored = readRecord(database, id);
        const isSameAccount =
          stored?.serverUrl === serverUrl && stored.username === username && stored.password === password;
        return { success: isSameAccount && changeRecord(database, { _id: id, serverTimezone: zone }) };
      }),
  },
} satisfies OperationsByThread<CatalogueOperations>;

function toConnection(record: PlaylistMeta): XtreamPlaylistRecord {
  const { _id: id, title, filename, updateDate, userAgent, referrer, origin } = record;
  const shared = { id, name: title || filename || '', title, updateDate, userAgent, referrer, origin };
  if (sourceTypeOf(record) === 'stalker') {
    return { ...shared, type: 'stalker', url: record.portalUrl, macAddress: record.macAddress };
  }
  const { serverUrl, username, password, serverTimezone } = record;
  return { ...shared, type: 'xtream', serverUrl, username, password, serverTimezone };
}

function fromConnection(row: XtreamPlaylistRecord): PlaylistChanges {
  const { id, name, updateDate, userAgent, referrer, origin } = row;
  const shared = { _id: id, title: name, updateDate, userAgent, referrer, origin };
  if (row.type === 'stalker') return { ...shared, portalUrl: row.url, macAddress: row.macAddress };
  const { serverUrl, username, password, serverTimezone } = row;
  return { ...shared, serverUrl, username, password, serverTimezone };
}
