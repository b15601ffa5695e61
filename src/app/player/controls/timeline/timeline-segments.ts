import type { TimelineSegment } from '../../controller/hosted-player';

/**
 * Chapters that cover a stream without gaps and overlaps, in order: a later one gives way to those before it, and
 * what no chapter covers becomes one without a title.
 */
export function layoutTimelineSegments(
  segments: readonly TimelineSegment[] | null,
  durationSeconds: number,
): TimelineSegment[] {
  if (!(durationSeconds > 0 && durationSeconds < Infinity)) {
    return [{ startSeconds: 0, endSeconds: 0, title: null }];
  }
  const clamp = (seconds: number): number =>
    Number.isFinite(seconds) ? Math.min(durationSeconds, Math.max(0, seconds)) : 0;
  const chapters = (segments ?? [])
    .map(({ startSeconds, endSeconds, title }) => ({
      startSeconds: clamp(startSeconds),
      endSeconds: clamp(endSeconds),
      title: title?.trim() || null,
    }))
    .filter(({ startSeconds, endSeconds }) => endSeconds > startSeconds)
    .sort((a, b) => a.startSeconds - b.startSeconds);

  const laidOut: TimelineSegment[] = [];
  let covered = 0;
  const fillUpTo = (seconds: number): void => {
    if (seconds > covered) laidOut.push({ startSeconds: covered, endSeconds: seconds, title: null });
  };
  for (const { startSeconds, endSeconds, title } of chapters) {
    if (endSeconds <= covered) continue;
    fillUpTo(startSeconds);
    laidOut.push({ startSeconds: Math.max(covered, startSeconds), endSeconds, title });
    covered = endSeconds;
  }
  fillUpTo(durationSeconds);
  return laidOut;
}

/** How much of a chapter lies before a time, in percent. */
export function segmentFillPercent({ startSeconds, endSeconds }: TimelineSegment, seconds: number): number {
  const length = endSeconds - startSeconds;
  return length > 0 ? Math.min(100, Math.max(0, ((seconds - startSeconds) / length) * 100)) : 0;
}

/** The chapter at a time; at the very end the last one. */
export function segmentAtSeconds(
  segments: readonly TimelineSegment[],
  seconds: number,
): TimelineSegment | undefined {
  return segments.find(({ endSeconds }) => seconds < endSeconds) ?? segments.at(-1);
}

/** The time under a pointer over the seek bar; null when there is none. */
export function pointerToSeconds(
  pointerX: number,
  bar: Pick<DOMRect, 'left' | 'width'>,
  durationSeconds: number,
): number | null {
  if (!(bar.width > 0 && durationSeconds > 0)) return null;
  return Math.min(1, Math.max(0, (pointerX - bar.left) / bar.width)) * durationSeconds;
}
