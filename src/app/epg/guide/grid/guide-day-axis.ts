import type { EpgProgram } from '~common/guide-records';
import { canCatchUpProgram } from '~/core/epg/program-catchup';
import { dayKeyToDate, shiftDayKey, type DayKey } from '~/core/epg/program-days';
import type { TimelineAxis } from '../../timeline/timeline-axis';
import {
  buildTimelineBlocks,
  layoutTimelineItems,
  type TimelineBlockItem,
} from '../../timeline/timeline-blocks';

const HOUR_MS = 3_600_000;
const MIN_BLOCK_PX = 14;
const BLOCK_GAP_PX = 3;

/** Zoom is in pixels per hour. */
const DEFAULT_GUIDE_HOUR_WIDTH_PX = 240;
export const MIN_GUIDE_HOUR_WIDTH_PX = 120;
export const MAX_GUIDE_HOUR_WIDTH_PX = 480;
export const GUIDE_HOUR_WIDTH_STEP_PX = 20;

export type GuideDensity = 'comfortable' | 'compact';
export const GUIDE_ROW_HEIGHT_PX: Record<GuideDensity, number> = { comfortable: 60, compact: 44 };

export function clampGuideZoom(hourWidthPx: number): number {
  if (!Number.isFinite(hourWidthPx)) return DEFAULT_GUIDE_HOUR_WIDTH_PX;
  return Math.min(MAX_GUIDE_HOUR_WIDTH_PX, Math.max(MIN_GUIDE_HOUR_WIDTH_PX, hourWidthPx));
}

/** One day of the local calendar; 23 or 25 hours when the clocks change. */
export function buildGuideDayAxis(day: DayKey): TimelineAxis {
  return {
    startMs: dayKeyToDate(day).getTime(),
    endMs: dayKeyToDate(shiftDayKey(day, 'next')).getTime(),
  };
}

/** Every half hour of a day, as times. */
export function buildGuideTicks({ startMs, endMs }: TimelineAxis): number[] {
  return Array.from({ length: Math.ceil((endMs - startMs) / HOUR_MS) * 2 }, (_, index) => {
    return startMs + (index * HOUR_MS) / 2;
  }).filter((ms) => ms < endMs);
}

/** How a day is drawn. */
export interface GuideScale {
  axis: TimelineAxis;
  hourWidthPx: number;
}

/** How far a time lies from the beginning of the day. */
export function guideOffsetPx({ axis, hourWidthPx }: GuideScale, ms: number): number {
  return ((ms - axis.startMs) / HOUR_MS) * hourWidthPx;
}

export interface GuideBlocksOptions extends GuideScale {
  nowMs: number;
  offsetMinutes: number;
}

/** The programmes of a channel that run on the day. Its archive is as a row of the guide has it. */
export function layoutGuideBlocks(
  programs: readonly EpgProgram[],
  { axis, hourWidthPx, nowMs, offsetMinutes }: GuideBlocksOptions,
  archiveDays: number | null,
): TimelineBlockItem[] {
  const blocks = buildTimelineBlocks(programs, axis, nowMs, offsetMinutes).filter(
    ({ startMs, stopMs }) => stopMs > axis.startMs && startMs < axis.endMs,
  );
  return layoutTimelineItems(blocks, hourWidthPx / 60, {
    minWidthPx: MIN_BLOCK_PX,
    gapPx: BLOCK_GAP_PX,
    canCatchUp: ({ when, startMs }) =>
      canCatchUpProgram(when, startMs, archiveDays !== null, archiveDays ?? 0, nowMs),
  }).filter((item) => item.kind === 'block');
}
