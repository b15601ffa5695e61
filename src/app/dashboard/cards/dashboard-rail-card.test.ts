/*
 * Checks the progress and remaining time of a card with plain numbers, above all where rounding
 * changes the unit.
 */
import { expect, it } from 'vitest';
import { remainingTimeLabel, watchProgressPercent } from './dashboard-rail-card';

// In the second row 3570 seconds remain, or 59.5 minutes. That rounds up to 60 and so reads as one
// hour, while 10 of 3580 seconds rounds down to 0 percent.
it.each([
  [3600, 7200, 50, 'HOURS', { hours: 1 }],
  [10, 3570 + 10, 0, 'HOURS', { hours: 1 }],
  [0, 5400, 0, 'HOURS_MINUTES', { hours: 1, minutes: 30 }],
  [1000, 4000, 25, 'MINUTES', { minutes: 50 }],
  [120, 150, 80, 'SECONDS', { seconds: 30 }],
])('after %s of %s seconds %s %% are over', (positionSeconds, durationSeconds, percent, unit, params) => {
  const position = { contentType: 'vod', contentXtreamId: 1, positionSeconds, durationSeconds } as const;
  expect(watchProgressPercent(position)).toBe(percent);
  expect(remainingTimeLabel(position)).toEqual({ key: `WORKSPACE.DASHBOARD.REMAINING_${unit}`, params });
});

it('says nothing of a title that is over or of unknown length', () => {
  const position = { contentType: 'vod', contentXtreamId: 1, positionSeconds: 90 } as const;
  expect(remainingTimeLabel({ ...position, durationSeconds: 95 })).toBeNull();
  expect([remainingTimeLabel(position), watchProgressPercent(position)]).toEqual([null, null]);
});
