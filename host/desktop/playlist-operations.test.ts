/*
 * Runs the playlist operations against a real database in a temporary folder, a parse thread and a
 * small web server on this machine. The first test imports lists from three kinds of sources,
 * changes the sources and updates the lists; the second fetches a list without storing it. Both
 * share the one database, and the first counts its rows, so it needs to find it empty.
 */
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { Playlist, PlaylistMeta } from '../../common/playlists/playlist.ts';
import { DatabaseThreads } from '../database/database-threads.ts';
import { readHostOptions } from '../host-options.ts';
import { AddressRules } from '../net/address-rules.ts';
import { ParseThread } from '../threads/parse-thread.ts';
import { databaseOperations } from './bridge/database-operations.ts';
import type { FinishedJson } from './bridge/host-operation.ts';
import { playlistOperations } from './playlist-operations.ts';

const TRUST = { trustedPrivateNetworkEpgUrls: [], trustedInsecureTlsHosts: [] };
const listOf = (...names: string[]) =>
  `#EXTM3U\n${names.map((name) => `#EXTINF:-1,${name}\nhttp://stream.test/${name}`).join('\n')}\n`;

/**
 * Read anew at each request, so a test can change what the provider offers between an import and
 * an update.
 */
let channels = ['One'];
/**
 * The last entry of each list names the Referer header that came with the request. Lists from here
 * are therefore one entry longer than `channels`.
 */
const provider = createServer(({ url, headers }, response) => {
  if (url !== '/list.m3u') response.writeHead(404).end();
  else response.end(listOf(...channels, `for ${headers.referer}`));
});
const parseThread = new ParseThread();
let folder: string;
let address: string;
let database: DatabaseThreads;
let operations: ReturnType<typeof playlistOperations>;

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which can be read only after the server listens.
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  address = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`;
  folder = await mkdtemp(join(tmpdir(), 'tivox-lists-'));
  database = new DatabaseThreads({
    script: new URL('./bridge/database-worker.ts', import.meta.url),
    folder,
    operations: databaseOperations,
    onOperationEvent: () => {},
  });
  await database.open();
  operations = playlistOperations({
    database,
    parseThread,
    rules: new AddressRules({ privateAddresses: true, allowedHosts: [] }),
    // The web version's limit, which does not hold here.
    limits: { ...readHostOptions([], {}).limits.playlist, bytes: 1 },
  });
});
afterAll(async () => {
  provider.close();
  // Connections that fetch keeps alive would otherwise hold the server open.
  provider.closeAllConnections();
  // The database has its files in the folder, so it must have ended before the folder is removed.
  await Promise.all([database.end(), parseThread.end()]);
  await rm(folder, { recursive: true });
});

it('takes in lists from an address, a file and a text, and reads them again', async () => {
  const file = join(folder, 'own list.m3u');
  await writeFile(file, listOf('A', 'B'));
  const fromWeb = (await operations.importPlaylist({ url: `${address}/list.m3u` }, TRUST)) as PlaylistMeta;
  const fromFile = (await operations.importPlaylist(
    { filePath: file, title: 'File' },
    TRUST,
  )) as PlaylistMeta;
  const fromText = (await operations.importPlaylist(
    { text: listOf('C'), title: 'Text' },
    TRUST,
  )) as PlaylistMeta;
  // No title was given, so the last part of the address serves as one. The count is One and the
  // entry for the header.
  expect(fromWeb).toMatchObject({ title: 'list.m3u', count: 2, url: `${address}/list.m3u` });
  expect(fromFile).toMatchObject({ title: 'File', count: 2, filePath: file });
  await expect(
    operations.importPlaylist({ url: `${address}/none.m3u`, title: 'None' }, TRUST),
  ).rejects.toMatchObject({ status: 404 });
  await expect(operations.importPlaylist({ text: 'hello', title: 'No list' }, TRUST)).rejects.toMatchObject({
    status: 422,
  });
  // The two failed imports left nothing behind.
  expect(await database.ask('dbGetAppPlaylists')).toHaveLength(3);

  channels = ['One', 'Two'];
  await writeFile(file, listOf('A'));
  // One case for each way an update can go: a changed list, one whose id is not in the database,
  // one whose address now answers 404, a text that has no source to read again, and a changed
  // file. The outcomes come in the order of this input.
  const refreshed = (await operations.autoUpdatePlaylists(
    [
      { ...fromWeb, referrer: 'http://ref.test' },
      { ...fromWeb, _id: 'deleted', title: 'Deleted' },
      { ...fromWeb, title: 'Moved', url: `${address}/moved` },
      fromText,
      fromFile,
    ],
    TRUST,
  )) as { playlists: PlaylistMeta[]; outcomes: unknown[] };
  expect(refreshed.outcomes).toMatchObject([
    { title: 'list.m3u', status: 'updated' },
    { title: 'Deleted', status: 'skipped' },
    { title: 'Moved', status: 'failed', failure: { status: 404 } },
    { title: 'Text', status: 'skipped' },
    { title: 'File', status: 'updated' },
  ]);
  // Only updated lists are given back. The web list now has One, Two and the header entry, the
  // file just A. Moved has the same id as the web list, and its failure does not disturb the new
  // count.
  expect(new Map(refreshed.playlists.map(({ _id, count }) => [_id, count]))).toEqual(
    new Map([
      [fromWeb._id, 3],
      [fromFile._id, 1],
    ]),
  );
  // Read from the database, this shows that the new content was stored, and that the list's
  // `referrer` was sent as the Referer header.
  const stored = await database.ask('dbGetAppPlaylist', fromWeb._id);
  expect(stored?.playlist?.items.at(-1)?.name).toBe('for http://ref.test');
});

it('gives out a list that is not kept, also from a file', async () => {
  const file = join(folder, 'guest.m3u');
  await writeFile(file, listOf('A', 'B'));
  const answer = await operations.fetchPlaylistByUrl({ url: pathToFileURL(file).href }, TRUST);
  // The answer is JSON in pieces of bytes. They are joined before decoding, as a character may be
  // split between two of them.
  const list = JSON.parse(Buffer.concat((answer as FinishedJson).pieces).toString()) as Playlist;
  expect(list.playlist?.items.map(({ name }) => name)).toEqual(['A', 'B']);
  // The lists of the test before may still be stored, so this looks for the id instead of
  // expecting an empty database.
  expect((await database.ask('dbGetAppPlaylists')).map(({ _id }) => _id)).not.toContain(list._id);
});
