/*
 * Runs whole imports against a demo provider on this machine, with a real parse thread and a
 * database in a temporary folder. The tests share all of these, and the user name picks how the
 * provider behaves. A test either compares what the database holds afterwards or expects the
 * import to fail with a certain code.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { startDemoProvider } from '../../demo/provider.ts';
import type { DemoProvider } from '../../demo/provider.ts';
import { DatabaseThreads } from '../database/database-threads.ts';
import { readHostOptions } from '../host-options.ts';
import { AddressRules } from '../net/address-rules.ts';
import { ParseThread } from '../threads/parse-thread.ts';
import { databaseOperations } from './bridge/database-operations.ts';
import { importXtream } from './xtream-import.ts';

const FILMS = 40;

let provider: DemoProvider;
let threads: DatabaseThreads;
const parseThread = new ParseThread();
const folder = mkdtempSync(join(tmpdir(), 'tivox-import-'));

beforeAll(async () => {
  provider = await startDemoProvider({ port: 0, channels: 40, films: FILMS, series: 8 });
  threads = new DatabaseThreads({
    folder,
    script: new URL('./bridge/database-worker.ts', import.meta.url),
    operations: databaseOperations,
    onOperationEvent: () => {},
  });
  await threads.open();
});
// The threads end before the folder with their database is removed.
afterAll(async () => {
  await threads.end();
  await parseThread.end();
  await provider.close();
  rmSync(folder, { recursive: true, force: true });
});

/**
 * Asks for far more positions than the 40 films, so surplus ones would be seen too.
 */
const storedFilms = (playlistId: string) =>
  threads.ask('dbGetContentPart', playlistId, 'movie', { after: -1, positions: 10_000 });

/**
 * The user name also serves as the playlist's id, which keeps the films of different accounts
 * apart. Without a signal of its own, an import gets one that is never aborted.
 */
async function importFilms(username: string, signal = new AbortController().signal) {
  const { address: url } = provider;
  const account = { username, password: 'demo' };
  await threads.ask('dbUpsertAppPlaylist', { _id: username, title: '', serverUrl: url, ...account });
  const { limits } = readHostOptions([], {});
  const userAgent = username === 'user-agent' ? 'TivoxDemo/1.0' : undefined;
  await importXtream(
    { playlistId: username, type: 'movie', url, ...account, userAgent, operationId: `of ${username}` },
    {
      rules: new AddressRules({ privateAddresses: true, allowedHosts: [] }),
      limits: limits.xtream,
      listLimits: limits.xtreamList,
      parseThread,
      signal,
    },
    threads,
  );
  return {
    films: await storedFilms(username),
    categories: await threads.ask('dbGetCategories', username, 'movies'),
  };
}

// The habits differ, but the outcome must not: 40 films, none without a title, and no category
// without a name.
describe('the films of an account', () => {
  it.each([
    'demo',
    'object-lists',
    'cookie',
    'moved',
    'few-requests',
    'user-agent',
    'notice',
    'unended',
    'false-gzip',
    'bare-gzip',
    'double-gzip',
    'odd-categories',
    'odd-ids',
    'many-categories',
    'expired-clip',
    'no-groups',
  ])('come whole from a server with the habit %s', async (username) => {
    const { films, categories } = await importFilms(username);
    expect(films).toHaveLength(FILMS);
    expect(films.every(({ title }) => title !== '')).toBe(true);
    expect(categories.every(({ name }) => name !== '')).toBe(true);
  });

  it.each(['503', 'refuse'])(
    'come though the server is busy for a moment and answers with %s',
    async (fail) => {
      // Fails just one request, and just the one for the films, so the import has to ask again to
      // succeed.
      const rule = { path: '/player_api.php', query: 'action=get_vod_streams', fail, times: 1 };
      await fetch(`${provider.address}/control`, { method: 'POST', body: JSON.stringify(rule) });
      // Earlier tests may have filled this playlist already; films that were added rather than
      // replaced would make more than 40.
      expect((await importFilms('demo')).films).toHaveLength(FILMS);
    },
  );

  it.each([
    ['expired', 'xtream-expired'],
    ['disabled', 'xtream-inactive'],
    ['protection', 'provider-protection'],
    ['error-answer', 'xtream-no-list'],
    ['busy', 'xtream-no-list'],
    ['adverts', 'provider-moved'],
  ])('do not come from an account that is %s, and the failure says why', async (username, code) => {
    await expect(importFilms(username)).rejects.toMatchObject({ code });
  });

  // Compares the films themselves with those from before, as an equal count could hide a change.
  it('stay when the server sends no list the next time', async () => {
    // Without a query the rule isn't bound to one action, unlike the one for the busy server.
    const answer = (fail: string | null) =>
      fetch(`${provider.address}/control`, {
        method: 'POST',
        body: JSON.stringify({ path: '/player_api.php', fail }),
      });
    const before = await importFilms('demo');
    await answer('empty');
    await expect(importFilms('demo')).rejects.toMatchObject({ code: 'xtream-no-list' });
    // Lifts the rule, as the provider is shared with the tests that follow.
    await answer(null);
    expect(await storedFilms('demo')).toEqual(before.films);
  });

  it('do not come when nobody wants them any more', async () => {
    const cancel = new AbortController();
    const films = importFilms('forever', cancel.signal);
    // The call has got no further than its first await, which stores the playlist, so the import
    // itself begins with a signal that is already aborted.
    cancel.abort();
    await expect(films).rejects.toMatchObject({ name: 'AbortError' });
    expect(await storedFilms('forever')).toEqual([]);
  });
});
