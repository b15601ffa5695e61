import type { TitleOperations } from '../../../common/bridge/library-operations.ts';
import type { VodSourcePin } from '../../../common/playback-records.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { playlistNumber } from '../sources/stored-record.ts';

/** A pin is kept once under each of its keys. */
export const sourcePinOperations = {
  read: {
    dbGetVodSourcePin: (database, keys) =>
      database.first<VodSourcePin>`
        SELECT match_key AS matchKey, playlists.id AS playlistId, xtream_id AS contentId, 'xtream' AS portalType,
          updated_at AS updatedAt
        FROM json_each(${keys}) AS keys JOIN source_pins ON match_key = keys.value JOIN playlists ON number = playlist
        ORDER BY keys.key` ?? null,

    dbListVodSourcePins: (database, playlistId) =>
      database.all<VodSourcePin>`
        SELECT match_key AS matchKey, playlists.id AS playlistId, xtream_id AS contentId, 'xtream' AS portalType,
          updated_at AS updatedAt
        FROM source_pins JOIN playlists ON number = playlist WHERE playlists.id = ${playlistId} ORDER BY match_key`,
  },

  write: {
    dbSetVodSourcePin: (database, pin, staleKeys, aliases) =>
      database.transaction(() => {
        const keys = [pin.matchKey, ...aliases];
        removePins(database, [...staleKeys, ...keys]);
        const updatedAt = new Date().toISOString();
        for (const matchKey of keys) storePin(database, { ...pin, matchKey, updatedAt });
        return SUCCESS;
      }),

    dbClearVodSourcePin(database, keys) {
      removePins(database, keys);
      return SUCCESS;
    },

    dbReplaceVodSourcePins: (database, playlistId, pins) =>
      database.transaction(() => {
        database.run`DELETE FROM source_pins WHERE playlist = ${playlistNumber(database, playlistId)}`;
        for (const pin of pins) storePin(database, { ...pin, playlistId });
        return SUCCESS;
      }),
  },
} satisfies OperationsByThread<TitleOperations>;

/** A pin that the user has set meanwhile, to a copy elsewhere, is newer than one that comes back. */
function storePin(database: Database, { matchKey, playlistId, contentId, updatedAt }: VodSourcePin): void {
  database.run`
    INSERT INTO source_pins (match_key, playlist, xtream_id, updated_at)
    VALUES (${matchKey}, ${playlistNumber(database, playlistId)}, ${contentId},
      ${updatedAt ?? new Date().toISOString()})
    ON CONFLICT DO UPDATE SET playlist = excluded.playlist, xtream_id = excluded.xtream_id,
      updated_at = excluded.updated_at WHERE excluded.updated_at >= updated_at`;
}

function removePins(database: Database, keys: string[]): void {
  database.run`DELETE FROM source_pins WHERE match_key IN (SELECT value FROM json_each(${keys}))`;
}
