/*
 * Holds the signals from which a guide is drawn, and derives the time axis, the ticks and the
 * pixel positions from them. A clock that ticks once a minute gives the current day; the shown day
 * follows it or stays, the axis follows the shown day, and the scale joins axis and zoom for
 * whatever is measured in pixels. Density, zoom and the coverage switch start from the stored
 * preferences, and an effect writes them back; the text filter and the day are not stored.
 */
import { computed, DestroyRef, effect, inject, Injectable, linkedSignal, signal } from '@angular/core';
import { dayKeyOf, type DayKey } from '~/core/epg/program-days';
import { SettingsStore } from '~/core/settings/settings.store';
import { readGuidePreferences, writeGuidePreferences } from '../guide-preferences';
import {
  buildGuideDayAxis,
  buildGuideTicks,
  GUIDE_ROW_HEIGHT_PX,
  guideOffsetPx,
  type GuideBlocksOptions,
  type GuideScale,
} from './guide-day-axis';

const CLOCK_MS = 60_000;

/** What an open guide shows, and how: the day, the zoom, the height of its rows and the filters. */
@Injectable()
export class EpgGuideViewState {
  private readonly stored = readGuidePreferences();
  readonly density = signal(this.stored.density);
  /** Pixels per hour. */
  readonly zoom = signal(this.stored.zoom);
  readonly onlyWithEpg = signal(this.stored.onlyWithEpg);
  readonly filter = signal('');

  private readonly clock = signal(Date.now());
  readonly nowMs = this.clock.asReadonly();
  readonly today = computed(() => dayKeyOf(new Date(this.nowMs())));
  /** Who looks at today goes on to the next day at midnight. */
  readonly day = linkedSignal<DayKey, DayKey>({
    source: this.today,
    // Value and source are equal while today is shown: at midnight 1 January gives way to the 2nd,
    // but a chosen 4 January differs from the old today and is kept.
    computation: (today, previous) =>
      previous && previous.value !== previous.source ? previous.value : today,
  });
  readonly offsetMinutes = inject(SettingsStore).resolvedEpgOffsetMinutes;

  readonly axis = computed(() => buildGuideDayAxis(this.day()));
  readonly isToday = computed(() => this.day() === this.today());
  private readonly scale = computed<GuideScale>(() => ({ axis: this.axis(), hourWidthPx: this.zoom() }));
  /**
   * Measured to the end of the axis and not as 24 hours: a day of 23 hours at zoom 240 is 5520 px
   * wide.
   */
  readonly trackWidthPx = computed(() => guideOffsetPx(this.scale(), this.axis().endMs));
  readonly rowHeightPx = computed(() => GUIDE_ROW_HEIGHT_PX[this.density()]);
  readonly ticks = computed(() =>
    buildGuideTicks(this.axis()).map((ms) => ({ ms, leftPx: guideOffsetPx(this.scale(), ms) })),
  );
  /** Null on other days. */
  readonly nowLeftPx = computed(() => (this.isToday() ? guideOffsetPx(this.scale(), this.nowMs()) : null));

  /** How programmes are laid out. */
  readonly blocksOptions = computed<GuideBlocksOptions>(() => ({
    ...this.scale(),
    nowMs: this.nowMs(),
    offsetMinutes: this.offsetMinutes(),
  }));

  constructor() {
    // The clock has to be cleared with its injector, or it would go on setting the signal after
    // the guide is gone.
    const timer = setInterval(() => this.clock.set(Date.now()), CLOCK_MS);
    inject(DestroyRef).onDestroy(() => clearInterval(timer));
    effect(() =>
      writeGuidePreferences({
        density: this.density(),
        zoom: this.zoom(),
        onlyWithEpg: this.onlyWithEpg(),
      }),
    );
  }

  showToday(): void {
    // The clock can be up to a minute behind; without this step today() could still be yesterday
    // just after midnight.
    this.clock.set(Date.now());
    this.day.set(this.today());
  }
}
