import type { TimelineSegment } from '../../controller/hosted-player';

const CREDITS_TITLE =
  /\b(credits?|outro|ending)\b|титры|abspann|générique|genérico|créditos|crediti|napisy/iu;
const SHORT_CREDITS_TITLE = /^\s*ED\d*\s*$/;

/** How long before the end of an episode the next one is offered: when the credits begin, else by its length. */
export function upNextThreshold(
  segments: readonly TimelineSegment[] | null,
  durationSeconds: number,
): number {
  const credits = findCreditsStart(segments, durationSeconds);
  return credits === null
    ? Math.min(180, Math.max(40, Math.round(durationSeconds * 0.04)))
    : Math.min(300, durationSeconds - credits);
}

/** The earliest chapter in the last third that is called credits. */
function findCreditsStart(
  segments: readonly TimelineSegment[] | null,
  durationSeconds: number,
): number | null {
  const starts = (segments ?? [])
    .filter(({ title }) => title && (CREDITS_TITLE.test(title) || SHORT_CREDITS_TITLE.test(title)))
    .map(({ startSeconds }) => startSeconds)
    .filter((start) => start >= (durationSeconds * 2) / 3 && start < durationSeconds);
  return starts.length > 0 ? Math.min(...starts) : null;
}
