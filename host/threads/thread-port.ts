import { parentPort } from 'node:worker_threads';
import { abortError, toPlainError } from './plain-error.ts';
import type { PlainError } from './plain-error.ts';

export interface ThreadCall {
  id: number;
  operation: string;
  input: unknown;
  /** Shared with the caller, who sets it to 1. */
  cancelled: Int32Array;
}

export type ThreadMessage =
  { id: number; answer: Uint8Array } | { id: number; error: PlainError } | { event: string; data: unknown };

/** Long loops ask it now and then. */
export class CancelFlag {
  readonly #cancelled: Int32Array;

  constructor(cancelled: Int32Array) {
    this.#cancelled = cancelled;
  }

  get isCancelled(): boolean {
    return Atomics.load(this.#cancelled, 0) !== 0;
  }

  throwIfCancelled(): void {
    if (this.isCancelled) throw abortError();
  }
}

/** An operation's answer goes out as JSON. Bytes are taken for finished JSON, and are gone afterwards. */
export type ThreadOperations = Record<string, (input: never, cancel: CancelFlag) => unknown>;

/** Makes this worker answer the calls of a `HostThread`. Calls that wait for something let others pass. */
export function serveThread(operations: ThreadOperations): void {
  parentPort?.on('message', async ({ id, operation, input, cancelled }: ThreadCall) => {
    try {
      const cancel = new CancelFlag(cancelled);
      cancel.throwIfCancelled();
      const result = await operations[operation](input as never, cancel);
      const answer =
        result instanceof Uint8Array ? result : new TextEncoder().encode(JSON.stringify(result ?? null));
      send({ id, answer }, [answer.buffer as ArrayBuffer]);
    } catch (error) {
      send({ id, error: toPlainError(error) });
    }
  });
}

/** Tells the host something before the running operation has ended. */
export function reportEvent(event: string, data: unknown): void {
  send({ event, data });
}

function send(message: ThreadMessage, handedOver: ArrayBuffer[] = []): void {
  parentPort?.postMessage(message, handedOver);
}
