import { Worker, type WorkerOptions } from 'node:worker_threads';
import { abortError, fromPlainError } from './plain-error.ts';
import type { ThreadCall, ThreadMessage } from './thread-port.ts';

interface Waiting {
  resolve(answer: Uint8Array): void;
  reject(error: Error): void;
}

export interface ThreadOptions extends Pick<WorkerOptions, 'resourceLimits' | 'workerData'> {
  onEvent?(event: string, data: unknown): void;
  /** The thread died for the second time within a minute. */
  onRepeatedDeath?(error: Error): void;
}

/** A worker thread as the main thread sees it. It starts with the first call, and again after it died. */
export class HostThread {
  readonly #script: URL;
  readonly #options: ThreadOptions;
  readonly #waiting = new Map<number, Waiting>();
  #worker: Worker | undefined;
  #calls = 0;
  #lastDeath = -Infinity;

  constructor(script: URL, options: ThreadOptions = {}) {
    this.#script = script;
    this.#options = options;
  }

  /** The answer is JSON in bytes, so that large ones can go on unread. What is handed over is gone here afterwards. */
  async call(
    operation: string,
    input?: unknown,
    signal?: AbortSignal,
    handedOver: ArrayBuffer[] = [],
  ): Promise<Uint8Array> {
    if (signal?.aborted) throw abortError();
    const id = ++this.#calls;
    const cancelled = new Int32Array(new SharedArrayBuffer(4));
    const cancel = () => Atomics.store(cancelled, 0, 1);
    signal?.addEventListener('abort', cancel);
    try {
      return await new Promise<Uint8Array>((resolve, reject) => {
        const call: ThreadCall = { id, operation, input, cancelled };
        this.#running().postMessage(call, handedOver);
        this.#waiting.set(id, { resolve, reject });
      });
    } finally {
      signal?.removeEventListener('abort', cancel);
    }
  }

  /** Ends the thread whatever it does; its calls reject. */
  async end(): Promise<void> {
    const worker = this.#worker;
    this.#forget(abortError());
    await worker?.terminate();
  }

  #running(): Worker {
    if (this.#worker) return this.#worker;
    const { workerData, resourceLimits } = this.#options;
    const worker = new Worker(this.#script, { workerData, resourceLimits });
    let failure: Error | undefined;
    worker.on('message', (message: ThreadMessage) => this.#receive(message));
    worker.on('error', (error: Error) => (failure = error));
    worker.on('exit', () => {
      if (this.#worker === worker) this.#died(failure ?? new Error('A thread of the host ended'));
    });
    return (this.#worker = worker);
  }

  #receive(message: ThreadMessage): void {
    if ('event' in message) {
      this.#options.onEvent?.(message.event, message.data);
      return;
    }
    const waiting = this.#waiting.get(message.id);
    this.#waiting.delete(message.id);
    if ('error' in message) waiting?.reject(fromPlainError(message.error));
    else waiting?.resolve(message.answer);
  }

  #died(error: Error): void {
    this.#forget(error);
    const now = performance.now();
    if (now - this.#lastDeath < 60_000) this.#options.onRepeatedDeath?.(error);
    this.#lastDeath = now;
  }

  #forget(reason: Error): void {
    this.#worker = undefined;
    for (const { reject } of this.#waiting.values()) reject(reason);
    this.#waiting.clear();
  }
}
