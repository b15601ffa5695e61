import { RequestFailure } from './request-failure.ts';

/** What all answers that are being read may take together: a few visitors at once could fill the machine's memory. */
export class RequestMemory {
  #left: number;

  constructor(bytes: number) {
    this.#left = bytes;
  }

  /** For one request; `release` is due at its end. */
  open(): MemoryShare {
    let taken = 0;
    return {
      take: (bytes) => {
        if (bytes > this.#left) throw new RequestFailure('busy', 'Too many requests at once');
        this.#left -= bytes;
        taken += bytes;
      },
      release: () => {
        this.#left += taken;
        taken = 0;
      },
    };
  }
}

export interface MemoryShare {
  /** Throws when the others leave too little. */
  take(bytes: number): void;
  release(): void;
}
