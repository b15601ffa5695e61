/** Browsers slow down the timers of a page in the background, but not those of its workers. */
const WORKER_PROGRAM = `
  let timer;
  onmessage = ({ data }) => {
    clearInterval(timer);
    if (data > 0) timer = setInterval(() => postMessage(null), data);
  };`;

/** Calls back again and again, until the returned function is called. */
export function startWorkerInterval(callback: () => void, milliseconds: number): () => void {
  const startPageTimer = (): (() => void) => {
    const timer = setInterval(callback, milliseconds);
    return () => clearInterval(timer);
  };

  const thread = startTimerThread();
  if (!thread) return startPageTimer();
  const { worker, address } = thread;
  let stop = (): void => {
    worker.onmessage = null;
    worker.onerror = null;
    worker.terminate();
    URL.revokeObjectURL(address);
  };
  worker.onmessage = () => callback();
  worker.onerror = () => {
    stop();
    stop = startPageTimer();
  };
  worker.postMessage(milliseconds);
  return () => stop();
}

function startTimerThread(): { worker: Worker; address: string } | undefined {
  if (typeof Worker === 'undefined' || typeof URL.createObjectURL !== 'function') return undefined;
  const address = URL.createObjectURL(new Blob([WORKER_PROGRAM], { type: 'text/javascript' }));
  try {
    return { worker: new Worker(address), address };
  } catch {
    URL.revokeObjectURL(address);
    return undefined;
  }
}
