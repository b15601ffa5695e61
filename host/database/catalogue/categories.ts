/*
 * Reads an account's categories with their marks, changes which are hidden, and takes in the
 * provider's list at an import. The hidden mark is stored under playlist, type and the provider's
 * id, not under the row id, so it outlasts a category that an import deletes and a later one
 * brings back. Reads add the marks as columns of 0 and 1, which become booleans on the way out.
 */
import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import type { CategoryType, ContentType, XtreamCategoryRow } from '../../../common/portals/xtream-records.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';
import { CONTENT_TYPES } from './content-types.ts';

export const categoryOperations = {
  read: {
    dbGetCategories: (database, playlistId, type) =>
      readCategories(database, playlistId, type)
        .filter(({ hidden, withheld }) => !hidden && !withheld)
        .map(toRow),

    // Hidden categories stay in and carry their mark, so a page can offer to show them again.
    dbGetAllCategories: (database, playlistId, type) => readCategories(database, playlistId, type).map(toRow),
  },

  write: {
    dbUpdateCategoryVisibility(database, categoryIds, hidden) {
      // Callers know row ids, so both branches look up the lasting key first. Hiding twice changes
      // nothing, and an unknown id has no effect.
      if (hidden) {
        database.run`
          INSERT OR IGNORE INTO hidden_categories
          SELECT playlist, type, xtream_id FROM categories WHERE id IN (SELECT value FROM json_each(${categoryIds}))`;
      } else {
        database.run`
          DELETE FROM hidden_categories WHERE (playlist, type, xtream_id) IN (
            SELECT playlist, type, xtream_id FROM categories WHERE id IN (SELECT value FROM json_each(${categoryIds})))`;
      }
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<CatalogueOperations>;

/** Takes names by the provider's ids. A category that was there before keeps its row id and its marks. */
export function replaceCategories(
  database: Database,
  playlist: number,
  type: ContentType,
  names: ReadonlyMap<number, string>,
): void {
  // With no names at all this deletes every category of the type, so a caller that wants to keep
  // the old ones must not call it then.
  database.run`
    DELETE FROM categories WHERE playlist = ${playlist} AND type = ${type}
      AND xtream_id NOT IN (SELECT value FROM json_each(${[...names.keys()]}))`;
  // The order of the map becomes the position, from 0. On a conflict the row is updated in place,
  // because replacing it would give it a new id.
  for (const [position, [id, name]] of [...names].entries()) {
    database.run`
      INSERT INTO categories (playlist, type, xtream_id, position, name)
      VALUES (${playlist}, ${type}, ${id}, ${position}, ${name})
      ON CONFLICT DO UPDATE SET position = excluded.position, name = excluded.name`;
  }
}

/**
 * SQLite has no booleans, so the marks arrive as 0 or 1.
 */
interface StoredCategory extends Omit<XtreamCategoryRow, 'hidden' | 'locked'> {
  hidden: number;
  locked: number;
  withheld: number;
}

/**
 * Categories refer to a playlist by number while callers know its text id, hence the join. An
 * unknown playlist gives an empty list.
 */
function readCategories(database: Database, playlistId: string, type: CategoryType): StoredCategory[] {
  return database.all<StoredCategory>`
    SELECT categories.id, categories.name, playlists.id AS playlist_id, ${type} AS type, xtream_id,
      (playlist, type, xtream_id) IN hidden_categories AS hidden,
      (playlist, type, xtream_id) IN locked_categories AS locked,
      (playlist, type, xtream_id) IN withheld_categories AS withheld
    FROM categories JOIN playlists ON number = playlist
    WHERE playlists.id = ${playlistId} AND type = ${CONTENT_TYPES[type]} ORDER BY position`;
}

/**
 * `withheld` serves only the filter above and is taken out, as it is no part of the row that pages
 * get.
 */
function toRow({ withheld: _, hidden, locked, ...category }: StoredCategory): XtreamCategoryRow {
  return { ...category, hidden: hidden === 1, locked: locked === 1 };
}
