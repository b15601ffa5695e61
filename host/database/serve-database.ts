/*
 * Answers the calls of one database thread: each runs its operation on a connection that the first
 * call opens and later ones share. A plain answer goes back at once; a generator is stepped
 * through in the queue of its source, with progress sent as events. After `close` the next call
 * opens a new connection.
 */
import { workerData } from 'node:worker_threads';
import { readArguments } from '../threads/call-arguments.ts';
import { reportEvent, serveThread } from '../threads/thread-port.ts';
import type { CancelFlag } from '../threads/thread-port.ts';
import type { DatabaseCall, DatabaseProgress, DatabaseWorkerData } from './database-threads.ts';
import type { Database } from './database.ts';
import { nameFullDisk } from './full-disk.ts';
import { SourceQueue, runLongOperation } from './long-operation.ts';
import { nameDamage, openForReading, openLibrary, replaceDamagedGuide } from './open-database.ts';
import type { DatabaseThread, LongOperation } from './operations.ts';

type Run = (database: Database, ...args: unknown[]) => unknown;

/** Makes this worker the thread of the database that its data names. */
export function serveDatabase(operations: Record<DatabaseThread, object>): void {
  const { folder, thread } = workerData as DatabaseWorkerData;
  const queue = new SourceQueue();
  let database: Database | undefined;
  const open = () => (database ??= thread === 'write' ? openLibrary(folder) : openForReading(folder));

  const serve = (run: Run) => async (call: DatabaseCall, cancel: CancelFlag) => {
    try {
      const args = Array.isArray(call.args) ? call.args : readArguments(call.args);
      const answer = run(open(), ...args);
      if (!isLongOperation(answer)) return answer;
      // The first argument names the source. A waiting generator has run none of its body yet, so
      // it starts from what the one before it left.
      return await queue.run(String(args[0]), () =>
        runLongOperation(answer, open(), cancel, (step) => {
          const { operationId } = call;
          if (operationId) reportEvent('progress', { operationId, ...step } satisfies DatabaseProgress);
        }),
      );
    } catch (error) {
      throw nameDamage(nameFullDisk(error, folder), `A database file in ${folder}`);
    }
  };

  const served = Object.entries(operations[thread]).map(([name, run]) => [name, serve(run as Run)]);
  serveThread({
    ...Object.fromEntries(served),
    open: serve(() => null),
    replaceDamagedGuide: serve(() => replaceDamagedGuide(folder)),
    // Long operations pause between steps with the connection still in use, so they must settle
    // before it closes.
    async close() {
      await queue.idle();
      database?.close();
      database = undefined;
    },
  });
}

/**
 * Arrays and null have no `next`, so such answers pass as plain ones.
 */
function isLongOperation(answer: unknown): answer is LongOperation<unknown> {
  return typeof (answer as LongOperation<unknown> | undefined)?.next === 'function';
}
