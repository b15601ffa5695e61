import { signal } from '@angular/core';
import type { EpgProgram } from '~common/guide-records';
import { dayKeyToDate, type DayKey } from '~/core/epg/program-days';
import { axisMinute, dayKeyAtAxisMinute, programListIdentity, type TimelineAxis } from './timeline-axis';
import type { TimelineBlock } from './timeline-blocks';
import { scrollBehavior } from '../panel/scroll-behavior';

const NOON_MINUTES = 720;

export interface ScrolledTimeline {
  /** The scrolling element, while it is on screen. */
  ribbon(): HTMLElement | undefined;
  scale(): number;
  axis(): TimelineAxis;
  blocks(): readonly TimelineBlock[];
  nowMs(): number;
  isViewToday(): boolean;
  viewDay(): DayKey;
  commitDay(day: DayKey): void;
  commitToday(): void;
  hasPrograms(day: DayKey): boolean;
  hasProgramsToday(): boolean;
  afterRender(action: () => void): void;
}

/** Brings a programme or a day into the middle of the ribbon, and tells which day the user has scrolled to. */
export class TimelineScrollController {
  private readonly timeline: ScrolledTimeline;
  /** The minute of the axis in the middle of the ribbon. */
  readonly middleMinute = signal(0);
  /** Where the ribbon glides by itself. The days that it passes on its way are not the user's choice. */
  private target: number | null = null;
  private lastFocusKey: string | null = null;
  private lastRibbon: HTMLElement | null = null;

  constructor(timeline: ScrolledTimeline) {
    this.timeline = timeline;
  }

  scrollToMinute(minute: number, isSmooth: boolean): void {
    // Lets the place be drawn before it comes into view.
    if (!isSmooth) this.middleMinute.set(minute);
    this.timeline.afterRender(() => {
      const ribbon = this.timeline.ribbon();
      if (!ribbon) return;
      const wanted = minute * this.timeline.scale() - ribbon.clientWidth / 2;
      const left = Math.max(0, Math.min(wanted, ribbon.scrollWidth - ribbon.clientWidth));
      this.target = isAt(ribbon, left) ? null : left;
      ribbon.scrollTo({ left, behavior: scrollBehavior(isSmooth) });
      this.readMiddle(ribbon);
    });
  }

  scrollToDay(day: DayKey, isSmooth: boolean): void {
    const startMs = dayKeyToDate(day).getTime();
    this.scrollToMinute(axisMinute(this.timeline.axis(), startMs) + NOON_MINUTES, isSmooth);
  }

  /** The middle of the programme on air, or the current time when there is none. */
  focusCurrentProgram(isSmooth: boolean): void {
    const current = this.timeline.blocks().find(({ when }) => when === 'now');
    const minute = current
      ? current.offsetMin + current.durationMin / 2
      : axisMinute(this.timeline.axis(), this.timeline.nowMs());
    this.scrollToMinute(minute, isSmooth);
  }

  onScroll(): void {
    const ribbon = this.timeline.ribbon();
    if (!ribbon) return;
    this.readMiddle(ribbon);
    if (this.target !== null) return;
    const day = dayKeyAtAxisMinute(this.timeline.axis(), this.middleMinute());
    if (day !== this.timeline.viewDay() && this.timeline.hasPrograms(day)) this.timeline.commitDay(day);
  }

  /** Also comes when another glide has taken the place of the first. */
  onScrollEnd(): void {
    const ribbon = this.timeline.ribbon();
    if (ribbon && this.target !== null && isAt(ribbon, this.target)) this.target = null;
  }

  /** The user has taken hold of the ribbon. */
  onUserInput(): void {
    this.target = null;
  }

  /** Shows what is on now when another list of programmes has come, or the place before when the ribbon is new. */
  maybeAutoFocus(ribbon: HTMLElement | undefined, programs: readonly EpgProgram[]): void {
    const identity = programListIdentity(programs);
    if (!ribbon || identity === '') return;
    const isNewList = identity !== this.lastFocusKey && this.timeline.hasProgramsToday();
    if (!isNewList && ribbon === this.lastRibbon) return;
    this.lastRibbon = ribbon;
    if (isNewList) {
      this.lastFocusKey = identity;
      this.timeline.commitToday();
    }
    if (this.timeline.isViewToday()) this.focusCurrentProgram(false);
    else this.scrollToDay(this.timeline.viewDay(), false);
  }

  private readMiddle(ribbon: HTMLElement): void {
    this.middleMinute.set((ribbon.scrollLeft + ribbon.clientWidth / 2) / this.timeline.scale());
  }
}

/** Positions are fractions on some displays. */
function isAt(ribbon: HTMLElement, left: number): boolean {
  return Math.abs(ribbon.scrollLeft - left) < 2;
}
