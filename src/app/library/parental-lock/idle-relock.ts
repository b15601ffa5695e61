import { RestartableTimer } from '~/core/timing/restartable-timer';

const INTERACTIONS = ['pointerdown', 'keydown', 'wheel', 'touchstart', 'visibilitychange'];
const LONGEST_PAUSE_MS = 60_000;

/**
 * Locks after some minutes without interaction; while something plays, its user counts as there. When the computer slept
 * past the time, the first interaction locks in place of counting.
 */
export class IdleRelock {
  private readonly timer = new RestartableTimer();
  private periodMs = 0;
  private lastSeen = now();

  constructor(
    private readonly document: Document,
    /** Whether something plays. */
    private readonly isBusy: () => boolean,
    private readonly lock: () => void,
  ) {}

  /** Begins anew. 0 minutes: never. */
  start(minutes: number): void {
    this.stop();
    if (minutes <= 0) return;
    this.periodMs = minutes * 60_000;
    this.lastSeen = now();
    this.check();
    for (const type of INTERACTIONS) {
      this.document.addEventListener(type, this.onInteraction, { capture: true, passive: true });
    }
  }

  stop(): void {
    this.timer.stop();
    for (const type of INTERACTIONS) {
      this.document.removeEventListener(type, this.onInteraction, { capture: true });
    }
  }

  private readonly onInteraction = (): void => {
    if (this.remainingMs() <= 0 && !this.isBusy()) this.end();
    else this.lastSeen = now();
  };

  private readonly check = (): void => {
    if (this.isBusy()) this.lastSeen = now();
    const remaining = this.remainingMs();
    if (remaining > 0) this.timer.start(Math.min(remaining, LONGEST_PAUSE_MS), this.check);
    else this.end();
  };

  private remainingMs(): number {
    const { clock, page } = now();
    return this.periodMs - Math.max(clock - this.lastSeen.clock, page - this.lastSeen.page);
  }

  private end(): void {
    this.stop();
    this.lock();
  }
}

/** The clock can be set back, and the page's own time may stand still while the computer sleeps. */
function now(): { clock: number; page: number } {
  return { clock: Date.now(), page: performance.now() };
}
