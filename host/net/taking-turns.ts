import type { Socket } from 'node:net';
import { Duplex } from 'node:stream';
import { setImmediate as nextRound } from 'node:timers/promises';

/** In bytes. */
const PIECE = 16_384;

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

  constructor(socket: Socket, turns: Turns) {
    super({ readableHighWaterMark: PIECE });
    this.#socket = socket;
    this.#pieces = inPieces(socket, turns);
    socket.on('error', (error) => this.destroy(error));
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
  for await (const data of socket as AsyncIterable<Uint8Array>) {
    for (let at = 0; at < data.length; at += PIECE) {
      await turns.next();
      yield data.subarray(at, at + PIECE);
    }
  }
}
