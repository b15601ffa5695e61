import { Component, computed, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { TranslatePipe } from '@ngx-translate/core';
import type { EpgProgram } from '~common/guide-records';
import { formatClockTime, programStartMs, programStopMs } from '~/core/epg/program-times';
import { clockSignal } from '~/core/timing/clock-signal';

/** The strip above the full guide: what plays, and the way back to it. */
@Component({
  selector: 'app-epg-guide-now-playing',
  templateUrl: './epg-guide-now-playing.component.html',
  styleUrl: './epg-guide-now-playing.component.scss',
  host: { '[class.collapsed]': 'collapsed()' },
  imports: [MatButton, TranslatePipe],
})
export class EpgGuideNowPlayingComponent {
  readonly channelName = input('');
  readonly program = input<EpgProgram | null>(null);
  readonly offsetMinutes = input(0);
  /** Whether the player beside the strip is folded away. */
  readonly collapsed = input(false);
  /** False where no player stands beside the strip. */
  readonly collapsible = input(true);

  readonly closeRequested = output();
  readonly collapsedChange = output<boolean>();

  private readonly nowMs = clockSignal();

  /** Null when the times are not known. */
  protected readonly times = computed(() => {
    const program = this.program();
    if (!program) return null;
    const startMs = programStartMs(program, this.offsetMinutes());
    const stopMs = programStopMs(program, this.offsetMinutes());
    if (!(stopMs > startMs)) return null;
    const percent = ((this.nowMs() - startMs) / (stopMs - startMs)) * 100;
    return {
      start: formatClockTime(startMs),
      stop: formatClockTime(stopMs),
      percent: Math.min(100, Math.max(0, percent)),
      isOnNow: percent >= 0 && percent < 100,
    };
  });
}
