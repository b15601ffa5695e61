/*
 * Runs the health checker against a simulated portal and compares the state and reason that it
 * makes of each answer. The two sources differ only in their address, which decides between a
 * simple and a full portal. A test sets the profile or the interrupt of the portal before it
 * starts a check.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it } from 'vitest';
import { PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { StalkerSourceHealthChecker } from './stalker-source-health-checker';

const FULL = { _id: 'a', portalUrl: PORTAL, macAddress: '00:1A:79:00:00:01' };
const SIMPLE = { ...FULL, portalUrl: 'http://tv.example/portal.php' };

describe('StalkerSourceHealthChecker', () => {
  let client: ReturnType<typeof setUpStalkerClient>;
  let checker: StalkerSourceHealthChecker;
  beforeEach(() => {
    // Set up anew for each test, so that no interrupt or profile carries over to the next one.
    client = setUpStalkerClient();
    checker = TestBed.inject(StalkerSourceHealthChecker);
  });

  // The deadline is a point in time, not a duration; the default leaves one second.
  const check = (source: typeof FULL, milliseconds = 1000): ReturnType<typeof checker.check> =>
    checker.check(source, { deadlineAt: Date.now() + milliseconds }, new AbortController().signal);

  it.each([
    [{ js: { status: '1' } }, 'active', 'available'],
    [{ js: { fname: 'me', end_date: '2001-01-01' } }, 'expired', 'expired'],
    [{ js: { id: 5, account_info: { status: 0 } } }, 'inactive', 'disabled'],
    [{ js: { status: 'banned' } }, 'inactive', 'disabled'],
    [{ js: { expire_date: '', end_date: '2001-01-01' } }, 'expired', 'expired'],
    [{ js: { phone: 'December 31, 2004, 12:00 am' } }, 'expired', 'expired'],
    [{ js: { phone: '+49 30 2001' } }, 'active', 'available'],
    [{ js: {} }, 'unavailable', 'unknown'],
    ['Authorization failed.', 'inactive', 'auth'],
    ['<html>', 'unavailable', 'invalid'],
  ])('takes the answer %j of a simple portal for %s', async (answer, state, reason) => {
    client.portal.interrupt = () => answer;
    expect(await check(SIMPLE)).toMatchObject({ state, reason });
    // A check must not disturb the user and has to carry its deadline along, so the first request
    // is looked at as well.
    expect(client.portal.requests[0]).toMatchObject({
      silent: true,
      probe: { deadlineAt: expect.any(Number) },
    });
  });

  it('reads the profile of a full portal', async () => {
    client.portal.profile = { id: 1, account_info: { status: 1, expire_date: '2100-01-01' } };
    expect(await check(FULL)).toMatchObject({ state: 'active', expiresAtSeconds: expect.any(Number) });
    // A profile without account_info makes the checker go on to the main info, whose date in 2001
    // means expired. For other actions the interrupt returns undefined, and the portal answers as
    // usual.
    client.portal.profile = { id: 1 };
    client.portal.interrupt = ({ params }) =>
      params['action'] === 'get_main_info' ? { js: { end_date: '2001-01-01' } } : undefined;
    expect(await check(FULL)).toMatchObject({ state: 'expired' });
    // The main info would still say expired here; the expected 'auth' shows that a profile with
    // status 0 outside account_info is taken as a refused login.
    client.portal.profile = { status: 0 };
    expect(await check(FULL)).toMatchObject({ state: 'unavailable', reason: 'auth' });
  });

  it('waits for a login no longer than it may', async () => {
    // This promise never settles, so only the deadline of 20 ms can end the check, and it does so
    // by rejecting instead of returning a state.
    client.portal.interrupt = () => new Promise(() => undefined);
    await expect(check(FULL, 20)).rejects.toThrow('Source probe timeout');
  });
});
