/** In bytes. To make room for each one alone would take longer than all else. */
const STEP = 2 ** 20;

/** Bytes put together piece by piece in one memory, which needs no copy of them at the end. */
export class GrowingBytes {
  length = 0;
  readonly #memory: ArrayBuffer;
  readonly #bytes: Uint8Array;

  constructor(mostBytes: number) {
    this.#memory = new ArrayBuffer(0, { maxByteLength: mostBytes });
    this.#bytes = new Uint8Array(this.#memory);
  }

  add(piece: Uint8Array): void {
    const end = this.length + piece.length;
    const { byteLength, maxByteLength } = this.#memory;
    if (end > byteLength) this.#memory.resize(Math.max(end, Math.min(end + STEP, maxByteLength)));
    this.#bytes.set(piece, this.length);
    this.length = end;
  }

  /** With a length of their own, or each access would take ten times as long. */
  finish(): Uint8Array {
    this.#memory.resize(this.length);
    return new Uint8Array(this.#memory, 0, this.length);
  }
}
