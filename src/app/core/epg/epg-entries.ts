import type { RecordingProgram } from '~common/downloads/recording';
import type { EpgProgram } from '~common/guide-records';
import { resolveTimestampMs } from '~common/text/loose-values';
import { subtractEpgOffset } from './epg-clock';
import { programStartMs, programStopMs } from './program-times';

/** A guide entry of a portal. */
export interface PortalEpgEntry {
  start?: string | null;
  stop?: string | null;
  end?: string | null;
  /** Epoch seconds. */
  start_timestamp?: string | number | null;
  stop_timestamp?: string | number | null;
}

/**
 * What a recording keeps of the programmes that ran from one moment to the other, in order. These are real times, those of
 * the programmes are the guide's.
 */
export function recordedPrograms(
  programs: readonly EpgProgram[],
  fromMs: number,
  toMs: number,
  offsetMinutes: number,
): RecordingProgram[] {
  const [from, to] = [fromMs, toMs].map((time) => subtractEpgOffset(time, offsetMinutes));
  return programs
    .filter((program) => programStartMs(program) <= to && programStopMs(program) > from)
    .sort((a, b) => programStartMs(a) - programStartMs(b))
    .map((program) => {
      const description = program.desc?.trim();
      return {
        title: program.title,
        ...(description && { description }),
        start: new Date(programStartMs(program)).toISOString(),
        stop: new Date(programStopMs(program)).toISOString(),
      };
    });
}

/** The first entries that are not over yet. */
export function upcomingEpgEntries<Entry extends PortalEpgEntry>(
  entries: readonly Entry[],
  offsetMinutes: number,
  count: number,
  nowMs = Date.now(),
): Entry[] {
  const guideSeconds = Math.floor(subtractEpgOffset(nowMs, offsetMinutes) / 1000);
  const startMs = (entry: Entry): number => resolveTimestampMs(entry.start_timestamp, entry.start) ?? 0;
  const stopMs = (entry: Entry): number =>
    resolveTimestampMs(entry.stop_timestamp, entry.stop || entry.end) ?? 0;
  return entries
    .filter((entry) => stopMs(entry) > guideSeconds * 1000)
    .sort((a, b) => startMs(a) - startMs(b))
    .slice(0, count);
}
