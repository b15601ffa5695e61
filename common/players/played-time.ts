import type { StreamBreak } from './stream-break.ts';

/** Two devices with an account for one stream end each other's, sooner than this: they must not go on forever. */
const STEADY_MS = 20_000;
/** It is noted several times a second. */
const LONGEST_STEP_MS = 3000;
/** Nobody waits so long for a stream: the device has slept. */
const SLEEP_MS = 120_000;

/** How a stream has played, as far as that decides what follows when it breaks off. */
export class PlayedTime {
  #hasPlayed = false;
  #isPaused = false;
  /** Of what plays without a break. */
  #start = 0;
  /** When it played last, or broke off. */
  #last = 0;
  /** Zero as long as it plays well. */
  #awaySince = 0;

  /** To be called several times a second while it plays, and when it is paused. */
  note(isPlaying: boolean): void {
    this.#isPaused = !isPlaying;
    if (!isPlaying) return;
    const now = Date.now();
    if (!this.#start || now - this.#last > LONGEST_STEP_MS) this.#start = now;
    this.#last = now;
    this.#hasPlayed = true;
    if (now - this.#start >= STEADY_MS) this.#awaySince = 0;
  }

  /** To be called when it has broken off, or did not begin. */
  end(): Pick<StreamBreak, 'hasPlayed' | 'playedMs' | 'awayMs'> {
    const now = Date.now();
    const hasSlept = now - this.#last > SLEEP_MS;
    const playedMs = this.#start && this.#last - this.#start;
    if (hasSlept) this.#awaySince = 0;
    // Whoever comes back from a pause has not waited yet.
    this.#awaySince ||= hasSlept || this.#isPaused ? now : this.#last;
    this.#start = 0;
    this.#last = now;
    return { hasPlayed: this.#hasPlayed, playedMs, awayMs: now - this.#awaySince };
  }
}
