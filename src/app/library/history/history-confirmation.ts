import type { HistoryGate, HistoryGateTarget } from './history-gate';

const CONFIRMED_SECONDS = 2;
/** A longer step forward is a jump. */
const LONGEST_STEP_SECONDS = 3;

/** Adds up what really played, and tells once when it is enough. */
class HistoryConfirmationProgress {
  private readonly onConfirmed: () => void;
  private lastTime: number | null = null;
  private playedSeconds = 0;
  private isConfirmed = false;

  constructor(onConfirmed: () => void) {
    this.onConfirmed = onConfirmed;
  }

  record(time: number, playing?: boolean): void {
    if (this.isConfirmed || !Number.isFinite(time)) return;
    const step = this.lastTime === null || playing === false ? 0 : time - this.lastTime;
    this.lastTime = time;
    if (step <= 0 || step > LONGEST_STEP_SECONDS) return;
    this.playedSeconds += step;
    if (this.playedSeconds < CONFIRMED_SECONDS) return;
    this.isConfirmed = true;
    this.onConfirmed();
  }

  reset(): void {
    this.lastTime = null;
    this.playedSeconds = 0;
    this.isConfirmed = false;
  }

  /** The clock starts anew, what has played still counts. */
  rebase(): void {
    this.lastTime = null;
  }
}

/** Lets the title that plays into the history after two seconds. */
export class HistoryConfirmation {
  private readonly options: {
    gate: Pick<HistoryGate, 'confirm'>;
    target: () => HistoryGateTarget;
    /** Changes when the same playback goes on from another address. */
    sourceRevision?: () => unknown;
  };
  private readonly progress = new HistoryConfirmationProgress(() => {
    this.options.gate.confirm(this.options.target());
  });
  private identity?: string;
  private revision: unknown;

  constructor(options: HistoryConfirmation['options']) {
    this.options = options;
  }

  record(currentTime: number, playing?: boolean): void {
    const identity = JSON.stringify(this.options.target());
    const revision = this.options.sourceRevision?.();
    if (identity !== this.identity) this.progress.reset();
    else if (revision !== this.revision) this.progress.rebase();
    this.identity = identity;
    this.revision = revision;
    this.progress.record(currentTime, playing);
  }
}
