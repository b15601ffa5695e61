/*
 * Opens the database in a given folder and writes one Xtream catalogue and one M3U list to it per
 * round. Each step waits for the one before, so a number reaches the parent only when both sources
 * are stored.
 */
import { createM3uPlaylistRecord } from '../../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../../common/playlists/parse-m3u.ts';
import { DatabaseThreads } from '../../database/database-threads.ts';
import { toJsonLines } from '../../threads/json-lines.ts';
import { databaseOperations } from './database-operations.ts';

// A program for tests: refreshes two sources again and again until it is killed. Every title says by which
// refresh it came; the number of each finished one is sent to the parent.

const TITLES = 4000;
const [folder, first] = process.argv.slice(2);
const threads = new DatabaseThreads({
  folder,
  script: new URL('./database-worker.ts', import.meta.url),
  operations: databaseOperations,
  onOperationEvent: () => undefined,
});
await threads.open();

for (let refresh = Number(first); ; refresh++) {
  const names = Array.from({ length: TITLES }, (_, at) => `Title ${at} of ${refresh}`);
  await threads.ask('dbUpsertAppPlaylist', { _id: 'portal', serverUrl: 'http://portal.example' });
  // Takes back the `completed` of the round before, so that a kill during the store does not leave
  // a mix that counts as whole.
  await threads.ask('dbSetAppState', 'xtream-import-status:portal:movie', 'idle');
  // The ids stay the same in each round and only the names change, so the favorite can outlive a
  // refresh.
  const films = toJsonLines(names.map((name, at) => ({ stream_id: at + 1, name })));
  await threads.ask(
    'storeXtreamCatalogue',
    'portal',
    toJsonLines([]),
    films,
    'http://portal.example',
    'movie',
  );
  const film = await threads.ask('dbGetContentByXtreamId', 1, 'portal', 'movie');
  if (film) await threads.ask('dbAddFavorite', film.id, 'portal');

  const text = names.map((name, at) => `#EXTINF:-1,${name}\nhttp://tv.example/${at}`).join('\n');
  const list = { ...createM3uPlaylistRecord('List', parseM3u(text), '', 'TEXT'), _id: 'list' };
  const json = new TextEncoder().encode(JSON.stringify(list));
  // The list is stored as new only if there was none to refresh.
  if (!(await threads.ask('refreshM3uPlaylist', 'list', json))) await threads.ask('storeM3uPlaylist', json);
  process.send?.(refresh);
}
