/*
 * Turns a channel's programmes into what the track draws: they set the axis, axis and programmes
 * give the blocks, and blocks and scale give the items with their pixels. Places are kept in
 * minutes from the start of the axis and multiplied by the scale, which the zoom controller and an
 * opened group set. The scroll controller holds the middle minute, from which the part in view
 * follows, and commits the day scrolled to. It waits for a render before it moves the ribbon.
 */
import { Component, computed, effect, type ElementRef, signal, untracked, viewChild } from '@angular/core';
import { MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';
import type { DayKey } from '~/core/epg/program-days';
import { formatClockTime, hasProgramTitle } from '~/core/epg/program-times';
import { LabelDirective } from '~/widgets/label.directive';
import { EpgPanelFrameComponent } from '../panel/epg-panel-frame.component';
import { EpgPanelView } from '../panel/epg-panel-view';
import { EpgTimelineTrackComponent, TIMELINE_VIEW_STEP_PX } from './epg-timeline-track.component';
import {
  axisMinute,
  buildTimelineAxis,
  buildTimelineDayDividers,
  buildTimelineTicks,
  timelineTickMinutes,
} from './timeline-axis';
import {
  buildTimelineBlocks,
  layoutTimelineItems,
  TIMELINE_GROUPING_SCALE,
  type TimelineBlock,
  type TimelineGroupItem,
} from './timeline-blocks';
import { TimelineScrollController } from './timeline-scroll-controller';
import {
  TIMELINE_DEFAULT_SCALE,
  TIMELINE_GROUP_EXPAND_SCALE,
  timelineZoomLevel,
  TimelineZoomController,
} from './timeline-zoom-controller';

const ZOOM_BUTTON = {
  day: { label: 'EPG.TIMELINE.ZOOM_DAY', icon: 'zoom_out' },
  hours: { label: 'EPG.TIMELINE.ZOOM_HOURS', icon: 'zoom_in' },
  detail: { label: 'EPG.TIMELINE.ZOOM_DETAIL', icon: 'zoom_in' },
};

/** The programmes of a channel on one ribbon, from the first day to the last. */
@Component({
  selector: 'app-epg-timeline',
  templateUrl: './epg-timeline.component.html',
  styleUrl: './epg-timeline.component.scss',
  imports: [
    EpgPanelFrameComponent,
    EpgTimelineTrackComponent,
    LabelDirective,
    MatIcon,
    MatIconButton,
    TranslatePipe,
  ],
})
export class EpgTimelineComponent extends EpgPanelView {
  private readonly ribbonElement = viewChild<ElementRef<HTMLElement>>('ribbon');
  private readonly ribbon = computed(() => this.ribbonElement()?.nativeElement);
  /**
   * The window's width serves until the ribbon has been measured, so that the part in view can be
   * worked out before that.
   */
  protected readonly ribbonWidth = signal(window.innerWidth);

  protected readonly scale = signal(TIMELINE_DEFAULT_SCALE);

  /**
   * Each change of nowMs builds a new object, often with the same bounds. Comparing the bounds
   * keeps the old one, so that ticks and dividers need not be built again.
   */
  private readonly axis = computed(
    () => buildTimelineAxis(this.programs(), this.nowMs(), this.offsetMinutes()),
    { equal: (a, b) => a.startMs === b.startMs && a.endMs === b.endMs },
  );
  private readonly blocks = computed(() =>
    buildTimelineBlocks(this.programs(), this.axis(), this.nowMs(), this.offsetMinutes()),
  );
  protected readonly items = computed(() =>
    layoutTimelineItems(this.blocks(), this.scale(), {
      allowGroup: this.scale() < TIMELINE_GROUPING_SCALE,
      canCatchUp: (block) => this.canCatchUp(block),
    }),
  );
  protected readonly ticks = computed(() =>
    buildTimelineTicks(this.axis(), timelineTickMinutes(this.scale())),
  );
  protected readonly dividers = computed(() => buildTimelineDayDividers(this.axis()));
  protected readonly trackWidthPx = computed(() => axisMinute(this.axis(), this.axis().endMs) * this.scale());
  protected readonly playheadLeftPx = computed(() => axisMinute(this.axis(), this.nowMs()) * this.scale());
  protected readonly nowLabel = computed(() => formatClockTime(this.nowMs()));

  protected readonly zoomLevel = computed(() => timelineZoomLevel(this.scale()));
  protected readonly zoomButton = computed(() => ZOOM_BUTTON[this.zoomLevel()]);
  protected readonly subtitle = computed(() => {
    const summary = this.collapsed() ? null : this.summary();
    return hasProgramTitle(summary) ? summary?.title : null;
  });
  override readonly hasGuideButton = computed(() => this.guideAvailable() && this.state() === 'programs');

  /**
   * Takes the signals themselves, so each call reads their present values. Fields are initialised
   * in order: ribbon, scale, axis and blocks must stand above.
   */
  protected readonly scrolling = new TimelineScrollController({
    ribbon: this.ribbon,
    scale: this.scale,
    axis: this.axis,
    blocks: this.blocks,
    nowMs: this.nowMs,
    viewDay: this.viewDay,
    isViewToday: this.isViewToday,
    commitDay: this.commitDay,
    commitToday: this.commitToday,
    hasPrograms: this.hasPrograms,
    hasProgramsToday: this.hasProgramsToday,
    afterRender: this.afterRender,
  });
  protected readonly zooming = new TimelineZoomController({
    ribbon: this.ribbon,
    scale: this.scale,
    setScale: (scale) => this.scale.set(scale),
  });

  /**
   * Rounded to steps so that small scrolls leave the value, and with it the track, unchanged.
   * Middle minute 720 at scale 2 in a ribbon of 1000 pixels gives 940, which becomes 1000, as 960
   * does.
   */
  protected readonly viewLeftPx = computed(() => {
    const leftPx = this.scrolling.middleMinute() * this.scale() - this.ribbonWidth() / 2;
    return Math.round(leftPx / TIMELINE_VIEW_STEP_PX) * TIMELINE_VIEW_STEP_PX;
  });

  constructor() {
    super();
    effect((onCleanup) => {
      const ribbon = this.ribbon();
      if (ribbon) onCleanup(observeElementSize(ribbon, ({ width }) => this.ribbonWidth.set(width)));
    });
    effect(() => {
      const [ribbon, programs] = [this.ribbon(), this.programs()];
      // Signals that maybeAutoFocus reads, such as the day in view, would start this effect again
      // if they were tracked.
      untracked(() => this.scrolling.maybeAutoFocus(ribbon, programs));
    });
  }

  /** With an archive the programme on air starts from its beginning, too. */
  protected onBlockClick(block: TimelineBlock): void {
    this.selectedKey.set(block.key);
    // Without an archive the current programme leads back to live, and a past or coming one is
    // just selected.
    if (this.canCatchUp(block)) this.watchFromStart(block);
    else if (block.when === 'now') this.returnToLive.emit();
  }

  protected onGroupExpand(group: TimelineGroupItem): void {
    // The scroll is given in minutes and counts its pixels after the render, so at this new scale.
    // As it does not glide, it sets the middle minute at once, and the track draws the blocks
    // there, among them the one to be focused.
    this.scale.set(TIMELINE_GROUP_EXPAND_SCALE);
    const middleMs = (group.startMs + group.stopMs) / 2;
    this.scrolling.scrollToMinute(axisMinute(this.axis(), middleMs), false);
    // The group's button, which had the focus, is gone.
    this.afterRender(() =>
      this.ribbon()?.querySelector<HTMLElement>(`[data-key="${group.middleBlockKey}"]`)?.focus(),
    );
  }

  protected showNow(): void {
    this.scrolling.focusCurrentProgram(true);
  }

  protected showDay(day: DayKey): void {
    // Aims at 12 hours after midnight, which is 13:00 by the clock when an hour is skipped that
    // night.
    this.scrolling.scrollToDay(day, true);
  }
}
