import type { EpgProgram } from '~common/guide-records';
import { toTrimmedString } from '~common/text/loose-values';
import { formatMoment } from '../locale/formats';
import { addEpgOffset } from './epg-clock';

const MINUTE_MS = 60_000;

/** What is known of a programme that is only summed up. */
export interface ProgramLike {
  title?: string | null;
  start?: string | null;
  stop?: string | null;
  /** Percentage, where the provider gives it. */
  progress?: number | string | null;
}

export type ProgramWhen = 'past' | 'now' | 'future';

/** Drops programmes whose times can't be read, and writes the others' as ISO text in UTC. */
export function normalizeProgramTimes(programs: readonly EpgProgram[]): EpgProgram[] {
  return programs.flatMap((program) => {
    const [start, stop] = [new Date(program.start), new Date(program.stop)];
    if (!program.start || !program.stop || Number.isNaN(start.getTime() + stop.getTime())) return [];
    return { ...program, start: start.toISOString(), stop: stop.toISOString() };
  });
}

/**
 * When a programme begins or ends as it is shown, in epoch milliseconds; not a number when unknown. The timestamp
 * counts where there is one: texts of portals may lack their time zone.
 */
export function programTimeMs(
  text: string | null | undefined,
  timestampSeconds?: number | null,
  offsetMinutes = 0,
): number {
  const timeMs = timestampSeconds ? timestampSeconds * 1000 : Date.parse(text ?? '');
  return addEpgOffset(timeMs, offsetMinutes);
}

/** The same for a single date, null when there is none. */
export function toEpgDisplayMs(
  value: Date | number | string | null | undefined,
  offsetMinutes = 0,
): number | null {
  if (value == null || value === '') return null;
  const timeMs = new Date(value).getTime();
  return Number.isNaN(timeMs) ? null : addEpgOffset(timeMs, offsetMinutes);
}

export function getProgramWhen(startMs: number, stopMs: number, nowMs: number): ProgramWhen {
  if (stopMs <= nowMs) return 'past';
  return startMs <= nowMs ? 'now' : 'future';
}

/** The first programme that runs at this time. */
export function programOnAir(
  programs: readonly EpgProgram[],
  nowMs: number,
  offsetMinutes = 0,
): EpgProgram | null {
  const isOnAir = (program: EpgProgram): boolean =>
    getProgramWhen(programStartMs(program, offsetMinutes), programStopMs(program, offsetMinutes), nowMs) ===
    'now';
  return programs.find(isOnAir) ?? null;
}

/** Null when the end is not known. */
export function minutesUntilEnd(program: ProgramLike, nowMs: number, offsetMinutes = 0): number | null {
  const stopMs = toEpgDisplayMs(program.stop, offsetMinutes);
  return stopMs === null ? null : minutesLeft(stopMs, nowMs);
}

export function minutesLeft(stopMs: number, nowMs: number): number {
  return Math.max(0, Math.round((stopMs - nowMs) / MINUTE_MS));
}

/** How much of a programme is over, in percent: as the provider says, else by its times. */
export function resolveProgramProgress(
  program: ProgramLike | null | undefined,
  nowMs: number,
  offsetMinutes = 0,
): number | null {
  const given = toTrimmedString(program?.progress);
  if (given !== '' && Number.isFinite(Number(given))) return clampPercent(Number(given));
  const startMs = toEpgDisplayMs(program?.start, offsetMinutes);
  const stopMs = toEpgDisplayMs(program?.stop, offsetMinutes);
  if (startMs === null || stopMs === null || stopMs <= startMs) return null;
  return clampPercent(((nowMs - startMs) / (stopMs - startMs)) * 100);
}

/** Hours and minutes of the local time, such as "09:05"; empty when the time is not known. */
export const formatClockTime = (timeMs: number): string => formatMoment(timeMs, 'clock');

/** Whether two records, perhaps of different sources, are one programme. Unusable times never match. */
export function isSameProgram(a: EpgProgram, b: EpgProgram, offsetMinutes = 0): boolean {
  return (
    (a.channel || '') === (b.channel || '') &&
    programStartMs(a, offsetMinutes) === programStartMs(b, offsetMinutes) &&
    programStopMs(a, offsetMinutes) === programStopMs(b, offsetMinutes)
  );
}

/** Of programmes with the same times the one that tells most, in the place of the first. */
export function dedupePrograms(programs: readonly EpgProgram[], offsetMinutes = 0): EpgProgram[] {
  const kept = new Map<string, EpgProgram>();
  for (const program of programs) {
    const key = `${programStartMs(program, offsetMinutes)}|${programStopMs(program, offsetMinutes)}`;
    const other = kept.get(key);
    if (!other || richness(program) > richness(other)) kept.set(key, program);
  }
  return [...kept.values()];
}

export function programStartMs(program: EpgProgram, offsetMinutes = 0): number {
  return programTimeMs(program.start, program.startTimestamp, offsetMinutes);
}

export function programStopMs(program: EpgProgram, offsetMinutes = 0): number {
  return programTimeMs(program.stop, program.stopTimestamp, offsetMinutes);
}

export function hasProgramTitle(program: ProgramLike | null | undefined): boolean {
  return typeof program?.title === 'string' && program.title.trim() !== '';
}

const FIELD_WEIGHTS = { desc: 8, category: 4, iconUrl: 2, rating: 2, episodeNum: 2, title: 1 };

function richness(program: EpgProgram): number {
  return Object.entries(FIELD_WEIGHTS).reduce((sum, [field, weight]) => {
    const value = program[field as keyof typeof FIELD_WEIGHTS];
    return typeof value === 'string' && value.trim() !== '' ? sum + weight : sum;
  }, 0);
}

function clampPercent(percent: number): number {
  return Math.min(100, Math.max(0, percent));
}
