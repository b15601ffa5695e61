import type { ParentalLockMap } from '../../../common/bridge/bridge-records.ts';
import type { ParentalLockOperations } from '../../../common/bridge/library-operations.ts';
import type { CategoryType, ContentType } from '../../../common/portals/xtream-records.ts';
import { CONTENT_TYPES } from '../catalogue/content-types.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { writeHostValue } from './kept-values.ts';

/** Queries leave out what stands in the views `withheld_…`. */
export const parentalLockOperations = {
  write: {
    dbSetParentalLockState: (database, { active, locks }) =>
      database.transaction(() => {
        writeHostValue(database, 'parentalLockActive', active);
        if (locks) replaceLocks(database, locks);
        return SUCCESS;
      }),
  },
} satisfies OperationsByThread<ParentalLockOperations>;

function replaceLocks(database: Database, { playlists }: ParentalLockMap): void {
  database.run`DELETE FROM locked_categories`;
  database.run`DELETE FROM locked_groups`;
  const sources = database.all<{ number: number; id: string }>`SELECT number, id FROM playlists`;
  for (const { number, id } of sources) {
    const { xtream = {}, m3u = [] } = playlists[id] ?? {};
    for (const type of Object.keys(xtream) as CategoryType[]) {
      lockCategories(database, number, CONTENT_TYPES[type], xtream[type] ?? []);
    }
    database.run`INSERT OR IGNORE INTO locked_groups SELECT ${number}, value FROM json_each(${m3u})`;
  }
}

/** Replaces the locks of one source and type. */
export function lockCategories(
  database: Database,
  playlist: number,
  type: ContentType,
  xtreamIds: number[],
): void {
  database.run`DELETE FROM locked_categories WHERE playlist = ${playlist} AND type = ${type}`;
  database.run`
    INSERT OR IGNORE INTO locked_categories SELECT ${playlist}, ${type}, value FROM json_each(${xtreamIds})`;
}
