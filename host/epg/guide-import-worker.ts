import { setImmediate } from 'node:timers/promises';
import { workerData } from 'node:worker_threads';
import type { EpgTrustOptions } from '../../common/bridge/bridge-records.ts';
import type { Database } from '../database/database.ts';
import { emptyDamagedGuide, emptyGuide, isGuideUnused, openGuide } from '../database/open-database.ts';
import { fromPlainError, toPlainError } from '../threads/plain-error.ts';
import type { PlainError } from '../threads/plain-error.ts';
import { serveThread } from '../threads/thread-port.ts';
import type { CancelFlag } from '../threads/thread-port.ts';
import { requireRoom } from './disk-room.ts';
import { IncompleteGuide, importGuide } from './guide-import.ts';
import { fetchGuide, readGuide } from './guide-source-reader.ts';
import { removeUnusedRows, returnRoom, storeSlice } from './new-guide.ts';

export interface GuideWorkerData {
  folder: string;
}

export interface GuideFetchCall {
  address: string;
  /** The addresses of the lists that use it. */
  lists: string[];
  trust: EpgTrustOptions;
  path: string;
}

export interface GuideImportCall {
  source: string;
  path: string;
  /** Why the file may lack its end. */
  brokenOffBy?: PlainError | null;
}

const { folder } = workerData as GuideWorkerData;
let opened: Database | undefined;
let isSound = false;

function open(): Database {
  if (!opened) {
    opened = openGuide(folder);
    // Rows are only added at the end, so there is little to look up again.
    opened.execute('PRAGMA cache_size = -8192');
  }
  return opened;
}

const throwIfFull = (): void => requireRoom(folder, open());

/** A provider may be silent for long, so the flag is looked at by the clock too. */
async function withSignal<Result>(
  cancel: CancelFlag,
  work: (signal: AbortSignal) => Promise<Result>,
): Promise<Result> {
  const controller = new AbortController();
  const timer = setInterval(() => {
    if (cancel.isCancelled) controller.abort();
  }, 50);
  try {
    return await work(controller.signal);
  } finally {
    clearInterval(timer);
    // Lets go of the provider when the import stopped before the end.
    controller.abort();
  }
}

serveThread({
  fetch: (call: GuideFetchCall, cancel) =>
    withSignal(cancel, async (signal) => {
      const failure = await fetchGuide(call, signal, throwIfFull);
      return failure && toPlainError(failure);
    }),

  import: ({ source, path, brokenOffBy }: GuideImportCall, cancel) =>
    withSignal(cancel, async (signal) => {
      try {
        return await importGuide(open(), source, readGuide(path, signal), () => {
          cancel.throwIfCancelled();
          throwIfFull();
        });
      } catch (error) {
        throw brokenOffBy && error instanceof IncompleteGuide ? fromPlainError(brokenOffBy) : error;
      }
    }),

  /** The programmes of all sources are gone at once but for those named; their rows go afterwards. */
  keepOnly(sources: string[]) {
    storeSlice(open());
    open().run`DELETE FROM epg_guides WHERE url NOT IN (SELECT value FROM json_each(${sources}))`;
  },

  forget(source: string) {
    storeSlice(open());
    open().run`DELETE FROM epg_guides WHERE url = ${source}`;
  },

  /** Never while an import runs: its rows are unused until its end. */
  async removeUnusedRows(_: unknown, cancel: CancelFlag) {
    if (!isSound) await emptyDamagedGuide(folder);
    isSound = true;
    if (isGuideUnused(open())) await emptyGuide(folder);
    while (!cancel.isCancelled && removeUnusedRows(open())) await setImmediate();
    while (!cancel.isCancelled && returnRoom(open())) await setImmediate();
  },

  close() {
    opened?.close();
    opened = undefined;
  },
});
