/*
 * Sends commands as JSON under a growing number and gives the answer with the same number to the
 * promise that waits for it. What the browser writes is cut at the zero bytes and parsed; a
 * message without a number goes to the listeners of its session and method instead. Once the
 * messages end, open commands are rejected, and later ones fail at once.
 */
import type { Readable, Writable } from 'node:stream';

/** Commands to one page of Chromium, or to the browser itself, and what it reports. */
export interface DevTools {
  send<Answer = unknown>(method: string, params?: object): Promise<Answer>;
  on<Event>(method: string, listener: (event: Event) => void): void;
}

interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string };
}

/** Speaks with Chromium over two pipes that no other program can reach. Each message ends with a zero byte. */
export class DevToolsPipe {
  readonly #commands: Writable;
  readonly #waiting = new Map<number, PromiseWithResolvers<unknown>>();
  readonly #listeners = new Map<string, ((event: never) => void)[]>();
  #begun: Uint8Array[] = [];
  #sent = 0;

  constructor(commands: Writable, messages: Readable) {
    this.#commands = commands;
    // A browser that has ended is noticed by the end of its messages.
    commands.on('error', () => {});
    messages.on('error', () => {});
    messages.on('data', (chunk: Buffer) => this.#read(chunk));
    messages.on('close', () => this.#close());
  }

  /** Without an id: the browser itself. */
  session(sessionId = ''): DevTools {
    return {
      send: <Answer>(method: string, params: object = {}) =>
        this.#send(method, params, sessionId) as Promise<Answer>,
      on: (method, listener) => {
        const key = `${sessionId} ${method}`;
        // Stores a new array, so a listener added while a message is being handed out first hears
        // the next one.
        this.#listeners.set(key, [...(this.#listeners.get(key) ?? []), listener]);
      },
    };
  }

  #send(method: string, params: object, sessionId: string): Promise<unknown> {
    const id = ++this.#sent;
    const answer = Promise.withResolvers<unknown>();
    // Comes before the entry in `#waiting`: after `#close` nothing would settle it any more.
    if (this.#commands.destroyed) return Promise.reject(closed());
    this.#waiting.set(id, answer);
    // An empty session becomes undefined, which JSON leaves out.
    this.#commands.write(`${JSON.stringify({ id, method, params, sessionId: sessionId || undefined })}\0`);
    return answer.promise;
  }

  #read(chunk: Buffer): void {
    let start = 0;
    // With "a", 0, "b", 0, "c" the ends are 1 and 3, and "c" waits in `#begun` from place 4 on.
    for (let end = chunk.indexOf(0); end >= 0; end = chunk.indexOf(0, start)) {
      // Joined as bytes before it becomes text, since a chunk may end in the middle of a
      // character.
      const message = Buffer.concat([...this.#begun, chunk.subarray(start, end)]);
      this.#begun = [];
      start = end + 1;
      this.#receive(JSON.parse(message.toString()) as Message);
    }
    if (start < chunk.length) this.#begun.push(chunk.subarray(start));
  }

  #receive({ id, sessionId = '', method, params, result, error }: Message): void {
    if (id === undefined) {
      for (const listener of this.#listeners.get(`${sessionId} ${method}`) ?? []) listener(params as never);
      return;
    }
    const answer = this.#waiting.get(id);
    this.#waiting.delete(id);
    if (error) answer?.reject(new Error(error.message));
    else answer?.resolve(result);
  }

  #close(): void {
    this.#commands.destroy();
    for (const { reject } of this.#waiting.values()) reject(closed());
    this.#waiting.clear();
  }
}

function closed(): Error {
  return new Error('The window is closed');
}
