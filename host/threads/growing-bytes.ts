/** Bytes put together piece by piece in one memory, which needs no copy of them at the end. */
export class GrowingBytes {
  readonly #memory: ArrayBuffer;

  constructor(mostBytes: number) {
    this.#memory = new ArrayBuffer(0, { maxByteLength: mostBytes });
  }

  get length(): number {
    return this.#memory.byteLength;
  }

  add(piece: Uint8Array): void {
    const at = this.length;
    this.#memory.resize(at + piece.length);
    new Uint8Array(this.#memory).set(piece, at);
  }

  /** With a length of their own, or each access would take ten times as long. */
  finish(): Uint8Array {
    return new Uint8Array(this.#memory, 0, this.length);
  }
}
