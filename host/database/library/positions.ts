import type { PositionOperations } from '../../../common/bridge/library-operations.ts';
import type { PlaybackPosition } from '../../../common/players/player-records.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { playlistNumber } from '../sources/stored-record.ts';

export const positionOperations = {
  read: {
    dbGetPlaybackPosition: (database, playlistId, contentXtreamId, contentType) => {
      const found = database.first<{ position: string }>`
        SELECT position FROM playback_positions
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId})
          AND content_type = ${contentType} AND xtream_id = ${contentXtreamId}`;
      return found ? (JSON.parse(found.position) as PlaybackPosition) : null;
    },

    dbGetSeriesPlaybackPositions: (database, playlistId, seriesXtreamId) =>
      database.jsonList<PlaybackPosition>`
        SELECT position AS json FROM playback_positions
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND series_id = ${seriesXtreamId}
        ORDER BY updated_at DESC`,

    dbGetAllPlaybackPositions: (database, playlistId) =>
      database.jsonList<PlaybackPosition>`
        SELECT position AS json FROM playback_positions
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) ORDER BY updated_at DESC`,
  },

  write: {
    dbSavePlaybackPosition: (database, playlistId, position) =>
      savePositions(database, playlistId, [position]),
    dbSavePlaybackPositionsBatch: savePositions,

    dbClearPlaybackPosition: (database, playlistId, contentXtreamId, contentType) =>
      clearPositions(database, playlistId, [{ contentXtreamId, contentType }]),
    dbClearPlaybackPositionsBatch: clearPositions,
  },
} satisfies OperationsByThread<PositionOperations>;

function savePositions(database: Database, playlistId: string, positions: PlaybackPosition[]) {
  return database.transaction(() => {
    const playlist = playlistNumber(database, playlistId);
    for (const given of positions) {
      const position = { ...given, playlistId, updatedAt: given.updatedAt ?? new Date().toISOString() };
      database.run`
        INSERT INTO playback_positions (playlist, content_type, xtream_id, series_id, updated_at, position)
        VALUES (${playlist}, ${position.contentType}, ${position.contentXtreamId}, ${position.seriesXtreamId},
          ${position.updatedAt}, ${position})
        ON CONFLICT DO UPDATE SET series_id = excluded.series_id, updated_at = excluded.updated_at,
          position = excluded.position`;
    }
    return SUCCESS;
  });
}

function clearPositions(
  database: Database,
  playlistId: string,
  items: Pick<PlaybackPosition, 'contentXtreamId' | 'contentType'>[],
) {
  database.run`
    DELETE FROM playback_positions
    WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND (content_type, xtream_id) IN (
      SELECT value ->> 'contentType', value ->> 'contentXtreamId' FROM json_each(${items}))`;
  return SUCCESS;
}
