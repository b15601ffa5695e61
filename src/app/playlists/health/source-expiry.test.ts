/*
 * Checks when a source carries a badge and how many days it names.
 */
import { expect, it } from 'vitest';
import { type SourceExpiryFacts, sourceExpiryBadgeState } from './source-expiry';

/**
 * In milliseconds, while the facts count in seconds.
 */
const NOW = Date.UTC(2026, 0, 1);
const DAY = 86_400;
const after = (seconds: number): SourceExpiryFacts => ({
  expiresAtSeconds: NOW / 1000 + seconds,
  reportedExpired: false,
});

// One second left is a begun day and counts as 1. One second over 7 days rounds up to 8, past the
// limit.
it.each<[SourceExpiryFacts | undefined, unknown]>([
  [undefined, null],
  [{ expiresAtSeconds: null, reportedExpired: false }, null],
  [{ ...after(30 * DAY), reportedExpired: true }, { kind: 'expired' }],
  [after(0), { kind: 'expired' }],
  [after(1), { kind: 'expiring', days: 1 }],
  [after(7 * DAY), { kind: 'expiring', days: 7 }],
  [after(7 * DAY + 1), null],
  [after(30 * DAY), null],
])('%j carries the badge %j', (facts, badge) => {
  expect(sourceExpiryBadgeState(facts, NOW)).toEqual(badge);
});
