import type { CollectionOperations } from '../../../common/bridge/library-operations.ts';
import type {
  ContentType,
  XtreamCollectionRow,
  XtreamContentRow,
} from '../../../common/portals/xtream-records.ts';
import { reorderSome } from '../../../common/reorder-some.ts';
import type { Database } from '../database.ts';
import { SUCCESS } from '../operations.ts';
import type { OperationsByThread } from '../operations.ts';

const DAY_MS = 86_400_000;

export const collectionOperations = {
  read: {
    dbIsFavorite: (database, contentId, playlistId) =>
      database.first`
        SELECT 1 FROM favorites JOIN content USING (playlist, type, xtream_id) JOIN playlists ON number = playlist
        WHERE content.id = ${contentId} AND playlists.id = ${playlistId}` !== undefined,

    dbGetFavorites: favorites,

    dbGetRecentItems: recentItems,

    dbGetGlobalRecentlyAdded: (database, kind, limit) =>
      database.all<ListedItem & { added: number }>`
          SELECT playlists.id AS playlist_id, playlists.name AS playlist_name, row, newest.added_at AS added
          FROM (
            SELECT id, added_at FROM content INDEXED BY content_newest
            WHERE added_at BETWEEN 1 AND ${Date.now() + DAY_MS} AND ${kind} IN (type, 'all')
              AND (playlist, type, category) NOT IN withheld_categories AND id NOT IN withheld_content
              AND (playlist, type, category) NOT IN hidden_categories
            ORDER BY added_at DESC, id LIMIT ${limit}
          ) AS newest JOIN content_rows USING (id) JOIN playlists ON number = playlist
          ORDER BY newest.added_at DESC, newest.id`.map(({ added, ...item }) =>
        toRow(item, { added_at: new Date(added).toISOString() }),
      ),
  },

  write: {
    dbAddFavorite(database, contentId, playlistId, backdropUrl) {
      const { playlist, type, xtream_id } = findItem(database, contentId, playlistId);
      database.run`
        INSERT INTO favorites (playlist, type, xtream_id, added_at, backdrop_url)
        VALUES (${playlist}, ${type}, ${xtream_id}, ${new Date().toISOString()}, ${backdropUrl})
        ON CONFLICT DO NOTHING`;
      return SUCCESS;
    },

    dbRemoveFavorite(database, contentId, playlistId) {
      database.run`
        DELETE FROM favorites WHERE (playlist, type, xtream_id) = (
          SELECT playlist, type, xtream_id FROM content JOIN playlists ON number = playlist
          WHERE content.id = ${contentId} AND playlists.id = ${playlistId})`;
      return SUCCESS;
    },

    dbReorderGlobalFavorites: (database, titles) =>
      database.transaction(() => {
        for (const [playlistId, moved] of Map.groupBy(titles, (title) => title.playlistId)) {
          const ids = moved.map(({ contentId }) => contentId);
          const favorites = database.all<{ id: number }>`
            SELECT content.id FROM playlists CROSS JOIN favorites ON playlist = number
              CROSS JOIN content USING (playlist, type, xtream_id)
            WHERE playlists.id = ${playlistId}
              AND type IN (SELECT type FROM content WHERE id IN (SELECT value FROM json_each(${ids})))
            ORDER BY favorites.position NULLS LAST, favorites.added_at DESC`.map(({ id }) => id);
          database.run`
            UPDATE favorites SET position = place.key
            FROM json_each(${reorderSome(favorites, ids)}) AS place JOIN content ON content.id = place.value
            WHERE favorites.playlist = content.playlist AND favorites.type = content.type
              AND favorites.xtream_id = content.xtream_id`;
        }
        return SUCCESS;
      }),

    dbAddRecentItem(database, contentId, playlistId, backdropUrl) {
      const { playlist, type, xtream_id } = findItem(database, contentId, playlistId);
      database.run`
        INSERT INTO recent_items (playlist, type, xtream_id, viewed_at, backdrop_url)
        VALUES (${playlist}, ${type}, ${xtream_id}, ${new Date().toISOString()}, ${backdropUrl})
        ON CONFLICT DO UPDATE SET viewed_at = excluded.viewed_at,
          backdrop_url = coalesce(excluded.backdrop_url, backdrop_url)`;
      return SUCCESS;
    },

    dbRemoveRecentItem: (database, contentId, playlistId) =>
      removeRecentItems(database, [{ contentId, playlistId }]),
    dbRemoveRecentItemsBatch: removeRecentItems,

    dbClearPlaylistRecentItems(database, playlistId) {
      database.run`DELETE FROM recent_items WHERE playlist = (SELECT number FROM playlists WHERE id = ${playlistId})`;
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<CollectionOperations>;

interface ListedItem {
  playlist_id: string;
  playlist_name: string;
  row: string;
  backdrop_url?: string | null;
}

// `CROSS JOIN` begins with the user's few items; by itself SQLite may look through the whole catalogue for them.

function favorites(database: Database, playlistId: string): XtreamCollectionRow[] {
  return database.all<ListedItem & { added_at: string; position: number | null }>`
      SELECT playlists.id AS playlist_id, playlists.name AS playlist_name, row,
        favorites.added_at, favorites.position, favorites.backdrop_url
      FROM playlists CROSS JOIN favorites ON playlist = number CROSS JOIN content_rows USING (playlist, type, xtream_id)
      WHERE playlists.id = ${playlistId}
        AND (playlist, type, category) NOT IN withheld_categories AND content_rows.id NOT IN withheld_content
      ORDER BY favorites.position NULLS LAST, favorites.added_at DESC`.map(
    ({ added_at, position, ...item }) => toRow(item, { added_at, position: position ?? undefined }),
  );
}

function recentItems(database: Database, playlistId: string): XtreamCollectionRow[] {
  return database.all<ListedItem & { viewed_at: string }>`
      SELECT playlists.id AS playlist_id, playlists.name AS playlist_name, row, viewed_at, recent_items.backdrop_url
      FROM playlists CROSS JOIN recent_items ON playlist = number CROSS JOIN content_rows USING (playlist, type, xtream_id)
      WHERE playlists.id = ${playlistId}
        AND (playlist, type, category) NOT IN withheld_categories AND content_rows.id NOT IN withheld_content
      ORDER BY viewed_at DESC`.map(({ viewed_at, ...item }) => toRow(item, { viewed_at }));
}

function toRow(
  { playlist_id, playlist_name, row, backdrop_url }: ListedItem,
  dates: Pick<XtreamCollectionRow, 'added_at' | 'position' | 'viewed_at'>,
): XtreamCollectionRow {
  const item = JSON.parse(row) as XtreamContentRow;
  return {
    id: item.id,
    playlist_id,
    playlist_name,
    type: item.type,
    xtream_id: item.xtream_id,
    title: item.title,
    poster_url: item.poster_url,
    backdrop_url: item.backdrop_url ?? backdrop_url ?? undefined,
    category_id: Number(item.category_id),
    rating: item.rating,
    epg_channel_id: item.epg_channel_id ?? undefined,
    tv_archive: toNumber(item.tv_archive),
    tv_archive_duration: toNumber(item.tv_archive_duration),
    tmdb_id: item.tmdb_id,
    release_year: item.release_year,
    original_title: item.original_title,
    ...dates,
  };
}

function toNumber(value: string | number | null | undefined): number | undefined {
  return value == null || value === '' ? undefined : Number(value);
}

interface CatalogueItem {
  playlist: number;
  type: ContentType;
  xtream_id: number;
}

function findItem(database: Database, contentId: number, playlistId: string): CatalogueItem {
  const item = database.first<CatalogueItem>`
    SELECT playlist, type, xtream_id FROM content JOIN playlists ON number = playlist
    WHERE content.id = ${contentId} AND playlists.id = ${playlistId}`;
  if (!item) throw new Error('This title is no longer in the catalogue');
  return item;
}

function removeRecentItems(database: Database, items: { contentId: number; playlistId: string }[]) {
  database.run`
    DELETE FROM recent_items WHERE (playlist, type, xtream_id) IN (
      SELECT playlist, type, xtream_id FROM content JOIN playlists ON number = playlist
      WHERE (content.id, playlists.id) IN (
        SELECT value ->> 'contentId', value ->> 'playlistId' FROM json_each(${items})))`;
  return SUCCESS;
}
