import { DestroyRef, inject, signal } from '@angular/core';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import type { PlaybackState } from '../controlled-player';

export interface PlayerFeedbackFlash {
  icon: string;
  label: string;
  /** Tells two equal flashes in a row apart. */
  key: number;
}

/** What the last action did, shown for a moment. To be made where a component is; ends with it. */
export class PlayerFeedback {
  private readonly timer = new RestartableTimer();
  private readonly shown = signal<PlayerFeedbackFlash | null>(null);
  private recording?: PlaybackState['recording'];
  private recordingFlash?: PlayerFeedbackFlash;

  readonly current = this.shown.asReadonly();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.timer.stop());
  }

  flash(icon: string, label: string, durationMs = 700): PlayerFeedbackFlash {
    const flash = { icon, label, key: (this.shown()?.key ?? 0) + 1 };
    this.shown.set(flash);
    this.timer.start(durationMs, () => this.shown.set(null));
    return flash;
  }

  /** Flashes when a recording starts or ends; one of another playback is taken as it is. */
  followRecording(recording: PlaybackState['recording'], labels: { active: string; saved: string }): void {
    const { transitionKey = null, active, message } = recording;
    const before = this.recording;
    this.recording = recording;
    if (before && (before.transitionKey ?? null) !== transitionKey) {
      if (this.recordingFlash && this.shown() === this.recordingFlash) this.shown.set(null);
    } else if (active !== (before?.active ?? false)) {
      this.recordingFlash = active
        ? this.flash('fiber_manual_record', labels.active, 900)
        : this.flash('stop_circle', message || labels.saved, 900);
    }
  }
}
