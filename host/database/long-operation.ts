import { setImmediate } from 'node:timers/promises';
import type { CancelFlag } from '../threads/thread-port.ts';
import type { Database } from './database.ts';
import type { LongOperation, Step } from './operations.ts';

/**
 * Takes the steps of an operation one by one. Between two that stand outside of a transaction, other calls
 * get their turn. A cancelled operation leaves what was there before.
 */
export async function runLongOperation<Answer>(
  operation: LongOperation<Answer>,
  database: Database,
  cancel: CancelFlag,
  report: (step: Step) => void,
): Promise<Answer> {
  try {
    for (;;) {
      cancel.throwIfCancelled();
      const step = operation.next();
      if (step.done) return step.value;
      if (step.value) report(step.value);
      if (!database.isInTransaction) await setImmediate();
    }
  } finally {
    operation.return(undefined as Answer);
  }
}

/** Lets the long operations on one source run one after another. */
export class SourceQueue {
  readonly #last = new Map<string, Promise<unknown>>();

  async run<Answer>(playlistId: string, work: () => Promise<Answer>): Promise<Answer> {
    const before = this.#last.get(playlistId);
    const running = before ? before.then(work, work) : work();
    this.#last.set(playlistId, running);
    try {
      return await running;
    } finally {
      if (this.#last.get(playlistId) === running) this.#last.delete(playlistId);
    }
  }

  /** Settles when nothing runs or waits any more. */
  async idle(): Promise<void> {
    await Promise.allSettled(this.#last.values());
  }
}
