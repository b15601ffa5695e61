import { TIMELINE_GROUPING_SCALE } from './timeline-blocks';

/** Scales are in pixels per minute. */
export const TIMELINE_DEFAULT_SCALE = 1.75;
/** Shows the programmes of a group one by one. */
export const TIMELINE_GROUP_EXPAND_SCALE = 3.4;
const TIMELINE_ZOOM_MIN = 0.8;
const TIMELINE_ZOOM_MAX = 6;
const TIMELINE_WHEEL_ZOOM_RATE = 0.002;

export type TimelineZoomLevel = 'day' | 'hours' | 'detail';

/** In the order of the zoom button. */
const TIMELINE_ZOOM_LEVELS: readonly { level: TimelineZoomLevel; scale: number }[] = [
  { level: 'day', scale: 1 },
  { level: 'hours', scale: TIMELINE_DEFAULT_SCALE },
  { level: 'detail', scale: TIMELINE_GROUP_EXPAND_SCALE },
];

export function timelineZoomLevel(scale: number): TimelineZoomLevel {
  if (scale < TIMELINE_GROUPING_SCALE) return 'day';
  return scale < 3 ? 'hours' : 'detail';
}

export function nextTimelineZoomPreset(scale: number): number {
  const current = TIMELINE_ZOOM_LEVELS.findIndex(({ level }) => level === timelineZoomLevel(scale));
  return TIMELINE_ZOOM_LEVELS[(current + 1) % TIMELINE_ZOOM_LEVELS.length].scale;
}

export interface ZoomedTimeline {
  /** The scrolling element, while it is on screen. */
  ribbon(): HTMLElement | undefined;
  scale(): number;
  setScale(scale: number): void;
}

/** Changes the scale of the ribbon and keeps the minute under the pointer, or in the middle, in its place. */
export class TimelineZoomController {
  private readonly timeline: ZoomedTimeline;
  /** Where the ribbon will stand once it is drawn at the new scale. */
  private pendingScrollLeft: number | null = null;

  constructor(timeline: ZoomedTimeline) {
    this.timeline = timeline;
  }

  cycle(): void {
    this.applyScale(nextTimelineZoomPreset(this.timeline.scale()), 0.5);
  }

  onWheel(event: WheelEvent): void {
    if (!event.ctrlKey && !event.metaKey) return;
    event.preventDefault();
    const box = this.timeline.ribbon()?.getBoundingClientRect();
    const anchor = box ? (event.clientX - box.left) / box.width : 0.5;
    this.applyScale(this.timeline.scale() * Math.exp(-event.deltaY * TIMELINE_WHEEL_ZOOM_RATE), anchor);
  }

  /** The anchor is the part of the visible width that lies left of the minute to keep. */
  applyScale(target: number, anchor: number): void {
    const oldScale = this.timeline.scale();
    const scale = Math.min(TIMELINE_ZOOM_MAX, Math.max(TIMELINE_ZOOM_MIN, target));
    if (!Number.isFinite(target) || scale === oldScale) return;
    this.timeline.setScale(scale);
    const ribbon = this.timeline.ribbon();
    if (!ribbon) return;
    const anchorPx = ribbon.clientWidth * anchor;
    // Several turns of the wheel may come before the page is drawn.
    const isScheduled = this.pendingScrollLeft !== null;
    const minute = ((this.pendingScrollLeft ?? ribbon.scrollLeft) + anchorPx) / oldScale;
    this.pendingScrollLeft = minute * scale - anchorPx;
    if (!isScheduled) requestAnimationFrame(() => this.flushScroll());
  }

  private flushScroll(): void {
    const ribbon = this.timeline.ribbon();
    if (ribbon && this.pendingScrollLeft !== null) ribbon.scrollLeft = this.pendingScrollLeft;
    this.pendingScrollLeft = null;
  }
}
