import type { SourceOperations } from '../../../common/bridge/library-operations.ts';
import { matchFavoriteChannels } from '../../../common/playlists/favorite-channels.ts';
import { mergeRefreshedPlaylist } from '../../../common/playlists/merge-refreshed-playlist.ts';
import { sourceTypeOf, toPlaylistMeta } from '../../../common/playlists/playlist-kind.ts';
import { packChannel, unpackChannel } from '../../../common/playlists/packed-channel.ts';
import type { PackedChannel } from '../../../common/playlists/packed-channel.ts';
import type {
  M3uChannel,
  ParsedM3uPlaylist,
  Playlist,
  PlaylistMeta,
} from '../../../common/playlists/playlist.ts';
import { buildM3uText } from '../../../common/playlists/write-m3u.ts';
import { normalizeSearchText } from '../../../common/text/plain-text.ts';
import { forgetCatalogue } from '../catalogue/content-import.ts';
import type { Database } from '../database.ts';
import type { HostDatabaseOperations } from '../host-operations.ts';
import { ROWS_IN_A_STEP, SUCCESS } from '../operations.ts';
import type { LongOperation, OperationsByThread, Step } from '../operations.ts';
import { changeRecord, insertRecord, playlistNumber, readRecord, withChanges } from './stored-record.ts';

/** Some megabytes of text. */
const CHANNELS_IN_A_PIECE = 10_000;

export const sourceOperations = {
  read: {
    dbGetAppPlaylists: (database) =>
      database.jsonList<PlaylistMeta>`SELECT record AS json FROM playlists ORDER BY number`,

    dbGetAppPlaylistFavoriteChannels(database, id) {
      const favorites =
        readRecord(database, id)?.favorites?.filter((favorite) => typeof favorite === 'string') ?? [];
      if (favorites.length === 0) return [];
      const channels = database.all<StoredChannel>`
        SELECT channel, raw FROM m3u_channels WHERE id IN (
          SELECT id FROM m3u_channels INDEXED BY m3u_channels_by_name
          WHERE playlist = (SELECT number FROM playlists WHERE id = ${id})
            AND (url IN (SELECT value FROM json_each(${favorites}))
              OR channel_id IN (SELECT value FROM json_each(${favorites})))
        ) ORDER BY id`;
      return matchFavoriteChannels(favorites, channels.map(toChannel));
    },
  },

  catalogue: {
    dbGetAppPlaylist: (database, id, options) =>
      database.snapshot(() => {
        const record = readRecord(database, id);
        if (!record || options?.content === false) return record ?? null;
        const playlist = database.first<{ number: number; header: string | null }>`
          SELECT number, header FROM playlists WHERE id = ${id}`;
        if (!playlist?.header) return record;
        const channels = database.all<StoredChannel>`
          SELECT channel, raw FROM m3u_channels WHERE playlist = ${playlist.number} ORDER BY id`;
        const header = JSON.parse(playlist.header) as ParsedM3uPlaylist['header'];
        return { ...record, playlist: { header, items: channels.map(toChannel) } };
      }),

    dbGetAppPlaylistChannels: (database, id, { after, most }) =>
      database.jsonList<PackedChannel>`
        SELECT channel AS json FROM m3u_channels
        WHERE playlist = (SELECT number FROM playlists WHERE id = ${id}) ORDER BY id LIMIT ${most} OFFSET ${after}`,

    dbGetAppPlaylistText: (database, id, after) =>
      database.snapshot(() => {
        const { row = 0, channelId } = after ?? {};
        const isThere = database.first`SELECT 1 FROM m3u_channels WHERE id = ${row} AND channel_id = ${channelId}`;
        if (after && !isThere) throw new Error('The list was read again meanwhile');
        const channels = database.all<StoredChannel & { id: number; channel_id: string }>`
          SELECT id, channel_id, channel, raw FROM m3u_channels
          WHERE playlist = (SELECT number FROM playlists WHERE id = ${id}) AND id > ${row}
          ORDER BY id LIMIT ${CHANNELS_IN_A_PIECE}`;
        const last = channels.at(-1);
        if (!last) return { text: '', end: null };
        const stored = database.first<{ header: string }>`SELECT header FROM playlists WHERE id = ${id}`;
        const header =
          after || !stored ? undefined : (JSON.parse(stored.header) as ParsedM3uPlaylist['header']);
        const text = buildM3uText({ header, items: channels.map(toChannel) });
        return { text, end: { row: last.id, channelId: last.channel_id } };
      }),
  },

  write: {
    dbUpsertAppPlaylist: (database, changes) =>
      database.transaction(() => {
        const server = readRecord(database, changes._id)?.serverUrl;
        if (server && changes.serverUrl && changes.serverUrl !== server)
          forgetCatalogue(database, changes._id);
        if (changeRecord(database, changes)) return SUCCESS;
        const record = withChanges({ _id: changes._id }, changes);
        // A change that comes after the source was deleted must not bring a part of it back.
        if (sourceTypeOf(record) === 'm3u') throw new Error('This source no longer exists');
        insertRecord(database, record);
        return SUCCESS;
      }),

    *dbDeletePlaylist(database, id) {
      yield* database.transactionInSteps(() => deletePlaylist(database, id));
      return SUCCESS;
    },

    *dbDeleteAllPlaylists(database) {
      const playlists = database.all<{ id: string }>`SELECT id FROM playlists`;
      yield* database.transactionInSteps(function* () {
        for (const { id } of playlists) yield* deletePlaylist(database, id);
        database.run`DELETE FROM downloads`;
      });
      return SUCCESS;
    },
  },
} satisfies OperationsByThread<SourceOperations>;

export const m3uOperations = {
  write: {
    storeM3uPlaylist: (database, json) =>
      database.transaction(() => {
        const record = readJson<Playlist>(json);
        const meta = toPlaylistMeta(record);
        insertRecord(database, meta);
        storeChannels(database, record);
        return meta;
      }),

    refreshM3uPlaylist: (database, id, json) =>
      database.transaction(() => {
        const stored = readRecord(database, id);
        if (!stored) return null;
        // Reading the whole channels would take as long as all the rest.
        const channels = database.all<{
          id: string;
          url: string;
          groupTitle: string;
          name: string | null;
          tvgId: string | null;
        }>`
            SELECT channel_id AS id, url, group_title AS groupTitle,
              channel ->> '$.name' AS name, channel ->> '$.tvg.id' AS tvgId
            FROM m3u_channels WHERE playlist = ${playlistNumber(database, id)} ORDER BY m3u_channels.id`.map(
          ({ name, groupTitle, tvgId, ...channel }) => ({
            ...channel,
            name: name ?? '',
            group: { title: groupTitle },
            tvg: { id: tvgId ?? '' },
          }),
        );
        const merged = mergeRefreshedPlaylist(stored, channels, readJson(json));
        const meta = toPlaylistMeta(merged);
        database.run`UPDATE playlists SET record = ${meta} WHERE id = ${id}`;
        storeChannels(database, merged);
        return meta;
      }),
  },
} satisfies OperationsByThread<HostDatabaseOperations>;

interface StoredChannel {
  channel: string;
  raw: string | null;
}

function toChannel({ channel, raw }: StoredChannel): M3uChannel {
  return unpackChannel(JSON.parse(channel) as PackedChannel, raw ?? '');
}

function readJson<Value>(bytes: Uint8Array): Value {
  return JSON.parse(new TextDecoder().decode(bytes)) as Value;
}

function storeChannels(database: Database, { _id: id, playlist: list }: Playlist): void {
  const playlist = playlistNumber(database, id);
  database.run`UPDATE playlists SET header = ${list?.header} WHERE number = ${playlist}`;
  database.run`DELETE FROM m3u_channels WHERE playlist = ${playlist}`;
  for (const channel of list?.items ?? []) {
    database.run`
      INSERT INTO m3u_channels (playlist, channel_id, url, group_title, search_text, channel, raw)
      VALUES (${playlist}, ${channel.id}, ${channel.url}, ${channel.group.title},
        ${normalizeSearchText(channel.name)}, ${packChannel(channel)}, ${channel.raw})`;
  }
}

/** What hangs on the source's row goes with it; only the large tables are emptied before, in steps. */
function* deletePlaylist(database: Database, id: string): LongOperation<void> {
  const playlist = database.first<{ number: number }>`SELECT number FROM playlists WHERE id = ${id}`?.number;
  if (playlist === undefined) return;
  yield* deleteContent(database, playlist);
  database.run`DELETE FROM playlists WHERE number = ${playlist}`;
  database.run`DELETE FROM app_state WHERE instr(':' || key || ':', ${`:${id}:`})`;
}

/** The catalogue or the channels of a source. */
function* deleteContent(database: Database, playlist: number): Generator<Step, void> {
  const total =
    database.first<{ rows: number }>`
      SELECT (SELECT count(*) FROM content WHERE playlist = ${playlist})
        + (SELECT count(*) FROM m3u_channels WHERE playlist = ${playlist}) AS rows`?.rows ?? 0;
  for (let current = 0; current < total;) {
    current +=
      database.run`DELETE FROM content WHERE id IN (
        SELECT id FROM content WHERE playlist = ${playlist} LIMIT ${ROWS_IN_A_STEP})` ||
      database.run`DELETE FROM m3u_channels WHERE id IN (
        SELECT id FROM m3u_channels WHERE playlist = ${playlist} LIMIT ${ROWS_IN_A_STEP})`;
    yield { phase: 'deleting-content', current, total };
  }
}
