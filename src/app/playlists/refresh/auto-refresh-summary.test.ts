/*
 * Turns rows of statuses into outcomes and compares the message key, the total and the error flag.
 */
import { expect, it } from 'vitest';
import type { RefreshOutcome } from '~common/playlists/playlist';
import { summarizeAutoRefreshOutcome } from './auto-refresh-summary';

// Each row leads to another message. A failure that is the only outcome has its own, so the row
// for AUTO_REFRESH_UPDATE_FAILED needs a second outcome that is no update.
it.each<[RefreshOutcome['status'][], string, boolean]>([
  [['updated'], 'AUTO_REFRESH_UPDATE_SUCCESS', false],
  [['updated', 'skipped'], 'AUTO_REFRESH_UPDATE_SKIPPED', false],
  [['updated', 'failed'], 'AUTO_REFRESH_UPDATE_PARTIAL', true],
  [['updated', 'failed', 'skipped'], 'AUTO_REFRESH_UPDATE_PARTIAL_WITH_SKIPPED', true],
  [['failed', 'skipped'], 'AUTO_REFRESH_UPDATE_FAILED', true],
  [['failed'], 'REFRESH_FAILED', true],
])('sums up %j as %s', (statuses, message, isError) => {
  const summary = summarizeAutoRefreshOutcome({ outcomes: statuses.map((status) => ({ status })) });
  expect(summary).toMatchObject({
    messageKey: `HOME.PLAYLISTS.${message}`,
    params: { total: statuses.length },
    isError,
  });
});
