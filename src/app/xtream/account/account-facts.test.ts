/*
 * Runs raw account answers through xtreamAccountFacts, with numbers and flags both as text and as
 * numbers, and compares just the facts that each row names.
 */
import { describe, expect, it } from 'vitest';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import { xtreamAccountFacts } from './account-facts';

describe('xtreamAccountFacts', () => {
  // The rows cover no limit, more connections than allowed, absent dates and no user_info at all.
  // The timestamp for 31 Dec 2026 is noon in UTC, so the day stays the same in time zones less
  // than twelve hours away.
  it.each<[XtreamAccountInfo['user_info'], object]>([
    [
      { active_cons: '2', max_connections: '5' },
      { connections: '2/5', connectionUsage: 40 },
    ],
    [
      { active_cons: 2, max_connections: '0' },
      { connections: '2/0', connectionUsage: 0 },
    ],
    [
      { active_cons: 7, max_connections: 5 },
      { connections: '7/5', connectionUsage: 100 },
    ],
    [
      { exp_date: null, created_at: '0' },
      { expires: '-', created: '-' },
    ],
    [{ exp_date: '1798718400' }, { expires: '31 Dec 2026' }],
    [
      { exp_date: '2031-06-01 12:00:00', allowed_output_formats: 'm3u8, ts' },
      { expires: '1 Jun 2031', formats: ['m3u8', 'ts'] },
    ],
    [
      { is_trial: '1', auth: 1, status: 'Active' },
      { isTrial: true, isActive: true },
    ],
    [
      { is_trial: '0', auth: 1, status: 'Banned' },
      { isTrial: false, isActive: false },
    ],
    [undefined, { connections: '0/0', formats: [], isActive: false }],
  ])('of %j', (user_info, expected) => {
    expect(xtreamAccountFacts({ user_info })).toMatchObject(expected);
  });
});
