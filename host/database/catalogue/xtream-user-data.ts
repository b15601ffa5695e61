import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import type { CategoryType, ContentType, ParkedItem } from '../../../common/portals/xtream-records.ts';
import type { Database } from '../database.ts';
import { SUCCESS, inSteps } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { deleteContent } from '../sources/source-records.ts';
import { playlistNumber } from '../sources/stored-record.ts';
import { CONTENT_TYPES } from './content-types.ts';

/**
 * What the user made of a catalogue stays in its tables during a refresh, so a crash loses nothing of it.
 * Pages keep a copy all the same, and bring it back at the end.
 */
export const userDataOperations = {
  write: {
    *dbDeleteXtreamContent(database, playlistId) {
      const playlist = playlistNumber(database, playlistId);
      return yield* database.transactionInSteps(function* () {
        const userData = {
          hiddenCategories: hiddenCategories(database, playlist),
          favorites: favorites(database, playlist),
          recentlyViewed: recentItems(database, playlist),
        };
        // Else the next start would take the half import after a crash for a whole one.
        database.run`DELETE FROM app_state WHERE key IN (
          SELECT ${`xtream-import-status:${playlistId}:`} || value FROM json_each('["live", "movie", "series"]'))`;
        yield* deleteContent(database, playlist);
        const total = database.run`DELETE FROM categories WHERE playlist = ${playlist}`;
        yield { phase: 'deleting-categories', current: total, total };
        return userData;
      });
    },

    *dbRestoreXtreamUserData(database, playlistId, favorites, recentlyViewed) {
      const playlist = playlistNumber(database, playlistId);
      yield* database.transactionInSteps(function* () {
        const now = new Date().toISOString();
        let current = 0;
        for (const step of inSteps(favorites)) {
          for (const { contentType, xtreamId, addedAt, position, backdropUrl } of step) {
            database.run`
              INSERT OR IGNORE INTO favorites (playlist, type, xtream_id, added_at, position, backdrop_url)
              VALUES (${playlist}, ${contentType}, ${xtreamId}, ${addedAt ?? now}, ${position}, ${backdropUrl})`;
          }
          current += step.length;
          yield { phase: 'restoring-favorites', current, total: favorites.length };
        }
        current = 0;
        for (const step of inSteps(recentlyViewed)) {
          for (const { contentType, xtreamId, viewedAt, backdropUrl } of step) {
            database.run`
              INSERT OR IGNORE INTO recent_items (playlist, type, xtream_id, viewed_at, backdrop_url)
              VALUES (${playlist}, ${contentType}, ${xtreamId}, ${viewedAt ?? now}, ${backdropUrl})`;
          }
          current += step.length;
          yield { phase: 'restoring-recently-viewed', current, total: recentlyViewed.length };
        }
      });
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<CatalogueOperations>;

const CATEGORY_TYPES = Object.fromEntries(
  Object.entries(CONTENT_TYPES).map(([categoryType, contentType]) => [contentType, categoryType]),
) as Record<ContentType, CategoryType>;

function hiddenCategories(database: Database, playlist: number) {
  return database.all<{ type: ContentType; xtreamId: number }>`
      SELECT type, xtream_id AS xtreamId FROM hidden_categories WHERE playlist = ${playlist}`.map(
    ({ type, xtreamId }) => ({ categoryType: CATEGORY_TYPES[type], xtreamId }),
  );
}

function favorites(database: Database, playlist: number): ParkedItem[] {
  return database.all<ParkedItem>`
      SELECT type AS contentType, xtream_id AS xtreamId, added_at AS addedAt, position, backdrop_url AS backdropUrl
      FROM favorites WHERE playlist = ${playlist}`.map(withoutNulls);
}

function recentItems(database: Database, playlist: number): ParkedItem[] {
  return database.all<ParkedItem>`
      SELECT type AS contentType, xtream_id AS xtreamId, viewed_at AS viewedAt, backdrop_url AS backdropUrl
      FROM recent_items WHERE playlist = ${playlist}`.map(withoutNulls);
}

function withoutNulls(item: ParkedItem): ParkedItem {
  return Object.fromEntries(
    Object.entries(item).filter(([, value]) => value !== null),
  ) as unknown as ParkedItem;
}
