/*
 * Checks the days of archive read from a channel, and whether catch-up is offered for them.
 */
import { expect, it } from 'vitest';
import { getXtreamArchiveDays, isXtreamCatchupAvailable } from './xtream-catchup';

// Numbers may come as text; negative or unreadable days become 0. With `tv_archive` 0 the 3 days
// are still reported, yet not offered.
it.each([
  [{ tv_archive: 1, tv_archive_duration: '3' }, 3, true],
  [{ tv_archive: '1', tv_archive_duration: 7 }, 7, true],
  [{ tv_archive: 1, tv_archive_duration: 0 }, 0, false],
  [{ tv_archive: 1, tv_archive_duration: -2 }, 0, false],
  [{ tv_archive: 1, tv_archive_duration: 'x' }, 0, false],
  [{ tv_archive: 0, tv_archive_duration: 3 }, 3, false],
  [{}, 0, false],
])('%j reaches back %d days; offered: %s', (channel, days, available) => {
  expect(getXtreamArchiveDays(channel)).toBe(days);
  expect(isXtreamCatchupAvailable(channel)).toBe(available);
});
