import { expect, it } from 'vitest';
import type { RefreshOutcome } from '~common/playlists/playlist';
import { summarizeAutoRefreshOutcome } from './auto-refresh-summary';

it.each<[RefreshOutcome['status'][], string, boolean]>([
  [['updated'], 'SUCCESS', false],
  [['updated', 'skipped'], 'SKIPPED', false],
  [['updated', 'failed'], 'PARTIAL', true],
  [['updated', 'failed', 'skipped'], 'PARTIAL_WITH_SKIPPED', true],
  [['failed', 'skipped'], 'FAILED', true],
])('sums up %j as %s', (statuses, message, isError) => {
  const summary = summarizeAutoRefreshOutcome({ outcomes: statuses.map((status) => ({ status })) });
  expect(summary).toMatchObject({
    messageKey: `HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_${message}`,
    params: { total: statuses.length },
    isError,
  });
});
