import { DestroyRef, inject, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import type { PlaybackState } from '../controlled-player';

export interface PlayerFeedbackFlash {
  icon: string;
  label: string;
  durationMs: number;
  /** Tells two equal flashes in a row apart. */
  key: number;
}

/** What the last action did, shown for a moment. To be made where a component is; ends with it. */
export class PlayerFeedback {
  private readonly timer = new RestartableTimer();
  private readonly shown = signal<PlayerFeedbackFlash | null>(null);
  private recording: PlaybackState['recording'] = { active: false, failure: null };

  readonly current = this.shown.asReadonly();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  flash(icon: string, label: string, durationMs = 700): void {
    this.shown.set({ icon, label, durationMs, key: (this.shown()?.key ?? 0) + 1 });
    this.timer.start(durationMs, () => this.shown.set(null));
  }

  /** Flashes when a recording starts, ends or fails. */
  followRecording(
    { active, failure }: PlaybackState['recording'],
    labels: { active: string; saved: string },
  ): void {
    const before = this.recording;
    this.recording = { active, failure };
    if (failure) {
      if (failure !== before.failure) this.flash('error_outline', failure, 4000);
    } else if (active !== before.active) {
      if (active) this.flash('fiber_manual_record', labels.active, 900);
      else this.flash('stop_circle', labels.saved, 900);
    }
  }
}
