/*
 * Checks how account data turns into figures, panels and a state, with a fixed clock and a
 * translator that returns the last part of a key.
 */
import { expect, it } from 'vitest';
import { accountFacts } from './account-facts';
import type { StalkerAccountInfo } from './stalker-account-record';

const SOURCE = { _id: 'a', portalUrl: 'http://tv.example/portal.php', macAddress: '00:1A:79:00:00:01' };
const NOW = Date.UTC(2030, 0, 10, 12);
const HOUR = 3600;

/**
 * Since the translator gives back 'PORTAL_TYPE_LEGACY' and the like, expectations don't depend on
 * a language.
 */
const factsOf = (account: StalkerAccountInfo | null) =>
  accountFacts(SOURCE, account, { now: NOW, translate: (key) => key.split('.').at(-1) ?? '' });

// 36 hours are 1.5 days and round up to 2. 30 days lie beyond the 7 that cause a warning. An ended
// account shows its date instead of a number of days.
it.each([
  [36 * HOUR, 'STALKER.ACCOUNT_INFO.DAYS_LEFT', '2', 'warning'],
  [30 * 24 * HOUR, 'STALKER.ACCOUNT_INFO.DAYS_LEFT', '30', undefined],
  [-48 * HOUR, 'STALKER.ACCOUNT_INFO.EXPIRED', '8 Jan 2030', 'warning'],
])('tells of an account that ends in %d s', (seconds, labelKey, value, tone) => {
  const { figures, panels } = factsOf({ expireDate: NOW / 1000 + seconds });
  expect(figures[0]).toMatchObject({ labelKey, value, tone });
  expect(panels[0].facts.at(-1)).toMatchObject({ labelKey: 'STALKER.ACCOUNT_INFO.EXPIRES', tone });
});

it('shows what it knows of the box where the portal tells nothing', () => {
  const { figures, panels, state } = factsOf(null);
  expect(state).toBeUndefined();
  expect(figures).toMatchObject([{ value: SOURCE.macAddress }]);
  expect(panels).toMatchObject([
    { title: SOURCE.portalUrl, facts: [] },
    { title: 'PORTAL_TYPE_LEGACY', facts: [{ value: SOURCE.portalUrl }, { value: SOURCE.macAddress }] },
  ]);
});

it('does not judge a status that only the portal understands', () => {
  const states = [0, 1, 7].map((status) => factsOf({ status }).state);
  expect(states).toEqual(['inactive', 'active', undefined]);
  // Second 1 lies in 1970, so the date outweighs the active status.
  expect(factsOf({ status: 1, expireDate: 1 }).state).toBe('expired');
  // Status 7 has no text and its row is dropped, which leaves the login alone.
  expect(factsOf({ status: 7, login: 'me' }).panels[0].facts).toHaveLength(1);
});
