/*
 * Derives its text from two signals, the start and the current time, and so recomputes it when
 * either changes.
 */
import { Component, computed, input } from '@angular/core';
import type { IsoText } from '~common/iso-text';
import { clockSignal } from '~/core/timing/clock-signal';
import { formatElapsedClock } from '../listing/recording-duration';

/** How long something is being recorded. */
@Component({
  selector: 'app-recording-clock',
  template: `REC&nbsp;{{ elapsed() }}`,
  styleUrl: './recording-clock.component.scss',
  // It would be read out every second.
  host: { role: 'status', 'aria-live': 'off' },
})
export class RecordingClockComponent {
  readonly since = input.required<IsoText>();
  private readonly now = clockSignal(1000);
  /**
   * 65 seconds after the start this is "01:05"; a start that still lies ahead gives "00:00".
   */
  protected readonly elapsed = computed(() => formatElapsedClock(this.since(), this.now()));
}
