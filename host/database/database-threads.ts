import type { DbOperationEvent, OpResult } from '../../common/bridge/bridge-records.ts';
import type { DesktopOperations } from '../../common/bridge/desktop-bridge.ts';
import { readArguments } from '../threads/call-arguments.ts';
import { hostLog } from '../host-log.ts';
import { HostThread } from '../threads/host-thread.ts';
import type {
  HostDatabaseOperations,
  HostGuideOperations,
  HostTransferOperations,
} from './host-operations.ts';
import type { DatabaseThread, Step } from './operations.ts';

/** Where a thread of the database finds its file, and which of them it is. */
export interface DatabaseWorkerData {
  folder: string;
  thread: DatabaseThread;
}

export interface DatabaseCall {
  /** The arguments in order, also as one list in JSON. */
  args: Uint8Array | unknown[];
  /** Progress is reported under this id. */
  operationId?: string;
}

export interface DatabaseProgress extends Step {
  operationId: string;
}

export interface DatabaseThreadsOptions {
  folder: string;
  /** The worker; it calls `serveDatabase`. */
  script: URL;
  /** All operations under their thread, as the worker runs them. */
  operations: Record<DatabaseThread, object>;
  onOperationEvent(event: DbOperationEvent): void;
  onRepeatedDeath?(error: Error): void;
}

type Calls = DesktopOperations & HostDatabaseOperations & HostGuideOperations & HostTransferOperations;

/** They report their progress and can be cancelled by the id that is the argument at `idAt`, if it is there. */
const LONG_OPERATIONS: Partial<Record<string, { operation: DbOperationEvent['operation']; idAt: number }>> = {
  storeXtreamCatalogue: { operation: 'save-content', idAt: 5 },
  dbDeletePlaylist: { operation: 'delete-playlist', idAt: 1 },
};

interface RunningOperation {
  operation: DbOperationEvent['operation'];
  cancel: AbortController;
  total?: number;
}

/** The database as the main thread sees it, which itself never waits for a file. */
export class DatabaseThreads {
  readonly #options: DatabaseThreadsOptions;
  readonly #threads: Record<DatabaseThread, HostThread>;
  readonly #running = new Map<string, RunningOperation>();

  constructor(options: DatabaseThreadsOptions) {
    this.#options = options;
    const start = (thread: DatabaseThread) =>
      new HostThread(options.script, {
        workerData: { folder: options.folder, thread } satisfies DatabaseWorkerData,
        onEvent: (_event, data) => this.#reportProgress(data as DatabaseProgress),
        onRepeatedDeath: options.onRepeatedDeath,
      });
    this.#threads = { read: start('read'), catalogue: start('catalogue'), write: start('write') };
  }

  /** Rejects with the `code` `database-damaged` or `database-newer` when a file can't be used. */
  async open(): Promise<void> {
    const { read, catalogue, write } = this.#threads;
    await write.call('replaceDamagedGuide', { args: [] } satisfies DatabaseCall);
    await this.ask('prepareStart');
    await Promise.all(
      [read, catalogue].map((thread) => thread.call('open', { args: [] } satisfies DatabaseCall)),
    );
    this.ask('renewTitleColumns').catch((error: Error) =>
      hostLog.error(`Stored titles could not be brought up to date`, error),
    );
  }

  /** Passes the call of a page on. The answer is JSON. */
  async call(name: string, args: DatabaseCall['args']): Promise<Uint8Array> {
    const { operation, idAt = 0 } = LONG_OPERATIONS[name] ?? {};
    const operationId = operation && (Array.isArray(args) ? args : readArguments(args))[idAt];
    if (!operation || typeof operationId !== 'string') {
      return this.#threadOf(name).call(name, { args } satisfies DatabaseCall);
    }

    const running: RunningOperation = { operation, cancel: new AbortController() };
    this.#running.set(operationId, running);
    const report = (event: Partial<DbOperationEvent> & Pick<DbOperationEvent, 'status'>) =>
      this.#options.onOperationEvent({ operationId, operation, ...event });
    report({ status: 'started' });
    try {
      const answer = await this.#threadOf(name).call(
        name,
        { args, operationId } satisfies DatabaseCall,
        running.cancel.signal,
      );
      const { total } = running;
      report({ status: 'completed', ...(total !== undefined && { current: total, total }) });
      return answer;
    } catch (error) {
      report({ status: (error as Error).name === 'AbortError' ? 'cancelled' : 'error' });
      throw error;
    } finally {
      this.#running.delete(operationId);
    }
  }

  /** Asks something for the host itself. */
  async ask<Name extends keyof Calls>(
    name: Name,
    ...args: Parameters<Calls[Name]>
  ): Promise<Awaited<ReturnType<Calls[Name]>>> {
    const answer = await this.call(name, args);
    return JSON.parse(new TextDecoder().decode(answer)) as Awaited<ReturnType<Calls[Name]>>;
  }

  /** Stops a long operation, also one that still waits for its turn. */
  cancelOperation(operationId: string): OpResult {
    const running = this.#running.get(operationId);
    running?.cancel.abort();
    return { success: running !== undefined };
  }

  /**
   * What was asked for before is still done. The last one to close a file completes it; of two that close together,
   * each may leave that to the other.
   */
  async end(): Promise<void> {
    const { read, catalogue, write } = this.#threads;
    for (const thread of [read, catalogue, write]) await close(thread);
  }

  #threadOf(name: string): HostThread {
    const { operations } = this.#options;
    const thread = (Object.keys(operations) as DatabaseThread[]).find((thread) =>
      Object.hasOwn(operations[thread], name),
    );
    if (!thread) throw new Error(`The database has no operation ${name}`);
    return this.#threads[thread];
  }

  #reportProgress({ operationId, ...step }: DatabaseProgress): void {
    const running = this.#running.get(operationId);
    if (!running) return;
    running.total = step.total;
    this.#options.onOperationEvent({
      operationId,
      operation: running.operation,
      status: 'progress',
      ...step,
    });
  }
}

async function close(thread: HostThread): Promise<void> {
  await thread.call('close', { args: [] } satisfies DatabaseCall);
  await thread.end();
}
