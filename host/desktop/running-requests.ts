import type { SourceProbe } from '../../common/portals/portal-requests.ts';
import { timeoutFailure } from '../net/request-failure.ts';

interface Running {
  importId?: string;
  cancel: AbortController;
}

/** Requests that the page may give up: those of an import, and all when it has gone. */
export class RunningRequests {
  readonly #running = new Set<Running>();

  /** A check also ends at its deadline. */
  async run<Result>(
    { importId, probe }: { importId?: string; probe?: SourceProbe },
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> {
    const request: Running = { importId, cancel: new AbortController() };
    let isLate = false;
    const timer =
      probe &&
      setTimeout(
        () => {
          isLate = true;
          request.cancel.abort();
        },
        Math.max(0, probe.deadlineAt - Date.now()),
      );
    this.#running.add(request);
    try {
      return await work(request.cancel.signal);
    } catch (error) {
      throw isLate ? timeoutFailure() : error;
    } finally {
      clearTimeout(timer);
      this.#running.delete(request);
    }
  }

  /** Without an import: all of them. Answers whether there was any. */
  cancel(id?: string): boolean {
    const found = [...this.#running].filter((request) => id === undefined || request.importId === id);
    for (const { cancel } of found) cancel.abort();
    return found.length > 0;
  }
}
