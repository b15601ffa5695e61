import { type Signal, signal } from '@angular/core';

const MAX_RUNNING = 2;
const PAUSE_MS = 200;

/**
 * Asks a provider for many things without flooding it: two requests at a time, begun 200 ms apart, in the order of
 * the queue. What is wanted and how long an answer stays fresh is up to the owner.
 */
export class PacedQueue<Key> {
  private waiting: Key[] = [];
  /** Requests on their way, each with a mark that is its own. */
  private readonly running = new Map<Key, symbol>();
  private readonly pendingKeys = signal<ReadonlySet<Key>>(new Set());
  private isStepping = false;

  /** What waits or is on its way. */
  readonly pending: Signal<ReadonlySet<Key>> = this.pendingKeys.asReadonly();

  /**
   * @param isWanted asked when a key's turn comes; a key no longer wanted is skipped.
   * @param request deals with its answer and its failures itself; `again` puts the key back at the end.
   */
  constructor(
    private readonly isWanted: (key: Key) => boolean,
    private readonly request: (key: Key) => Promise<'again' | void>,
  ) {}

  /** Appends what neither waits nor is on its way. */
  add(keys: Iterable<Key>): void {
    this.replace([...this.waiting, ...keys]);
  }

  /** Puts these keys in the place of all that wait. */
  replace(keys: Iterable<Key>): void {
    this.waiting = [...new Set(keys)].filter((key) => !this.running.has(key));
    this.publish();
    if (!this.isStepping) void this.step();
  }

  /** Drops a key; a request on its way no longer counts, and its `again` is ignored. */
  drop(key: Key): void {
    this.waiting = this.waiting.filter((other) => other !== key);
    this.running.delete(key);
    this.publish();
  }

  clear(): void {
    this.waiting = [];
    this.running.clear();
    this.publish();
  }

  private async step(): Promise<void> {
    this.isStepping = true;
    while (this.waiting.length > 0) {
      if (this.running.size < MAX_RUNNING) {
        const [key] = this.waiting.splice(0, 1);
        if (!this.isWanted(key)) {
          this.publish();
          continue;
        }
        void this.run(key);
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
    this.isStepping = false;
  }

  private async run(key: Key): Promise<void> {
    const mark = Symbol();
    this.running.set(key, mark);
    let outcome: 'again' | void = undefined;
    try {
      outcome = await this.request(key);
    } catch {
      // Its own failures are the request's business; the queue goes on.
    }
    if (this.running.get(key) !== mark) return;
    this.running.delete(key);
    if (outcome === 'again') this.add([key]);
    else this.publish();
  }

  private publish(): void {
    this.pendingKeys.set(new Set([...this.running.keys(), ...this.waiting]));
  }
}
