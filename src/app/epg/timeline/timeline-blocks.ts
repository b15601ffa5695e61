import type { EpgProgram } from '~common/guide-records';
import { getProgramWhen, type ProgramWhen } from '~/core/epg/program-times';
import { axisMinute, programSpan, type TimelineAxis } from './timeline-axis';

const MINUTE_MS = 60_000;

/** Below this scale, in pixels per minute, runs of short programmes stand as one. */
export const TIMELINE_GROUPING_SCALE = 1.3;
/** A programme of fewer minutes is short. */
export const TIMELINE_SHORT_PROGRAM_MINUTES = 10;
const MIN_GROUP_SIZE = 4;

/** A programme with its place on the axis. */
export interface TimelineBlock {
  program: EpgProgram;
  /** Unique within a list of programmes. */
  key: string;
  startMs: number;
  stopMs: number;
  when: ProgramWhen;
  offsetMin: number;
  durationMin: number;
  /** How much of the current programme is over; 0 for others. */
  nowFillPercent: number;
}

/** How much of its text a block has room for. */
export type TimelineTier = 'wide' | 'med' | 'narrow' | 'micro';

export interface TimelineBlockItem {
  kind: 'block';
  key: string;
  block: TimelineBlock;
  leftPx: number;
  widthPx: number;
  tier: TimelineTier;
  canCatchUp: boolean;
}

/** Several short programmes in a row. */
export interface TimelineGroupItem {
  kind: 'group';
  key: string;
  middleBlockKey: string;
  leftPx: number;
  widthPx: number;
  count: number;
  startMs: number;
  stopMs: number;
}

export type TimelineRenderItem = TimelineBlockItem | TimelineGroupItem;

export interface TimelineLayoutOptions {
  minWidthPx?: number;
  /** Taken off every width. */
  gapPx?: number;
  allowGroup?: boolean;
  /** Whether the archive has a programme. Without it there is no archive. */
  canCatchUp?: (block: TimelineBlock) => boolean;
}

/** The programmes that can be shown, by their beginning. Those that overlap stay so. */
export function buildTimelineBlocks(
  programs: readonly EpgProgram[],
  axis: TimelineAxis,
  nowMs: number,
  offsetMinutes = 0,
): TimelineBlock[] {
  return programs
    .flatMap((program, index) => {
      const span = programSpan(program, nowMs, offsetMinutes);
      if (!span) return [];
      const { startMs, stopMs } = span;
      const when = getProgramWhen(startMs, stopMs, nowMs);
      return {
        program,
        key: `${startMs}-${stopMs}-${index}`,
        startMs,
        stopMs,
        when,
        offsetMin: axisMinute(axis, startMs),
        durationMin: (stopMs - startMs) / MINUTE_MS,
        nowFillPercent: when === 'now' ? ((nowMs - startMs) / (stopMs - startMs)) * 100 : 0,
      };
    })
    .sort((a, b) => a.startMs - b.startMs);
}

/** Where blocks stand at a scale in pixels per minute. Expects them sorted. */
export function layoutTimelineItems(
  blocks: readonly TimelineBlock[],
  scale: number,
  { minWidthPx = 40, gapPx = 4, allowGroup = false, canCatchUp = () => false }: TimelineLayoutOptions = {},
): TimelineRenderItem[] {
  const widthOf = (minutes: number): number => Math.max(minWidthPx, minutes * scale);

  const toItem = (block: TimelineBlock): TimelineBlockItem => ({
    kind: 'block',
    key: block.key,
    block,
    leftPx: block.offsetMin * scale,
    widthPx: widthOf(block.durationMin) - gapPx,
    tier: tierOf(widthOf(block.durationMin)),
    canCatchUp: canCatchUp(block),
  });

  const toGroup = (run: readonly TimelineBlock[]): TimelineGroupItem => {
    const [first, last] = [run[0], run[run.length - 1]];
    return {
      kind: 'group',
      key: `group-${first.key}-${last.key}`,
      middleBlockKey: run[Math.floor(run.length / 2)].key,
      leftPx: first.offsetMin * scale,
      widthPx: widthOf((last.stopMs - first.startMs) / MINUTE_MS) - gapPx,
      count: run.length,
      startMs: first.startMs,
      stopMs: last.stopMs,
    };
  };

  const items: TimelineRenderItem[] = [];
  let run: TimelineBlock[] = [];
  const endRun = (): void => {
    if (run.length >= MIN_GROUP_SIZE) items.push(toGroup(run));
    else items.push(...run.map(toItem));
    run = [];
  };
  for (const block of blocks) {
    if (allowGroup && block.when !== 'now' && block.durationMin < TIMELINE_SHORT_PROGRAM_MINUTES) {
      run.push(block);
      continue;
    }
    endRun();
    items.push(toItem(block));
  }
  endRun();
  return items;
}

function tierOf(widthPx: number): TimelineTier {
  if (widthPx >= 132) return 'wide';
  if (widthPx >= 70) return 'med';
  return widthPx >= 30 ? 'narrow' : 'micro';
}
