import { RequestFailure } from './request-failure.ts';

/** What answers of providers may take of the memory. */
export interface MemoryShare {
  /** Throws when there is too little left. */
  take(bytes: number): void;
  release(): void;
}

/** What all answers to one visitor take: never more than is left, so that there is always room for another one. */
export class VisitorMemory {
  /** In bytes; of all visitors. */
  readonly #all: { left: number };
  #taken = 0;

  constructor(all: { left: number }) {
    this.#all = all;
  }

  /** For one request; `release` is due at its end. */
  open(): MemoryShare {
    let taken = 0;
    const add = (bytes: number) => {
      taken += bytes;
      this.#taken += bytes;
      this.#all.left -= bytes;
    };
    return {
      take: (bytes) => {
        if (this.#taken + bytes > this.#all.left - bytes) {
          throw new RequestFailure('busy', 'Too many requests at once');
        }
        add(bytes);
      },
      release: () => add(-taken),
    };
  }
}
