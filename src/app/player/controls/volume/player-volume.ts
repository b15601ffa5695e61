import { signal, untracked } from '@angular/core';
import { hasStoredVolume, readStoredVolume, storeVolume } from '../../controller/player-preferences';
import { formatVolume, volumeIconFor } from '../player-labels';

interface VolumeOutput {
  apply(volume: number): void;
  flash(icon: string, label: string): void;
  mutedLabel(): string;
}

/** The volume that the user sees and sets, remembered for all players. */
export class PlayerVolume {
  private readonly shown = signal(readStoredVolume());
  private beforeMute = 0;
  private engine?: object;

  readonly value = this.shown.asReadonly();

  constructor(private readonly output: VolumeOutput) {}

  set(volume: number): void {
    const valid = Math.round(Math.min(1, Math.max(0, volume)) * 100) / 100;
    this.shown.set(valid);
    storeVolume(valid);
    this.output.apply(valid);
  }

  /** By so much, between -1 and 1. */
  adjust(delta: number): void {
    this.set(this.value() + delta);
    this.flashValue();
  }

  toggleMute(): void {
    if (this.value() > 0) {
      this.beforeMute = this.value();
      this.set(0);
      this.output.flash('volume_off', this.output.mutedLabel());
    } else {
      this.set(this.beforeMute || 0.5);
      this.flashValue();
    }
  }

  /**
   * To be called with the volume of an engine when it, or the engine, changes; without an engine when there is none
   * whose volume can be set. A new engine gets the remembered volume, if there is one; afterwards its own counts.
   */
  follow(engine: object | null, reportedVolume: number): void {
    const isNew = engine !== null && engine !== this.engine;
    this.engine = engine ?? undefined;
    if (isNew && hasStoredVolume()) this.output.apply(untracked(this.value));
    else if (engine) this.shown.set(reportedVolume);
  }

  private flashValue(): void {
    this.output.flash(volumeIconFor(this.value()), formatVolume(this.value()));
  }
}
