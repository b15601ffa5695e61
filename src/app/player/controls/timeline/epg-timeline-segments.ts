import type { EpgProgram } from '~common/guide-records';
import { programStartMs, programStopMs } from '~/core/epg/program-times';
import type { TimelineSegment } from '../../controller/hosted-player';

/**
 * The programmes of a recorded stretch of a channel as its chapters. The stretch begins with the programme that was
 * chosen, and ends with it unless another end is given, in epoch seconds. Null when its times are not known.
 */
export function buildEpgTimelineSegments(
  programs: readonly EpgProgram[],
  chosen: EpgProgram | null | undefined,
  endSeconds?: number | null,
): TimelineSegment[] | null {
  if (!chosen) return null;
  const start = toSeconds(programStartMs(chosen));
  const stop = toSeconds(programStopMs(chosen));
  const end = endSeconds ?? stop;
  if (!Number.isFinite(end) || !(end > start)) return null;

  // What overlaps the chosen one gives way to it.
  const chosenEnd = Math.max(start, Math.min(Number.isNaN(stop) ? start : stop, end));
  return [
    segment(chosen, 0, chosenEnd - start),
    ...programs.map((program) =>
      segment(
        program,
        Math.max(toSeconds(programStartMs(program)), chosenEnd) - start,
        Math.min(toSeconds(programStopMs(program)), end) - start,
      ),
    ),
  ]
    .filter(({ startSeconds, endSeconds }) => endSeconds > startSeconds)
    .sort((a, b) => a.startSeconds - b.startSeconds);
}

function segment({ title }: EpgProgram, startSeconds: number, endSeconds: number): TimelineSegment {
  return { startSeconds, endSeconds, title: title?.trim() || null };
}

function toSeconds(timeMs: number): number {
  return Math.floor(timeMs / 1000);
}
