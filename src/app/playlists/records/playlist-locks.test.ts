/*
 * Checks the order in which writes, edits and the deletion of all sources run. Two instances on
 * one lock manager play two tabs: each has its own queue and set of edited sources, so only the
 * locks connect them. The work steps write to a log, and the tests compare positions in it.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { type PlaylistEditLock, PlaylistWriteLocks } from './playlist-locks';

/** Node.js has the locks of the browsers, jsdom has not. */
const { locks } = (
  globalThis as unknown as { process: { getBuiltinModule(name: string): { locks: LockManager } } }
).process.getBuiltinModule('node:worker_threads');

const moment = (): Promise<void> => new Promise((resolve) => setTimeout(resolve, 20));

describe('PlaylistWriteLocks', () => {
  let id: string;
  let page: PlaylistWriteLocks;
  let otherTab: PlaylistWriteLocks;
  let log: string[];
  beforeEach(() => {
    // A fresh id for each test, so that a source lock still held by an earlier one can't block it.
    id = crypto.randomUUID();
    page = new PlaylistWriteLocks(locks);
    otherTab = new PlaylistWriteLocks(locks);
    log = [];
  });

  // The pause between the two entries gives other work the chance to slip in if nothing holds it
  // back.
  const work = (name: string) => async (): Promise<void> => {
    log.push(`${name} begins`);
    await moment();
    log.push(`${name} ends`);
  };

  async function edit(tab: PlaylistWriteLocks): Promise<Extract<PlaylistEditLock, { status: 'acquired' }>> {
    const lock = await tab.tryEdit(id);
    if (lock.status !== 'acquired') throw new Error(lock.status);
    return lock;
  }

  // The tabs are given as functions because they don't exist yet when this table is built.
  it.each<[string, () => PlaylistWriteLocks | undefined]>([
    ['in one page', () => undefined],
    ['in two tabs', () => otherTab],
  ])('writes a source one after the other %s, also after a failure', async (_, other) => {
    // A rejected write must free the queue and the lock, or the two writes after it would never
    // begin.
    const failed = page.write(id, () => Promise.reject(new Error('full')));
    const writes = [page.write(id, work('first')), (other() ?? page).write(id, work('second'))];
    await expect(failed).rejects.toThrow('full');
    await Promise.all(writes);
    expect(log.map((line) => line.split(' ')[1])).toEqual(['begins', 'ends', 'begins', 'ends']);
  });

  it('deletes all sources only while nobody writes one', async () => {
    const write = page.write(id, work('write'));
    // Gives the write time to take its shared lock before the deletion asks for the exclusive one.
    await moment();
    await Promise.all([write, otherTab.writeAll(work('deletion')), page.write(id, work('late write'))]);
    expect(log.indexOf('deletion begins')).toBeGreaterThan(log.indexOf('write ends'));
    expect(log.indexOf('late write begins')).toBeGreaterThan(log.indexOf('deletion ends'));
  });

  it('lets the page that edits a source write it, and nobody else', async () => {
    const lock = await edit(page);
    // Waits for the source's lock, which the edit holds. The page's own write skips the locks,
    // because the source is in its set of edited ones.
    const foreign = otherTab.write(id, work('foreign write'));
    await page.write(id, work('own write'));
    expect(log).toEqual(['own write begins', 'own write ends']);

    // Asked for before the release, which goes through the same queue. So the edit ends, and the
    // lock is freed, only after this write.
    const last = page.write(id, work('last write'));
    lock.release();
    await lock.released;
    expect(log).toContain('last write ends');
    await Promise.all([last, foreign]);
    expect(log.indexOf('foreign write begins')).toBeGreaterThan(log.indexOf('last write ends'));
  });

  it('does not take a short write of its own page for an edit', async () => {
    const write = page.write(id, work('write'));
    // The edit waits in the page's queue until the write has ended, so it finds the lock free
    // instead of reporting 'busy'.
    const lock = await edit(page);
    expect(log).toContain('write ends');
    lock.release();
    await write;
  });

  it('allows one edit at a time', async () => {
    const first = await edit(page);
    expect(await page.tryEdit(id)).toEqual({ status: 'busy' });
    expect(await otherTab.tryEdit(id)).toEqual({ status: 'busy' });
    first.release();
    await first.released;
    const second = await edit(otherTab);
    // A second release does nothing, so the other tab's edit still stands.
    first.release();
    expect(await page.tryEdit(id)).toEqual({ status: 'busy' });
    second.release();
  });

  it('edits and writes in a browser without locks too', async () => {
    const insecure = new PlaylistWriteLocks(undefined);
    const lock = await edit(insecure);
    // Without locks the page's own set of edited sources is what answers 'busy'.
    expect(await insecure.tryEdit(id)).toEqual({ status: 'busy' });
    await insecure.write(id, work('write'));
    expect(log).toHaveLength(2);
    lock.release();
    await lock.released;
    // Succeeds only because the release took the source out of that set.
    await edit(insecure);
  });
});
