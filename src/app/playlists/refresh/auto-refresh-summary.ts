/*
 * Sums up the outcomes of a refresh in one message. The statuses are counted first; the counts
 * alone then decide the message key and the error flag, and go along as parameters of the message.
 */
import type { RefreshOutcome } from '~common/playlists/playlist';

const AUTO_REFRESH_MESSAGE_KEYS = {
  ONE_FAILED: 'HOME.PLAYLISTS.REFRESH_FAILED',
  FAILED: 'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_FAILED',
  PARTIAL_WITH_SKIPPED: 'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_PARTIAL_WITH_SKIPPED',
  PARTIAL: 'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_PARTIAL',
  SKIPPED: 'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_SKIPPED',
  SUCCESS: 'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_SUCCESS',
} as const;

type Outcomes = readonly Pick<RefreshOutcome, 'status'>[];
type RefreshCounts = Record<'total' | RefreshOutcome['status'], number>;

function summarizeRefreshOutcomes(outcomes: Outcomes): RefreshCounts {
  const count = (status: RefreshOutcome['status']): number =>
    outcomes.filter((outcome) => outcome.status === status).length;
  return {
    total: outcomes.length,
    updated: count('updated'),
    failed: count('failed'),
    skipped: count('skipped'),
  };
}

/** The one notice for all playlists that were read again at the start. */
export function summarizeAutoRefreshOutcome({ outcomes }: { outcomes: Outcomes }): {
  messageKey: string;
  params: RefreshCounts;
  isError: boolean;
} {
  const params = summarizeRefreshOutcomes(outcomes);
  const isError = params.failed > 0;
  return { messageKey: AUTO_REFRESH_MESSAGE_KEYS[messageOf(params)], params, isError };
}

/**
 * The order of the checks matters, as each relies on those before it. One failed and one skipped
 * give FAILED, because nothing was updated; one more that was updated makes it
 * PARTIAL_WITH_SKIPPED. Without failures a single skipped one is enough for SKIPPED, and an empty
 * list ends as SUCCESS.
 */
function messageOf({
  total,
  updated,
  failed,
  skipped,
}: RefreshCounts): keyof typeof AUTO_REFRESH_MESSAGE_KEYS {
  if (failed > 0 && total === 1) return 'ONE_FAILED';
  if (failed > 0 && updated === 0) return 'FAILED';
  if (failed > 0) return skipped > 0 ? 'PARTIAL_WITH_SKIPPED' : 'PARTIAL';
  return skipped > 0 ? 'SKIPPED' : 'SUCCESS';
}
