import type { EpgProgram } from '~common/guide-records';
import { dayKeyToDate, shiftDayKey, type DayKey } from '~/core/epg/program-days';
import {
  dedupePrograms,
  getProgramWhen,
  isSameProgram,
  programStartMs,
  programStopMs,
} from '~/core/epg/program-times';
import type { ShownProgram } from '../panel/epg-panel';

/** One programme of a day. */
export interface EpgListRow extends ShownProgram {
  /** How much of the current programme is over, in percent; null for others. */
  progress: number | null;
  /** Whether it is the one that plays from the archive. */
  isActive: boolean;
  canCatchUp: boolean;
}

export interface EpgListRowOptions {
  nowMs: number;
  offsetMinutes?: number;
  activeProgram?: EpgProgram | null;
  /** Whether the archive has a programme. Without it there is no archive. */
  canCatchUp?: (program: Pick<ShownProgram, 'when' | 'startMs'>) => boolean;
}

/** The programmes that run on a day, by their beginning. One that runs over midnight belongs to both days. */
export function buildEpgListRows(
  programs: readonly EpgProgram[],
  day: DayKey,
  { nowMs, offsetMinutes = 0, activeProgram, canCatchUp = () => false }: EpgListRowOptions,
): EpgListRow[] {
  const dayStartMs = dayKeyToDate(day).getTime();
  const dayEndMs = dayKeyToDate(shiftDayKey(day, 'next')).getTime();
  const ofDay = programs
    .filter((program) => {
      const startMs = programStartMs(program, offsetMinutes);
      const stopMs = programStopMs(program, offsetMinutes);
      return stopMs > startMs && startMs < dayEndMs && stopMs > dayStartMs;
    })
    .sort((a, b) => programStartMs(a) - programStartMs(b));

  return dedupePrograms(ofDay, offsetMinutes).map((program, index) => {
    const startMs = programStartMs(program, offsetMinutes);
    const stopMs = programStopMs(program, offsetMinutes);
    const when = getProgramWhen(startMs, stopMs, nowMs);
    return {
      program,
      key: `${startMs}-${stopMs}-${index}`,
      startMs,
      stopMs,
      when,
      progress: when === 'now' ? ((nowMs - startMs) / (stopMs - startMs)) * 100 : null,
      isActive: !!activeProgram && isSameProgram(program, activeProgram, offsetMinutes),
      canCatchUp: canCatchUp({ when, startMs }),
    };
  });
}
