import { extractFacets } from '../../../common/channel-facets.ts';
import { xtreamImportStatusKey } from '../../../common/identifiers.ts';
import {
  NO_CATEGORY,
  readXtreamCategories,
  toCategoryNumber,
} from '../../../common/portals/xtream-categories.ts';
import { toXtreamContentItem } from '../../../common/portals/xtream-content-item.ts';
import type { ContentType, XtreamContentRow } from '../../../common/portals/xtream-records.ts';
import { normalizeSearchText } from '../../../common/text/plain-text.ts';
import type { TitleReading } from '../../../common/text/title-readings.ts';
import { normalizeTimestampMs } from '../../../common/timestamps.ts';
import { readJsonLines } from '../../threads/json-lines.ts';
import type { Database } from '../database.ts';
import type { HostDatabaseOperations } from '../host-operations.ts';
import { inSteps } from '../operations.ts';
import type { LongOperation, OperationsByThread } from '../operations.ts';
import { playlistNumber } from '../sources/stored-record.ts';
import { replaceCategories } from './categories.ts';
import { datedReading } from './title-columns.ts';

export const catalogueImportOperations = {
  write: {
    *storeXtreamCatalogue(database, playlistId, categories, titles, server, type) {
      const names = readXtreamCategories([...readJsonLines(categories)].flat());
      const playlist = playlistNumber(database, playlistId);
      yield* forgetOtherServer(database, playlistId, server, type);
      if (names.size > 0) database.transaction(() => replaceCategories(database, playlist, type, names));
      // Servers in trouble send empty lists too.
      const count = titles.length > 0 ? yield* saveTitles(database, playlistId, titles, type) : 0;
      database.run`
        INSERT OR REPLACE INTO app_state VALUES (${xtreamImportStatusKey(playlistId, type)}, 'completed')`;
      return { success: true, count };
    },
  },
} satisfies OperationsByThread<HostDatabaseOperations>;

/** For an account that goes to another server, which has other titles under the same ids. Takes half a second for 120,000. */
export function forgetCatalogue(database: Database, playlistId: string): void {
  const playlist = playlistNumber(database, playlistId);
  database.run`DELETE FROM content WHERE playlist = ${playlist}`;
  database.run`DELETE FROM categories WHERE playlist = ${playlist}`;
  for (const type of ['live', 'movie', 'series'] as const)
    database.run`DELETE FROM app_state WHERE key = ${xtreamImportStatusKey(playlistId, type)}`;
}

/** Deletes what came from another server than the one whose titles are to be stored. */
function* forgetOtherServer(
  database: Database,
  playlistId: string,
  server: string,
  type: ContentType,
): LongOperation<void> {
  const key = `xtream-import-server:${playlistId}:${type}`;
  const before = database.first<{ value: string }>`SELECT value FROM app_state WHERE key = ${key}`;
  if (before?.value === server) return;
  const deleteSome = () => database.run`
    DELETE FROM content WHERE id IN (
      SELECT content.id FROM content JOIN playlists ON number = playlist
      WHERE playlists.id = ${playlistId} AND type = ${type} LIMIT ${ROWS_IN_A_TRANSACTION})`;
  while (before && deleteSome() > 0) yield;
  database.run`INSERT OR REPLACE INTO app_state VALUES (${key}, ${server})`;
}

function* saveTitles(
  database: Database,
  playlistId: string,
  titles: Uint8Array,
  type: ContentType,
): LongOperation<number> {
  const prepared = yield* prepare(titles, type, categoryNames(database, playlistId, type));
  yield* replaceContent(database, playlistId, type, prepared);
  return prepared.length;
}

/** Others wait some 20 ms for it; smaller ones write the same pages of the indexes more often. */
export const ROWS_IN_A_TRANSACTION = 2000;

interface PreparedItem {
  id: number;
  category: number;
  searchText: string;
  reading: TitleReading | undefined;
  addedAt: number;
  members: string;
  /** Further categories. */
  more: number[];
}

function* prepare(
  titles: Uint8Array,
  type: ContentType,
  categories: Map<number, string>,
): LongOperation<PreparedItem[]> {
  const prepared = new Map<number, PreparedItem>();
  for (const items of readJsonLines(titles)) {
    for (const item of items) {
      const row = toXtreamContentItem(item, type);
      const known = prepared.get(row.xtream_id);
      // Some providers list an item once for each of its categories.
      if (known) known.more = [...new Set([...known.more, ...moreCategories(row, known.category)])];
      else if (row.xtream_id > 0) prepared.set(row.xtream_id, prepareItem(row, categories));
    }
    yield;
  }
  return [...prepared.values()];
}

/** All categories of the row but the given one. */
function moreCategories({ category_id, more_categories = [] }: XtreamContentRow, main: number): number[] {
  return [toCategoryNumber(category_id), ...more_categories].filter(
    (id) => id !== main && id !== NO_CATEGORY,
  );
}

function prepareItem(row: XtreamContentRow, categories: Map<number, string>): PreparedItem {
  const { id: _id, category_id, more_categories: _more, ...members } = row;
  const category = toCategoryNumber(category_id);
  const isLive = row.type === 'live';
  if (isLive) members.facets_json = JSON.stringify(extractFacets(categories.get(category) ?? '', row.title));
  const added = (row.type === 'series' && row.last_modified) || row.added;
  return {
    id: row.xtream_id,
    category,
    searchText: normalizeSearchText(row.title),
    reading: isLive ? undefined : datedReading(row.title),
    // A date ahead may have come true by the time it is asked for.
    addedAt: normalizeTimestampMs(added, Infinity),
    members: JSON.stringify(members).slice(1, -1),
    more: moreCategories(row, category),
  };
}

function categoryNames(database: Database, playlistId: string, type: ContentType): Map<number, string> {
  const categories = database.all<{ xtream_id: number; name: string }>`
    SELECT xtream_id, name FROM categories
    WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId}) AND type = ${type}`;
  return new Map(categories.map(({ xtream_id, name }) => [xtream_id, name]));
}

/**
 * An item that was there before keeps its row id and what its details added. Each step is written by itself, so
 * that others can write in between. When not all are taken, the earlier items are still there, partly renewed.
 */
function* replaceContent(
  database: Database,
  playlistId: string,
  type: ContentType,
  items: readonly PreparedItem[],
): LongOperation<void> {
  const playlist = playlistNumber(database, playlistId);
  const isFirst = !database.first`SELECT 1 FROM content WHERE playlist = ${playlist} AND type = ${type}`;
  const hadMore = database.first`
    SELECT 1 FROM more_categories JOIN content ON content.id = more_categories.content WHERE playlist = ${playlist} AND type = ${type}`;
  yield;
  if (isFirst) database.run`INSERT INTO unfinished_content VALUES (${playlist}, ${type})`;
  try {
    let position = 0;
    for (const step of inSteps(items, ROWS_IN_A_TRANSACTION)) {
      database.transaction(() => {
        for (const item of step) {
          const members =
            item.more.length > 0
              ? `${item.members},"more_categories":${JSON.stringify(item.more)}`
              : item.members;
          database.run`
            INSERT INTO content
              (playlist, type, xtream_id, category, position, search_text, title_base, title_year, added_at, members)
            VALUES (${playlist}, ${type}, ${item.id}, ${item.category}, ${position++}, ${item.searchText},
              ${item.reading?.name}, ${item.reading?.year}, ${item.addedAt}, ${members})
            ON CONFLICT DO UPDATE SET category = excluded.category, position = excluded.position,
              search_text = excluded.search_text, title_base = excluded.title_base, title_year = excluded.title_year,
              added_at = excluded.added_at, members = excluded.members`;
          if (item.more.length > 0 || hadMore) replaceMoreCategories(database, playlist, type, item);
        }
      });
      yield { phase: 'saving-content', increment: step.length, total: items.length };
    }
    if (!isFirst) yield* deleteOthers(database, playlist, type, items);
    database.run`DELETE FROM unfinished_content WHERE playlist = ${playlist} AND type = ${type}`;
  } finally {
    deleteUnfinishedContent(database, playlist, type);
  }
}

/** Deletes what a new list no longer has. */
function* deleteOthers(
  database: Database,
  playlist: number,
  type: ContentType,
  items: readonly PreparedItem[],
): LongOperation<void> {
  const listed = new Set(items.map(({ id }) => id));
  let last = 0;
  for (;;) {
    const stored = database.all<{ id: number }>`
      SELECT xtream_id AS id FROM content WHERE playlist = ${playlist} AND type = ${type} AND xtream_id > ${last}
      ORDER BY xtream_id LIMIT ${ROWS_IN_A_TRANSACTION}`;
    if (stored.length === 0) return;
    last = stored[stored.length - 1].id;
    const gone = stored.map(({ id }) => id).filter((id) => !listed.has(id));
    database.run`
      DELETE FROM content WHERE playlist = ${playlist} AND type = ${type}
        AND xtream_id IN (SELECT value FROM json_each(${gone}))`;
    yield;
  }
}

function replaceMoreCategories(
  database: Database,
  playlist: number,
  type: ContentType,
  { id: xtreamId, more }: PreparedItem,
): void {
  const stored = database.first<{ id: number }>`
    SELECT id FROM content WHERE playlist = ${playlist} AND type = ${type} AND xtream_id = ${xtreamId}`;
  database.run`DELETE FROM more_categories WHERE content = ${stored?.id}`;
  database.run`INSERT INTO more_categories SELECT value, ${stored?.id} FROM json_each(${more})`;
}

/** What a first import has left that was cancelled, or that ended with the host. */
function deleteUnfinishedContent(database: Database, playlist: number, type: string): void {
  database.run`
    DELETE FROM content WHERE playlist = ${playlist} AND type = ${type} AND (playlist, type) IN unfinished_content`;
  database.run`DELETE FROM unfinished_content WHERE playlist = ${playlist} AND type = ${type}`;
}

export function deleteAllUnfinishedContent(database: Database): void {
  const unfinished = database.all<{ playlist: number; type: string }>`SELECT * FROM unfinished_content`;
  for (const { playlist, type } of unfinished) deleteUnfinishedContent(database, playlist, type);
}
