/*
 * Runs the database threads with their real worker script on files in temporary folders. The first
 * group talks to the threads directly and follows the events of a long store, a cancelled one and
 * the opening of a damaged file. The second group lets another process refresh two sources, kills
 * it, and then reads the same folder with new threads to see what is left.
 */
import { fork } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout } from 'node:timers/promises';
import { describe, expect, it, onTestFinished } from 'vitest';
import type { DbOperationEvent } from '../../../common/bridge/bridge-records.ts';
import { DatabaseThreads } from '../../database/database-threads.ts';
import { toJsonLines } from '../../threads/json-lines.ts';
import { databaseOperations } from './database-operations.ts';

/**
 * Vitest runs these hooks in reverse order, so threads started in the folder end before it is
 * removed.
 */
function newFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'tivox-host-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/**
 * `events` is filled while operations run, so a test sees later events in the same array.
 */
function startThreads(folder: string) {
  const events: DbOperationEvent[] = [];
  const threads = new DatabaseThreads({
    folder,
    script: new URL('./database-worker.ts', import.meta.url),
    operations: databaseOperations,
    onOperationEvent: (event) => events.push(event),
  });
  // A test may have ended the threads itself, and a second end that fails must not fail the test.
  onTestFinished(() => threads.end().catch(() => undefined));
  return { threads, events };
}

const SERVER = 'http://portal.example';
/**
 * `call` takes its arguments as the page sends them, a JSON list in bytes, while `ask` takes plain
 * values.
 */
const json = (...args: unknown[]) => new TextEncoder().encode(JSON.stringify(args));
const films = (count: number) =>
  Array.from({ length: count }, (_, at) => ({ stream_id: at + 1, name: `Film ${at}` }));

describe('the threads of the database', () => {
  it('report a long operation under its id and cancel one that still waits', async () => {
    const { threads, events } = startThreads(newFolder());
    await threads.open();
    await threads.call('dbUpsertAppPlaylist', json({ _id: 'a', serverUrl: SERVER }));
    // Gives back the promise without waiting, so that a second store can be queued while the first
    // runs.
    const store = (count: number, operationId: string) => {
      const [categories, titles] = [[], films(count)].map(toJsonLines);
      return threads.ask('storeXtreamCatalogue', 'a', categories, titles, SERVER, 'movie', operationId);
    };
    const first = store(2500, 'first');
    const second = store(5, 'second');
    // The first store is still at work, so the second is cancelled before it begins. An id that
    // nobody uses is answered with `success: false` and no error.
    expect(threads.cancelOperation('second')).toEqual({ success: true });
    expect(threads.cancelOperation('unknown')).toEqual({ success: false });
    await expect(second).rejects.toMatchObject({ name: 'AbortError' });
    expect(events.at(-1)).toMatchObject({ operationId: 'second', status: 'cancelled' });
    expect(await first).toEqual({ success: true, count: 2500 });

    const ofFirst = events.filter(({ operationId }) => operationId === 'first');
    const progress = { operation: 'save-content', phase: 'saving-content', status: 'progress', total: 2500 };
    // Progress comes in steps of at most 2000 titles: 2500 are reported as 2000 and 500, which add
    // up to the total.
    expect(ofFirst).toEqual([
      { operationId: 'first', operation: 'save-content', status: 'started' },
      ...[2000, 500].map((increment) => ({ operationId: 'first', ...progress, increment })),
      { operationId: 'first', operation: 'save-content', status: 'completed', current: 2500, total: 2500 },
    ]);
    expect(
      await threads.ask('dbGetContentPart', 'a', 'movie', { after: -1, positions: 10_000 }),
    ).toHaveLength(2500);
  });

  it('say at the start that a file is damaged', async () => {
    const folder = newFolder();
    // Text under the database's name is enough to be found damaged when the threads open, before
    // any operation asks for data.
    writeFileSync(join(folder, 'tivox.sqlite'), 'not a database');
    const { threads } = startThreads(folder);
    await expect(threads.open()).rejects.toMatchObject({
      code: 'database-damaged',
      message: expect.stringContaining('tivox.sqlite'),
    });
  });
});

describe('a host that is killed', () => {
  it('leaves each source whole, and what the user made of it', async () => {
    const folder = newFolder();
    let finished = 0;
    // The rounds share one folder, so each host begins with what the kill before it left. The
    // growing delay lets the kill fall at different steps of a refresh.
    for (const delay of [0, 20, 40, 60, 80]) {
      // Numbers go on from the last finished refresh, so a title from an earlier round can be told
      // from a new one.
      const host = fork(join(import.meta.dirname, 'refreshing-host.ts'), [folder, String(finished + 1)]);
      host.on('message', (refresh) => (finished = Number(refresh)));
      // One whole refresh has to be reported first, so that both sources and the favorite exist
      // before the kill.
      await once(host, 'message');
      await setTimeout(delay);
      // SIGKILL cannot be caught, so the host has no chance to finish or tidy up.
      host.kill('SIGKILL');
      await once(host, 'exit');

      const { threads } = startThreads(folder);
      await threads.open();
      const films = await threads.ask('dbGetContentPart', 'portal', 'movie', {
        after: -1,
        positions: 10_000,
      });
      const status = await threads.ask('dbGetAppState', 'xtream-import-status:portal:movie');
      const list = await threads.ask('dbGetAppPlaylist', 'list');
      const favorites = await threads.ask('dbGetFavorites', 'portal');
      // The next host opens the same folder, so these threads have to be done with it.
      await threads.end();

      // Keeps each refresh number once: `Title 0 of 3` and `Title 1 of 3` give [3], and a mix of
      // two refreshes gives two numbers.
      const refreshesOf = (names: string[]) => [
        ...new Set(names.map((name) => Number(/\d+$/.exec(name)?.[0]))),
      ];
      expect(films).toHaveLength(4000);
      // A half refresh is not taken for a whole one.
      if (status === 'completed') expect(refreshesOf(films.map(({ title }) => title))).toHaveLength(1);
      expect(list?.playlist?.items).toHaveLength(4000);
      const [refresh, ...others] = refreshesOf(list?.playlist?.items.map(({ name }) => name) ?? []);
      expect(others).toEqual([]);
      // The list may be one refresh ahead: if the kill falls after refresh 4 is stored but before
      // it is reported, `finished` is still 3.
      expect(refresh).toBeGreaterThanOrEqual(finished);
      // The host adds the same favorite in each refresh, and it must neither be lost nor doubled.
      expect(favorites).toHaveLength(1);
    }
  });
});
