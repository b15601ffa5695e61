import type { EpgProgram } from '~common/guide-records';
import { programStartMs, programStopMs } from './program-times';

/**
 * Names a day of the local calendar, as "2026-03-29". Days are counted in the calendar, never in hours: a day has 23
 * or 25 of them when the clocks change.
 */
export type DayKey = string;

/** Not a signal: a computed value that uses it must read a clock as well. */
export function todayDayKey(): DayKey {
  return dayKeyOf(new Date());
}

export function shiftDayKey(key: DayKey, direction: 'prev' | 'next'): DayKey {
  // In UTC every day has 24 hours.
  const day = new Date(`${key}T00:00Z`);
  day.setUTCDate(day.getUTCDate() + (direction === 'next' ? 1 : -1));
  return Number.isNaN(day.getTime()) ? '' : day.toISOString().slice(0, 10);
}

/** Where the day begins: at midnight, or at one o'clock where the clocks skip midnight. */
export function dayKeyToDate(key: DayKey): Date {
  const [year, month, day] = key.split('-').map(Number);
  return new Date(year, month - 1, day);
}

export function hasProgramsOnDay(programs: readonly EpgProgram[], key: DayKey, offsetMinutes = 0): boolean {
  const dayStartMs = dayKeyToDate(key).getTime();
  const dayEndMs = dayKeyToDate(shiftDayKey(key, 'next')).getTime();
  return programs.some(
    (program) =>
      programStartMs(program, offsetMinutes) < dayEndMs && programStopMs(program, offsetMinutes) > dayStartMs,
  );
}

/** The day of the local calendar that a time belongs to; empty for an invalid one. */
export function dayKeyOf(date: Date): DayKey {
  if (Number.isNaN(date.getTime())) return '';
  const [month, day] = [date.getMonth() + 1, date.getDate()].map((part) => String(part).padStart(2, '0'));
  return `${date.getFullYear()}-${month}-${day}`;
}
