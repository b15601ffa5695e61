import { RequestFailure } from './request-failure.ts';

/** What answers of providers to one request may take of the memory. */
export interface MemoryShare {
  /** Throws when there is too little left. */
  take(bytes: number): void;
  /** So many bytes it may still take, unless others make room. */
  left(): number;
  release(): void;
}

interface Holder {
  visitor: VisitorMemory;
  taken: number;
  /** Ends the request. */
  giveUp(): void;
}

/** So many times as much as another one needs has who must make room for him. */
const MUCH_MORE = 4;

/** What there is for the answers to all visitors. */
export class AnswerMemory {
  /** In bytes. */
  left: number;
  readonly holders = new Set<Holder>();

  constructor(bytes: number) {
    this.left = bytes;
  }

  /** Ends the largest request of the visitor who has most; false when nobody has much more than `bytes`. */
  makeRoom(bytes: number): boolean {
    const [largest] = [...this.holders].sort(
      (a, b) => b.visitor.taken - a.visitor.taken || b.taken - a.taken,
    );
    if (!largest || largest.visitor.taken < bytes * MUCH_MORE) return false;
    largest.giveUp();
    return true;
  }
}

/** What all answers to one visitor take: never more than is left, so that there is always room for another one. */
export class VisitorMemory {
  taken = 0;
  readonly #all: AnswerMemory;

  constructor(all: AnswerMemory) {
    this.#all = all;
  }

  /** For one request; `release` is due at its end. `giveUp` ends it earlier, where it keeps others from theirs. */
  open(giveUp: () => void): MemoryShare {
    const all = this.#all;
    let isOver = false;
    const add = (bytes: number) => {
      holder.taken += bytes;
      this.taken += bytes;
      all.left -= bytes;
      if (holder.taken > 0) all.holders.add(holder);
      else all.holders.delete(holder);
    };
    const release = () => add(-holder.taken);
    const holder: Holder = {
      visitor: this,
      taken: 0,
      giveUp: () => {
        isOver = true;
        release();
        giveUp();
      },
    };
    const left = () => (all.left - this.taken) / 2;
    return {
      left,
      take: (bytes) => {
        while (isOver || bytes > left()) {
          if (isOver || !all.makeRoom(this.taken + bytes)) throw busyFailure();
        }
        add(bytes);
      },
      release,
    };
  }
}

export function busyFailure(): RequestFailure {
  return new RequestFailure('busy', 'Too many requests at once');
}
