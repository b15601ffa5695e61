/*
 * Works out what a folded panel says about one programme: its progress, the minutes left and its
 * times. All of it follows from `program` and is shifted by the same offset, and the parent moves
 * it on by passing a new `nowMs`.
 */
import { Component, computed, input } from '@angular/core';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import {
  hasProgramTitle,
  minutesUntilEnd,
  resolveProgramProgress,
  toEpgDisplayMs,
} from '~/core/epg/program-times';
import { formatTimes } from '~/core/locale/formats';
import type { EpgPanelSummary } from './epg-panel';

/** The one line of a collapsed panel: what is on, or what plays from the archive. */
@Component({
  selector: 'app-epg-panel-summary',
  templateUrl: './epg-panel-summary.component.html',
  styleUrl: './epg-panel-summary.component.scss',
  imports: [MatIcon, TranslatePipe],
})
export class EpgPanelSummaryComponent {
  readonly summary = input<EpgPanelSummary | null>(null);
  readonly isLive = input(true);
  readonly isLoading = input(false);
  readonly nowMs = input.required<number>();
  readonly offsetMinutes = input(0);

  /**
   * A summary without a title counts as no programme, for the values below too.
   */
  protected readonly program = computed(() => {
    const summary = this.summary();
    return hasProgramTitle(summary) ? summary : null;
  });
  protected readonly progress = computed(() =>
    resolveProgramProgress(this.program(), this.nowMs(), this.offsetMinutes()),
  );
  protected readonly minutesLeft = computed(() =>
    minutesUntilEnd(this.program() ?? {}, this.nowMs(), this.offsetMinutes()),
  );
  /**
   * A time that is missing becomes NaN, so that start and stop keep their places.
   */
  protected readonly times = computed(() => {
    const times = [this.program()?.start, this.program()?.stop];
    return formatTimes(...times.map((time) => toEpgDisplayMs(time, this.offsetMinutes()) ?? NaN));
  });
}
