import { HostThread } from './host-thread.ts';
import { findJson, isPacked } from './json-text.ts';

/** An M3U list as it came, and what its record is to say of it. */
export interface PlaylistText {
  bytes: Uint8Array;
  title: string;
  /** Address or path, by kind. */
  source: string;
  kind: 'URL' | 'FILE' | 'TEXT';
  userAgent?: string;
  /** A list with more is refused with a `RangeError`. */
  mostChannels?: number;
}

const QUICKLY_READ = 256 * 1024;
const MOST_MEBIBYTES = 2048;

/**
 * Reads long texts where they don't hold up the main thread; their bytes are gone afterwards. Rejects with a `RangeError`
 * or with `ERR_WORKER_OUT_OF_MEMORY` when a text holds more than can be read.
 */
export class ParseThread {
  readonly #thread: HostThread;
  #lastTurn: Promise<unknown> = Promise.resolve();

  constructor(
    thread = new HostThread(new URL('./parse-worker.ts', import.meta.url), {
      // Who sends more than it can hold ends this thread alone, and the next call begins another one.
      resourceLimits: { maxOldGenerationSizeMb: MOST_MEBIBYTES },
    }),
  ) {
    this.#thread = thread;
  }

  /** The same thread for somebody else. It reads one text after the other of each, by turns. */
  share(): ParseThread {
    return new ParseThread(this.#thread);
  }

  /** The `Playlist` record in JSON. Rejects with the status 422 when the text holds no channel. */
  readPlaylist(text: PlaylistText, signal?: AbortSignal): Promise<Uint8Array> {
    return this.#call('playlist', text, text.bytes, signal);
  }

  /** As `findJson`. */
  async findJson(bytes: Uint8Array, mostBytes: number, signal?: AbortSignal): Promise<Uint8Array | null> {
    // A few packed bytes may be many.
    if (bytes.length < QUICKLY_READ && !isPacked(bytes)) return findJson(bytes, mostBytes);
    const found = await this.#call('findJson', { bytes, mostBytes }, bytes, signal);
    return Buffer.from(found.subarray(0, 5)).toString('latin1') === 'null' ? null : found;
  }

  /** A server's list from `toJsonLines`. Rejects with a `xtreamRefusalCode` when the answer is none. */
  readXtreamList(answer: Uint8Array, signal?: AbortSignal): Promise<Uint8Array> {
    return this.#call('xtreamList', answer, answer, signal);
  }

  end(): Promise<void> {
    return this.#thread.end();
  }

  #call(operation: string, input: unknown, text: Uint8Array, signal?: AbortSignal): Promise<Uint8Array> {
    // Short ones may lie beside others in the same memory.
    const handedOver = text.length > QUICKLY_READ ? [text.buffer as ArrayBuffer] : [];
    const answer = this.#lastTurn.then(() => this.#thread.call(operation, input, signal, handedOver));
    // The answer itself is large, and not to be kept.
    const over = () => {};
    this.#lastTurn = answer.then(over, over);
    return answer;
  }
}
