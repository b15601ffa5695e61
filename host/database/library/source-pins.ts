/*
 * Remembers which source's copy of a title was chosen, as one row for each key the title is known
 * by. Reading tries the keys in the order given: `json_each` numbers them by index, and the first
 * row after sorting wins.
 */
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
  },

  write: {
    dbSetVodSourcePin: (database, { matchKey, playlistId, contentId }, staleKeys, aliases) =>
      database.transaction(() => {
        // Comes before the insert, so a key that is both stale and an alias ends up stored.
        // Sharing one transaction, neither step takes effect without the other.
        removePins(database, staleKeys);
        // A key that already has a pin gets the new source, title and date.
        database.run`
          INSERT OR REPLACE INTO source_pins (match_key, playlist, xtream_id, updated_at)
          SELECT value, ${playlistNumber(database, playlistId)}, ${contentId}, ${new Date().toISOString()}
          FROM json_each(${[matchKey, ...aliases]})`;
        return SUCCESS;
      }),

    dbClearVodSourcePin(database, keys) {
      removePins(database, keys);
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<TitleOperations>;

/**
 * Keys without a pin are passed over, and an empty list removes nothing.
 */
function removePins(database: Database, keys: string[]): void {
  database.run`DELETE FROM source_pins WHERE match_key IN (SELECT value FROM json_each(${keys}))`;
}
