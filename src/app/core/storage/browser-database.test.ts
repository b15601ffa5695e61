/*
 * Runs `BrowserDatabase` against IndexedDB itself: transactions that hold or fail as a whole,
 * upgrades between two connections, reopening after a lost connection, and the codes given to
 * browser errors. Each test gets a database of its own, which opens only at its first use.
 */
import { openDB } from 'idb';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import type { ParsedM3uPlaylist, PlaylistMeta } from '~common/playlists/playlist';
import { BrowserDatabase, INDEXED_DB_CONFIG } from './browser-database';

const record = (id: string, title = id): PlaylistMeta => ({ _id: id, title }) as PlaylistMeta;

describe('BrowserDatabase', () => {
  let config: typeof INDEXED_DB_CONFIG;
  let database: BrowserDatabase;
  beforeEach(() => {
    // A random name keeps records and version upgrades of one test out of the next.
    config = { ...INDEXED_DB_CONFIG, name: crypto.randomUUID() };
    database = new BrowserDatabase(config);
  });
  afterEach(() => database.close());

  const titles = (): Promise<(string | undefined)[]> =>
    database.read(['playlists'], async (transaction) =>
      (await transaction.store.getAll()).map(({ title }) => title),
    );

  it('stores both parts of a source or none', async () => {
    const content = { items: [] } as unknown as ParsedM3uPlaylist;
    await database.change(['playlists', 'playlist-content'], async (transaction) => {
      await transaction.objectStore('playlists').put(record('a'));
      await transaction.objectStore('playlist-content').put(content, ['a', 0]);
    });
    // The record of 'b' is already put when the work throws, so its absence below shows that the
    // transaction was aborted. The error arrives unchanged because its name, 'Error', stands for
    // no storage failure.
    const failed = database.change(['playlists', 'playlist-content'], async (transaction) => {
      await transaction.objectStore('playlists').put(record('b'));
      throw new Error('no such source');
    });
    await expect(failed).rejects.toThrow('no such source');
    expect(await titles()).toEqual(['a']);
  });

  it('loses no change when two read and write the same record', async () => {
    await database.change(['playlists'], (transaction) => transaction.store.put(record('a', '')));
    // Read-write transactions on the same store run one after another in the order they were
    // created. Each `get` therefore sees the title left by the one before: '', 'x', 'xy', and at
    // last 'xyz'.
    const append = (letter: string): Promise<unknown> =>
      database.change(['playlists'], async ({ store }) => {
        const stored = await store.get('a');
        await store.put(record('a', `${stored?.title}${letter}`));
      });
    await Promise.all(['x', 'y', 'z'].map(append));
    expect(await titles()).toEqual(['xyz']);
  });

  it('names an upgrade that another tab blocks, and goes on when that tab is gone', async () => {
    // This connection has no `blocking` handler, so it stays open when a higher version is asked
    // for and holds the upgrade up.
    const otherTab = await openDB(config.name, config.version);
    // The instance from `beforeEach` was never used and so holds no connection that could block as
    // well. After 30 ms the callers get an error, while the opening itself goes on waiting.
    database = new BrowserDatabase({ ...config, version: config.version + 1, openingPatienceMs: 30 });
    await expect(titles()).rejects.toMatchObject({ code: 'storage-blocked' });
    otherTab.close();
    // The first opening completes late and takes the place of the failed connection, so repeated
    // reads succeed in the end.
    await expect.poll(titles).toEqual([]);
  });

  it('makes room for an upgrade in another tab, then says that this page is outdated', async () => {
    // Opens the connection first; without it there would be nothing to make room.
    await titles();
    const newer = new BrowserDatabase({ ...config, version: config.version + 1 });
    // The upgrade can finish only because `database` closes itself when told of it. Its next read
    // asks for the lower version, which the browser refuses with a `VersionError`.
    await newer.change(['values'], (transaction) => transaction.store.put(1, 'a'));
    await expect(titles()).rejects.toMatchObject({ code: 'storage-outdated' });
    newer.close();
  });

  it('opens again when the browser has closed the connection', async () => {
    await titles();
    // Reaches past `private` to close the connection without `BrowserDatabase` noticing. The next
    // transaction then fails with an `InvalidStateError`, upon which it opens anew and tries once
    // more.
    const connection = await (database as unknown as { connection: Promise<IDBDatabase> }).connection;
    connection.close();
    expect(await titles()).toEqual([]);
  });

  it.each([
    ['QuotaExceededError', 'storage-full'],
    ['SecurityError', 'storage-refused'],
    ['UnknownError', 'storage-damaged'],
  ])('reports %s as %s', async (name, code) => {
    // The error comes from the work itself, so the code is found by the name of the error alone.
    const write = database.change(['values'], () => Promise.reject(new DOMException('', name)));
    await expect(write).rejects.toMatchObject({ name: 'BrowserStorageError', code });
  });
});
