import type { ProgramWhen } from './program-times';

const DAY_MS = 86_400_000;

/** What a click on a programme does. */
export type ProgramAction = 'live' | 'timeshift';

/** An archive of 0 days has no known end. */
function isWithinCatchupWindow(startMs: number, archiveDays: number, nowMs: number): boolean {
  return archiveDays <= 0 || startMs >= nowMs - archiveDays * DAY_MS;
}

export function canCatchUpProgram(
  when: ProgramWhen,
  startMs: number,
  hasArchive: boolean,
  archiveDays: number,
  nowMs: number,
): boolean {
  return hasArchive && when !== 'future' && isWithinCatchupWindow(startMs, archiveDays, nowMs);
}

export function programPrimaryAction(when: ProgramWhen, canCatchUp: boolean): ProgramAction | null {
  if (canCatchUp) return 'timeshift';
  return when === 'now' ? 'live' : null;
}
