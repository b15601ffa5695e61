export interface LatestRequestTracker {
  /** Begins a request and gives its ticket; every earlier ticket is outdated from now on. */
  start(): number;
  isLatest(ticket: number): boolean;
}

/** Tells the answer to the latest request from late answers to earlier ones, which are to be dropped. */
export function createLatestRequestTracker(): LatestRequestTracker {
  let latest = 0;
  return {
    start: () => ++latest,
    isLatest: (ticket) => ticket === latest,
  };
}

/** Runs a task when all tasks handed over before it have ended, however they ended. */
export type SerialQueue = <T>(task: () => T | Promise<T>) => Promise<T>;

export function createSerialQueue(): SerialQueue {
  let last: Promise<unknown> = Promise.resolve();
  return (task) => {
    const run = last.then(task);
    last = run.catch(() => undefined);
    return run;
  };
}
