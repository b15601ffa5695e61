/*
 * Finds titles by a part of their name, in one Xtream source or over all sources including M3U
 * lists. Both operations go through findPage, which asks findTitles first for titles that begin
 * with the term and then, if the page is not full, for those that have it further in. Only ids
 * come back from there. The full rows are read afterwards for the titles of the page alone, and a
 * search over all sources brings both kinds into one result shape.
 */
import type { SearchOperations } from '../../../common/bridge/library-operations.ts';
import { contentTypeOf } from '../../../common/playlists/channel-kind.ts';
import { unpackChannel } from '../../../common/playlists/packed-channel.ts';
import type { PackedChannel } from '../../../common/playlists/packed-channel.ts';
import type {
  ContentType,
  GlobalSearchResult,
  ResultPage,
  XtreamContentRow,
} from '../../../common/portals/xtream-records.ts';
import { normalizeSearchText } from '../../../common/text/plain-text.ts';
import type { Database } from '../database.ts';
import type { OperationsByThread } from '../operations.ts';

/** Titles that begin with the term come first. Until a row is shown, nothing but its place in an index is read. */
export const searchOperations = {
  read: {
    // Joining by id alone would not keep the order of the search, so the rows are sorted by their
    // place in the list of ids.
    dbSearchContent(database, playlistId, term, types, excludeHidden, page) {
      const found = findPage(database, term, { playlistId, types, excludeHidden }, page);
      return database.jsonList<XtreamContentRow>`
        SELECT row AS json FROM json_each(${found.map(({ id }) => id)}) AS found
        JOIN content_rows ON content_rows.id = found.value ORDER BY found.key`;
    },

    // A title deleted since it was found is left out, so a page can be shorter than its limit
    // without being the last.
    dbGlobalSearch(database, term, types, excludeHidden, _unused, page) {
      const found = findPage(database, term, { playlistId: null, types, excludeHidden }, page);
      return found.flatMap((title) => readResult(database, title) ?? []);
    },
  },
} satisfies OperationsByThread<SearchOperations>;

/** Then nobody has to look at each channel for what it is. */
const ALL_TYPES = 3;

interface FoundTitle {
  id: number;
  /**
   * 1 for a row of m3u_channels, 0 for one of content. The id alone does not tell the table.
   */
  is_m3u: number;
}

interface SearchFilter {
  /** An Xtream source; null for all sources. */
  playlistId: string | null;
  types: ContentType[];
  /**
   * Concerns only what is marked hidden. Locked titles are withheld whatever this says.
   */
  excludeHidden: boolean;
}

/**
 * Counts from the first result each time and cuts off the earlier pages at the end. With offset 2
 * and limit 2 it needs four titles: if three begin with the term, one more is asked for, and the
 * last two of the four are returned.
 */
function findPage(
  database: Database,
  term: string,
  filter: SearchFilter,
  { limit, offset }: ResultPage,
): FoundTitle[] {
  // Stored titles of the catalogue went through the same function, so the term has to as well
  // before the texts can be compared.
  const text = normalizeSearchText(term.trim());
  const end = offset + limit;
  const found = findTitles(database, text, 'at the beginning', filter, end);
  if (found.length < end) {
    // Appended behind the first group, never mixed in. No title comes twice, since the two
    // searches ask for different places of the first match.
    found.push(...findTitles(database, text, 'further in', filter, end - found.length));
  }
  return found.slice(offset);
}

/** Stops at the limit: a term that half of the titles have is found as quickly as a rare one. */
function findTitles(
  database: Database,
  text: string,
  place: 'at the beginning' | 'further in',
  { playlistId, types, excludeHidden }: SearchFilter,
  limit: number,
): FoundTitle[] {
  // The highest code point, used as an upper bound: for "matrix" the range ends behind every text
  // that begins with it, such as "matrix tv".
  const behindAll = '\u{10ffff}';
  // Bounds for the place of the first match, counted from 1, and for the stretch of the index to
  // read. Beginnings need only the stretch from the term on, while matches further in can be
  // anywhere and need all of it. A text without the term gives 0 and fits neither.
  const [first, last, from, to] =
    place === 'at the beginning' ? [1, 1, text, text + behindAll] : [2, Infinity, '', behindAll];
  // Sorting by text, kind and id leaves no ties, so successive pages neither repeat nor skip a
  // title while the data stays the same. INDEXED BY makes the query fail rather than fall back to
  // another plan if the index is missing. The M3U half gives nothing when one source is asked for.
  return database.all<FoundTitle>`
    SELECT id, search_text, 0 AS is_m3u FROM content INDEXED BY content_search
    WHERE search_text BETWEEN ${from} AND ${to} AND instr(search_text, ${text}) BETWEEN ${first} AND ${last}
      AND (${playlistId} IS NULL OR playlist = (SELECT number FROM playlists WHERE id = ${playlistId}))
      AND type IN (SELECT value FROM json_each(${types}))
      AND (playlist, type, category) NOT IN withheld_categories AND id NOT IN withheld_content
      AND (NOT ${excludeHidden} OR (playlist, type, category) NOT IN hidden_categories)
    UNION ALL
    SELECT id, search_text, 1 FROM m3u_channels INDEXED BY m3u_channels_search
    WHERE search_text BETWEEN ${from} AND ${to} AND instr(search_text, ${text}) BETWEEN ${first} AND ${last}
      AND ${playlistId === null}
      AND (playlist, group_title) NOT IN withheld_groups
      AND (NOT ${excludeHidden} OR (playlist, group_title) NOT IN hidden_groups)
      AND (${types.length === ALL_TYPES} OR channel_type(channel) IN (SELECT value FROM json_each(${types})))
    ORDER BY search_text, is_m3u, id LIMIT ${limit}`;
}

interface StoredTitle {
  playlist_id: string;
  playlist_name: string;
  /**
   * A packed channel for M3U, a content row for Xtream. The reader has to know which, as nothing
   * here says so.
   */
  json: string;
}

/** Nothing when the title was deleted since it was found. */
function readResult(database: Database, { id, is_m3u }: FoundTitle): GlobalSearchResult | undefined {
  if (is_m3u) {
    const stored = database.first<StoredTitle>`
      SELECT playlists.id AS playlist_id, name AS playlist_name, channel AS json
      FROM m3u_channels JOIN playlists ON number = playlist WHERE m3u_channels.id = ${id}`;
    return stored && toM3uResult(id, stored);
  }
  const stored = database.first<StoredTitle>`
    SELECT playlists.id AS playlist_id, name AS playlist_name, row AS json
    FROM content_rows JOIN playlists ON number = playlist WHERE content_rows.id = ${id}`;
  return stored && toXtreamResult(stored);
}

function toXtreamResult({ playlist_id, playlist_name, json }: StoredTitle): GlobalSearchResult {
  // Takes only the fields a result needs from the whole row.
  const { id, title, poster_url, type, category_id, xtream_id } = JSON.parse(json) as XtreamContentRow;
  return {
    source_type: 'xtream',
    id,
    title,
    poster_url,
    type,
    playlist_id,
    playlist_name,
    category_id: Number(category_id),
    xtream_id,
  };
}

function toM3uResult(id: number, { playlist_id, playlist_name, json }: StoredTitle): GlobalSearchResult {
  const channel = unpackChannel(JSON.parse(json) as PackedChannel);
  // Built from list and row, as in m3u:x:7 for channel 7 of list x, which keeps it apart from the
  // numeric ids of Xtream results. A channel has no numbers for category and item, so its group
  // title and its address fill those fields.
  return {
    source_type: 'm3u',
    id: `m3u:${playlist_id}:${id}`,
    title: channel.name,
    poster_url: channel.tvg.logo,
    type: contentTypeOf(channel),
    playlist_id,
    playlist_name,
    category_id: channel.group.title,
    xtream_id: channel.url,
    stream_url: channel.url,
    radio: channel.radio,
  };
}
