import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { SourceHealth } from '~common/portals/portal-requests';
import { DataService } from '~/core/data/data.service';
import { HealthEvidenceService } from '~/core/health/source-health';
import { SourceHealthService } from './source-health.service';
import { classifyProbeFailure } from './source-probes';
import { removeHost, standInHost } from '../../../testing/desktop-host';

const ACTIVE: SourceHealth = { state: 'active', reason: 'available', confirmedInactive: false };
const LOGIN = { serverUrl: 'http://tv.example.org', username: 'me', password: 'secret' };
const list = (name: string) => ({ _id: name, url: `http://tv.example.org/${name}.m3u` });

const probeM3uSource = vi.fn();
const send = vi.fn();
let health: SourceHealthService;
/**
 * Starts over with a new service that holds no answers. It can be called again within a test,
 * after the host was taken away.
 */
function open(): void {
  TestBed.resetTestingModule().configureTestingModule({
    providers: [{ provide: DataService, useValue: { sendIpcEvent: send } }],
  });
  health = TestBed.inject(SourceHealthService);
}
beforeEach(() => {
  vi.useFakeTimers();
  vi.resetAllMocks();
  probeM3uSource.mockResolvedValue(ACTIVE);
  standInHost({ probeM3uSource });
  open();
});
afterEach(() => {
  vi.useRealTimers();
});

describe('check of a source', () => {
  it('keeps a good answer for a minute and a doubtful one for a quarter of it', async () => {
    probeM3uSource.mockResolvedValueOnce({ ...ACTIVE, state: 'unavailable' });
    // The two ids share one address and so one account: the second call joins the check that the
    // first began.
    await Promise.all([health.check(list('a')), health.check({ ...list('a'), _id: 'copy' })]);
    expect(health.snapshots().get('copy')?.state).toBe('unavailable');
    // An age of exactly 15 s is no longer fresh, so the next check asks again and gets the good
    // answer, which still holds 59 s later. That makes two calls.
    vi.advanceTimersByTime(15_000);
    await health.check(list('a'));
    vi.advanceTimersByTime(59_000);
    expect(await health.check(list('a'))).toMatchObject(ACTIVE);
    expect(probeM3uSource).toHaveBeenCalledTimes(2);
  });

  it('is one of three at a time, and ends after 30 s', async () => {
    // Never settles, so nothing but the time limit can end these checks.
    probeM3uSource.mockReturnValue(new Promise(() => undefined));
    const checks = ['a', 'b', 'c', 'd'].map((name) => health.check(list(name)));
    await vi.advanceTimersByTimeAsync(29_999);
    // The fourth waits for its turn, yet already shows as being checked. One millisecond later the
    // first three time out and it begins.
    expect(probeM3uSource).toHaveBeenCalledTimes(3);
    expect(health.snapshots().get('d')?.state).toBe('checking');
    await vi.advanceTimersByTimeAsync(1);
    expect(await checks[0]).toMatchObject({ state: 'unavailable', reason: 'timeout' });
    expect(probeM3uSource).toHaveBeenCalledTimes(4);
  });

  it('asks an Xtream server in three ways, but not one that is not there', async () => {
    const refused = Object.assign(new Error('Not Found'), { status: 404 });
    const payload = { user_info: { auth: 1, status: 'Expired', exp_date: 1700000000 } };
    // A 404 refuses only this way of asking, so the next one is tried and answers.
    send.mockRejectedValueOnce(refused).mockResolvedValueOnce({ payload });
    expect(await health.check({ _id: 'x', ...LOGIN })).toMatchObject({
      state: 'expired',
      expiresAtSeconds: 1700000000,
    });
    expect(send.mock.lastCall?.[1]).toMatchObject({
      silent: true,
      probe: { deadlineAt: expect.any(Number) },
    });

    send.mockReset().mockRejectedValue(new Error('No connection'));
    // Another user name makes another account; with the same one, the answer just given to x would
    // still be fresh. An error without a status ends the check after one call.
    expect(await health.check({ _id: 'y', ...LOGIN, username: 'you' })).toMatchObject({ reason: 'unknown' });
    expect(send).toHaveBeenCalledOnce();
  });

  it('is spared when the account has just been seen elsewhere', async () => {
    const playlist = { _id: '', ...LOGIN };
    // The id is empty on purpose: an Xtream account is known by server, user name and password
    // alone. The service has listened since open() created it.
    TestBed.inject(HealthEvidenceService).results.next({ playlist, result: ACTIVE });
    expect(await health.check({ _id: 'x', ...LOGIN })).toMatchObject(ACTIVE);
    expect(send).not.toHaveBeenCalled();
  });

  it('does not begin anew when an effect has asked for it', async () => {
    probeM3uSource.mockReturnValue(new Promise(() => undefined));
    const sources = ['a', 'b', 'c', 'd'].map(list);
    // Unsure answers last 15 s, so an effect that ran again for them would start new checks within
    // this minute. Instead there are four calls, three at once and the fourth after 30 s.
    TestBed.runInInjectionContext(() => effect(() => sources.forEach((source) => void health.check(source))));
    for (let second = 0; second < 60; second++) {
      TestBed.tick();
      await vi.advanceTimersByTimeAsync(1000);
    }
    expect(probeM3uSource).toHaveBeenCalledTimes(4);
  });

  it('is empty where nothing can be checked', async () => {
    // Without an address or a file there is nothing to ask, even with a host.
    expect(await health.check({ _id: 'pasted' })).toEqual({ checkedAt: 0 });
    removeHost();
    open();
    expect(await health.check(list('a'))).toEqual({ checkedAt: 0 });
  });
});

// A refused login is inactive but not confirmed as such, so that answer is kept only for the short
// time.
it.each([
  [{ message: 'Forbidden', status: 403 }, 'inactive', 'auth'],
  [{ message: 'Authorization failed.' }, 'inactive', 'auth'],
  [{ message: 'Source probe deadline exceeded' }, 'unavailable', 'timeout'],
  [{ message: 'The request took too long', code: 'ETIMEDOUT' }, 'unavailable', 'timeout'],
  [{ message: 'Bad Gateway', status: 502 }, 'unavailable', 'unknown'],
])('takes %j for %s, %s', (error, state, reason) => {
  expect(classifyProbeFailure(error)).toEqual({ state, reason, confirmedInactive: false });
});
