import type { EpgProgram } from '~common/guide-records';
import { dayKeyOf, dayKeyToDate, shiftDayKey, type DayKey } from '~/core/epg/program-days';
import { programStartMs, programStopMs } from '~/core/epg/program-times';

const MINUTE_MS = 60_000;
const QUARTER_HOUR_MS = 15 * MINUTE_MS;

/** What is dated further away is a mistake of the guide, and would make an axis of thousands of days. */
const REACH_MS = 60 * 24 * 60 * MINUTE_MS;

/** Whole days of the local calendar, from midnight to midnight. */
export interface TimelineAxis {
  startMs: number;
  endMs: number;
}

/** A marked time, and how many minutes after the start of the axis it lies. */
export interface TimelineTick {
  ms: number;
  offsetMin: number;
}

export type TickMinutes = 15 | 30 | 60 | 120;

/** When a programme is shown, or null when it has no place on an axis. */
export function programSpan(
  program: EpgProgram,
  nowMs: number,
  offsetMinutes = 0,
): { startMs: number; stopMs: number } | null {
  const startMs = programStartMs(program, offsetMinutes);
  const stopMs = programStopMs(program, offsetMinutes);
  const isInReach = startMs >= nowMs - REACH_MS && stopMs <= nowMs + REACH_MS;
  return isInReach && stopMs > startMs ? { startMs, stopMs } : null;
}

/** Today and every day that has programmes, with all days between. */
export function buildTimelineAxis(
  programs: readonly EpgProgram[],
  nowMs: number,
  offsetMinutes = 0,
): TimelineAxis {
  let [earliest, latest] = [nowMs, nowMs];
  for (const program of programs) {
    const span = programSpan(program, nowMs, offsetMinutes);
    if (!span) continue;
    earliest = Math.min(earliest, span.startMs);
    latest = Math.max(latest, span.stopMs);
  }
  const [firstDay, lastDay] = [earliest, latest].map((ms) => dayKeyOf(new Date(ms)));
  return {
    startMs: dayKeyToDate(firstDay).getTime(),
    endMs: dayKeyToDate(shiftDayKey(lastDay, 'next')).getTime(),
  };
}

/** The beginning of each day. */
export function buildTimelineDayDividers(axis: TimelineAxis): TimelineTick[] {
  const dividers: TimelineTick[] = [];
  let day = dayKeyOf(new Date(axis.startMs));
  for (let ms = axis.startMs; ms < axis.endMs; ms = dayKeyToDate(day).getTime()) {
    dividers.push(tickAt(axis, ms));
    day = shiftDayKey(day, 'next');
  }
  return dividers;
}

/** How far ticks lie apart at a scale in pixels per minute. */
export function timelineTickMinutes(scale: number): TickMinutes {
  if (scale < 2.2) return 120;
  if (scale < 3.5) return 60;
  return scale < 5 ? 30 : 15;
}

/**
 * The times between the days' beginnings at which a clock on the wall shows a multiple of the spacing. On the days
 * when the clocks change, one of them is missing or comes twice.
 */
export function buildTimelineTicks(axis: TimelineAxis, spacing: TickMinutes = 120): TimelineTick[] {
  const days = buildTimelineDayDividers(axis).map(({ ms }) => ms);
  const ticks: TimelineTick[] = [];
  for (const [index, dayMs] of days.entries()) {
    const endMs = days[index + 1] ?? axis.endMs;
    for (let ms = dayMs + QUARTER_HOUR_MS; ms < endMs; ms += QUARTER_HOUR_MS) {
      const clock = new Date(ms);
      if ((clock.getHours() * 60 + clock.getMinutes()) % spacing === 0) ticks.push(tickAt(axis, ms));
    }
  }
  return ticks;
}

export function dayKeyAtAxisMinute(axis: TimelineAxis, minute: number): DayKey {
  return dayKeyOf(new Date(axis.startMs + minute * MINUTE_MS));
}

export function axisMinute(axis: TimelineAxis, ms: number): number {
  return (ms - axis.startMs) / MINUTE_MS;
}

/** The day of the programme that begins nearest to now; null when none can be shown. */
export function nearestProgramDayKey(
  programs: readonly EpgProgram[],
  nowMs: number,
  offsetMinutes = 0,
): DayKey | null {
  let nearest: number | null = null;
  for (const program of programs) {
    const startMs = programSpan(program, nowMs, offsetMinutes)?.startMs;
    if (startMs === undefined) continue;
    if (nearest === null || Math.abs(startMs - nowMs) < Math.abs(nearest - nowMs)) nearest = startMs;
  }
  return nearest === null ? null : dayKeyOf(new Date(nearest));
}

/** Tells a new list of programmes from the same one loaded again; empty for an empty list. */
export function programListIdentity(programs: readonly EpgProgram[]): string {
  const [first, last] = [programs.at(0), programs.at(-1)];
  return first && last ? [first.channel || '', programs.length, first.start, last.stop].join('|') : '';
}

function tickAt(axis: TimelineAxis, ms: number): TimelineTick {
  return { ms, offsetMin: axisMinute(axis, ms) };
}
