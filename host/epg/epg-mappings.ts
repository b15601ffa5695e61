import type { GuideOperations } from '../../common/bridge/guide-operations.ts';
import type { Database } from '../database/database.ts';
import { SUCCESS } from '../database/operations.ts';
import type { OperationsByThread } from '../database/operations.ts';

export const epgMappingOperations = {
  read: {
    getEpgMapping: (database, channelKey) =>
      database.first<{ epgChannelId: string }>`
        SELECT epg_channel_id AS epgChannelId FROM epg_mappings WHERE channel_key = ${channelKey}` ?? null,

    getEpgMappingsBatch(database, channelKeys) {
      const mapped = mappedChannels(database, channelKeys);
      return Object.fromEntries(channelKeys.map((key) => [key, mapped.get(key) ?? null]));
    },
  },

  write: {
    setEpgMapping(database, channelKey, epgChannelId, playlistId?: string) {
      database.run`
        INSERT INTO epg_mappings (channel_key, epg_channel_id, playlist_id)
        VALUES (${channelKey}, ${epgChannelId}, ${playlistId})
        ON CONFLICT DO UPDATE SET epg_channel_id = excluded.epg_channel_id, playlist_id = excluded.playlist_id`;
      return SUCCESS;
    },

    deleteEpgMapping(database, channelKey) {
      database.run`DELETE FROM epg_mappings WHERE channel_key = ${channelKey}`;
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<GuideOperations>;

/** The guide channels that the user chose for these keys. */
export function mappedChannels(database: Database, channelKeys: readonly string[]): Map<string, string> {
  const mappings = database.all<{ key: string; id: string }>`
    SELECT channel_key AS key, epg_channel_id AS id FROM epg_mappings
    WHERE channel_key IN (SELECT value FROM json_each(${channelKeys}))`;
  return new Map(mappings.map(({ key, id }) => [key, id]));
}
