import type { Socket } from 'node:net';
import { Duplex } from 'node:stream';
import { setImmediate as nextRound } from 'node:timers/promises';

/** In bytes. */
const PIECE = 2048;

/** One visitor's turns at the main thread: one in each round of its loop. */
export class Turns {
  #last: Promise<unknown> = Promise.resolve();

  next(): Promise<unknown> {
    return (this.#last = this.#last.then(() => nextRound()));
  }
}

/**
 * A connection whose data comes in small pieces, each at the visitor's next turn. A few kilobytes can be thousands of chunks
 * or of headers, and everybody else would wait while they are read.
 */
export class TurnTakingConnection extends Duplex {
  readonly #socket: Socket;
  readonly #pieces: AsyncGenerator<Uint8Array>;
  readonly remoteAddress: string | undefined;

  constructor(socket: Socket, turns: Turns) {
    super({ readableHighWaterMark: PIECE });
    this.#socket = socket;
    this.#pieces = inPieces(socket, turns);
    this.remoteAddress = socket.remoteAddress;
    socket.on('error', (error) => this.destroy(error));
    socket.on('timeout', () => this.emit('timeout'));
  }

  setTimeout(milliseconds: number): void {
    this.#socket.setTimeout(milliseconds);
  }

  /** As the server ends a connection after its last answer: the visitor need not close it too. */
  destroySoon(): void {
    this.end(() => this.destroy());
  }

  override _read(): void {
    this.#pieces.next().then(
      ({ value }) => this.push(value ?? null),
      () => this.destroy(),
    );
  }

  override _write(data: Uint8Array, encoding: BufferEncoding, done: (error?: Error | null) => void): void {
    this.#socket.write(data, encoding, done);
  }

  override _final(done: () => void): void {
    this.#socket.end(done);
  }

  override _destroy(error: Error | null, done: (error: Error | null) => void): void {
    this.#socket.destroy();
    done(error);
  }
}

async function* inPieces(socket: Socket, turns: Turns): AsyncGenerator<Uint8Array> {
  // Who has said all may still wait for an answer.
  const all: AsyncIterable<Uint8Array> = socket.iterator({ destroyOnReturn: false });
  for await (const data of all) {
    for (let at = 0; at < data.length; at += PIECE) {
      await turns.next();
      yield data.subarray(at, at + PIECE);
    }
  }
}
