/** Why a stream has ended, or doesn't begin. */
export type BreakKind =
  /** The server doesn't answer, has hung up, or is busy or down. */
  | 'away'
  /** It has no such stream, or sends something else. */
  | 'missing'
  | 'refused'
  /** A moment of it can't be decoded. */
  | 'damaged'
  /** This player can't play it at all. */
  | 'unreadable';

export interface StreamBreak {
  kind: BreakKind;
  /** This content, at any time. */
  hasPlayed: boolean;
  /** Since the start that has failed now. */
  playedMs: number;
  /** Since it has played for a while. */
  awayMs: number;
  /** Whether its provider makes a new address for each start. */
  isRenewable?: boolean;
  /** Whether the server may refuse it only because it still counts one that has ended. */
  isStillCounted?: boolean;
}

/** What can't be decoded so soon will be as damaged again. */
const LEAST_PLAY_MS = 10_000;
/** Between two tries while a stream may still be counted. */
export const STREAM_RETRY_MS = 2000;
const LONGEST_AWAY_MS = 60_000;
/** When the next starts are due, since the stream broke off. */
const STARTS_MS: Readonly<Record<BreakKind, readonly number[]>> = {
  away: [1000, 3000, 7000, 15_000, 30_000, LONGEST_AWAY_MS],
  missing: [1000, 3000, 7000, 15_000],
  refused: [],
  damaged: [],
  unreadable: [],
};
/** So many follow each other at most. */
export const MOST_STARTS = STARTS_MS.away.length;
/** So soon after a start there is no other one. */
const LEAST_PAUSE_MS = 500;

/** Until the stream is to be started again; null when it is time to tell the user. */
export function pauseBeforeStart(broken: StreamBreak): number | null {
  const { kind, hasPlayed, playedMs, awayMs, isRenewable, isStillCounted } = broken;
  const isOutdated = kind === 'refused' && isRenewable && playedMs > 0 && awayMs < LONGEST_AWAY_MS;
  const isDamagedMoment = kind === 'damaged' && playedMs >= LEAST_PLAY_MS;
  if (isOutdated || isDamagedMoment) return 0;
  const next = hasPlayed ? STARTS_MS[kind].find((start) => start >= awayMs + LEAST_PAUSE_MS) : undefined;
  if (next !== undefined) return next - awayMs;
  return isStillCounted ? STREAM_RETRY_MS : null;
}

/** Of a server that has answered with no stream, or not at all. */
export function breakKindOfStatus(httpStatus = 0): BreakKind {
  if (httpStatus === 404 || httpStatus === 410) return 'missing';
  return httpStatus >= 400 && httpStatus < 500 && httpStatus !== 429 ? 'refused' : 'away';
}
