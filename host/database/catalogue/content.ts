import type { CatalogueOperations } from '../../../common/bridge/library-operations.ts';
import type { XtreamContentRow } from '../../../common/portals/xtream-records.ts';
import { nameCollator } from '../../../common/text/name-order.ts';
import type { TmdbMetadataPatch } from '../../../common/title-metadata.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

/** More than any screen shows. The page puts them in order. */
const FIRST_TITLES = 500;

interface ListedTitle {
  id: number;
  name: string;
  /** Goes before the name. */
  rank: number | null;
}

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

    dbGetFirstContent(database, playlistId, type, { categoryId, order, language }) {
      const isByDate = order === 'date-desc' || order === 'date-asc';
      const listed = database.all<ListedTitle>`
        SELECT id, iif(${isByDate}, '', search_text) AS name,
          CASE ${order}
            WHEN 'date-desc' THEN -added_at
            WHEN 'date-asc' THEN added_at
            WHEN 'rating-desc' THEN -CAST('{' || members || '}' ->> 'rating' AS REAL)
            WHEN 'rating-asc' THEN coalesce(nullif(CAST('{' || members || '}' ->> 'rating' AS REAL), 0), 1000)
          END AS rank
        FROM content
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND type = ${type}
          AND (playlist, type, category) NOT IN withheld_categories AND id NOT IN withheld_content
          AND iif(${categoryId} IS NULL,
            (playlist, type, category) NOT IN hidden_categories,
            (SELECT xtream_id FROM categories WHERE id = ${categoryId}) IN (
              SELECT content.category UNION ALL SELECT category FROM more_categories WHERE content = content.id))
        ORDER BY rank, position LIMIT ${isByDate ? FIRST_TITLES : -1}`;
      const { compare } = nameCollator(language);
      const direction = order === 'name-desc' ? -1 : 1;
      const first = isByDate
        ? listed
        : firstOf(listed, (a, b) => (a.rank ?? 0) - (b.rank ?? 0) || compare(a.name, b.name) * direction);
      return database.jsonList<XtreamContentRow>`
        SELECT '{"position":' || position || ',' || substr(row, 2) AS json FROM content_rows
        WHERE id IN (SELECT value FROM json_each(${first.map(({ id }) => id)}))`;
    },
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

/** Without putting all others in order too, which takes seconds for 100,000 names. */
function firstOf(
  titles: ListedTitle[],
  compare: (one: ListedTitle, other: ListedTitle) => number,
): ListedTitle[] {
  let first: ListedTitle[] = [];
  let last: ListedTitle | undefined;
  for (const title of titles) {
    if (last && compare(title, last) >= 0) continue;
    first.push(title);
    if (first.length < 2 * FIRST_TITLES) continue;
    first = first.sort(compare).slice(0, FIRST_TITLES);
    last = first.at(-1);
  }
  return first.sort(compare).slice(0, FIRST_TITLES);
}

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
