import { expect, it } from 'vitest';
import { nextSourceExpiryChange, type SourceExpiryFacts, sourceExpiryBadgeState } from './source-expiry';

const NOW = Date.UTC(2026, 0, 1);
const DAY = 86_400;
const after = (seconds: number): SourceExpiryFacts => ({
  expiresAtSeconds: NOW / 1000 + seconds,
  reportedExpired: false,
});

it.each<[SourceExpiryFacts | undefined, unknown, number | null]>([
  [undefined, null, null],
  [{ expiresAtSeconds: null, reportedExpired: false }, null, null],
  [{ ...after(30 * DAY), reportedExpired: true }, { kind: 'expired' }, null],
  [after(0), { kind: 'expired' }, null],
  [after(1), { kind: 'expiring', days: 1 }, 1],
  [after(7 * DAY), { kind: 'expiring', days: 7 }, DAY],
  [after(7 * DAY + 1), null, 1],
  [after(30 * DAY), null, 23 * DAY],
])('%j carries the badge %j and changes after %s s', (facts, badge, seconds) => {
  expect(sourceExpiryBadgeState(facts, NOW)).toEqual(badge);
  expect(nextSourceExpiryChange(facts, NOW)).toBe(seconds && NOW + seconds * 1000);
});
