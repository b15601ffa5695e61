import { RestartableTimer } from '~/core/timing/restartable-timer';

const INTERACTIONS = ['pointerdown', 'keydown', 'wheel', 'touchstart', 'visibilitychange'];
const LONGEST_PAUSE_MS = 60_000;

/**
 * Locks after some minutes without interaction; while something plays, its user counts as there. It goes by the clock:
 * when the computer slept past the time, the first interaction locks in place of counting.
 */
export class IdleRelock {
  private readonly timer = new RestartableTimer();
  private periodMs = 0;
  private deadline = 0;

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
    this.deadline = Date.now() + this.periodMs;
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
    if (Date.now() >= this.deadline && !this.isBusy()) this.end();
    else this.deadline = Date.now() + this.periodMs;
  };

  private readonly check = (): void => {
    if (this.isBusy()) this.deadline = Date.now() + this.periodMs;
    const remaining = this.deadline - Date.now();
    if (remaining > 0) this.timer.start(Math.min(remaining, LONGEST_PAUSE_MS), this.check);
    else this.end();
  };

  private end(): void {
    this.stop();
    this.lock();
  }
}
