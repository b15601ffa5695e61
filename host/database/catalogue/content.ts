import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import type { XtreamContentRow } from '../../../common/portals/xtream-records.ts';
import type { TmdbMetadataPatch } from '../../../common/title-metadata.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

/** More than any screen shows. The page puts them in order, and compares names with more care than is done here. */
const FIRST_TITLES = 500;

export const contentOperations = {
  read: {
    dbGetContentByXtreamId(database, xtreamId, playlistId, type) {
      const found = database.first<{ row: string }>`
        SELECT row FROM content_rows
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND xtream_id = ${xtreamId}
          AND type IN (SELECT value FROM json_each(${type ? [type] : ['live', 'movie', 'series']}))
        ORDER BY type`;
      return found ? (JSON.parse(found.row) as XtreamContentRow) : null;
    },
  },

  catalogue: {
    dbGetContentPart: (database, playlistId, type, { after, positions }) =>
      database.jsonList<XtreamContentRow>`
        WITH shown AS NOT MATERIALIZED (
          SELECT position, row FROM content_rows
          WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND type = ${type}
            AND position > ${after} AND (playlist, type, category) NOT IN withheld_categories AND id NOT IN withheld_content)
        SELECT '{"position":' || position || ',' || substr(row, 2) AS json FROM shown
        WHERE position < (SELECT min(position) FROM shown) + ${positions} ORDER BY position`,

    dbGetFirstContent: (database, playlistId, type, { categoryId, order }) =>
      database.jsonList<XtreamContentRow>`
        SELECT '{"position":' || position || ',' || substr(row, 2) AS json FROM content_rows WHERE id IN (
          SELECT id FROM content
          WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND type = ${type}
            AND (playlist, type, category) NOT IN withheld_categories AND id NOT IN withheld_content
            AND iif(${categoryId} IS NULL,
              (playlist, type, category) NOT IN hidden_categories,
              (SELECT xtream_id FROM categories WHERE id = ${categoryId}) IN (
                SELECT content.category UNION ALL SELECT category FROM more_categories WHERE content = content.id))
          ORDER BY
            CASE ${order}
              WHEN 'date-desc' THEN added_at
              WHEN 'name-desc' THEN search_text
              WHEN 'rating-desc' THEN CAST('{' || members || '}' ->> 'rating' AS REAL) END DESC,
            CASE ${order}
              WHEN 'date-asc' THEN added_at
              WHEN 'rating-asc' THEN coalesce(nullif(CAST('{' || members || '}' ->> 'rating' AS REAL), 0), 1000) END,
            iif(${order} IN ('date-desc', 'date-asc'), position, search_text)
          LIMIT ${FIRST_TITLES})`,
  },

  write: {
    dbSetContentMetadataIfMissing(database, contentId, patch) {
      const stored = database.first<{ row: string; metadata: string | null }>`
        SELECT row, metadata FROM content_rows WHERE id = ${contentId}`;
      if (!stored) return { success: false };
      const row = JSON.parse(stored.row) as XtreamContentRow;
      const changes = Object.entries(toMembers(patch)).filter(([name, value]) => {
        const known = row[name as keyof XtreamContentRow];
        return value != null && (patch.isChecked ? value !== known : !known);
      });
      if (changes.length > 0) {
        const before = JSON.parse(`{${stored.metadata ?? ''}}`) as object;
        const metadata = JSON.stringify({ ...before, ...Object.fromEntries(changes) }).slice(1, -1);
        database.run`UPDATE content SET metadata = ${metadata} WHERE id = ${contentId}`;
      }
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<CatalogueOperations>;

function toMembers({
  backdropUrl,
  tmdbId,
  releaseYear,
  originalTitle,
}: TmdbMetadataPatch): Partial<XtreamContentRow> {
  return {
    backdrop_url: backdropUrl,
    tmdb_id: tmdbId,
    release_year: releaseYear,
    original_title: originalTitle,
  };
}
