import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { StreamProbeService } from './stream-probe.service';
import { VodProbeCacheService } from './vod-probe-cache.service';
import { removeHost, standInHost } from '../../../testing/desktop-host';

const URL = 'http://tv.example/movie/1.mkv';
const probeStreamUrl = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  standInHost({ probeStreamUrl });
  // The reset also drops answers that an earlier test queued but didn't use.
  probeStreamUrl.mockReset().mockResolvedValue({ status: 200, latencyMs: 80 });
});
afterEach(() => {
  vi.useRealTimers();
});

it.each([
  [[302], 'ok'],
  [[404], 'fail'],
  [[0], 'unknown'],
  [[405, 200], 'ok'],
  [[403, 403], 'fail'],
])('takes the answers %j as %s', async (statuses, expected) => {
  // Queued answers are used up in order: the first goes to HEAD, the second to GET.
  for (const status of statuses) probeStreamUrl.mockResolvedValueOnce({ status, latencyMs: 80 });
  const result = await TestBed.inject(StreamProbeService).probe(URL);
  expect(result).toMatchObject({ status: expected, httpStatus: statuses.at(-1) });
  const methods = probeStreamUrl.mock.calls.map(([, method]) => method as string);
  // One status means that HEAD was enough, two that GET had to follow.
  expect(methods).toEqual(['HEAD', 'GET'].slice(0, statuses.length));
});

it('asks once for everybody and for half a minute, but anew with other headers', async () => {
  const probes = TestBed.inject(StreamProbeService);
  await Promise.all([probes.probe(URL), probes.probe(URL)]);
  // An age of exactly 30,000 ms still counts, so the third call is answered from the cache.
  vi.advanceTimersByTime(30_000);
  await probes.probe(URL);
  expect(probeStreamUrl).toHaveBeenCalledTimes(1);
  await probes.probe(URL, { userAgent: 'Box' });
  expect(probeStreamUrl).toHaveBeenCalledTimes(2);
  // Now the first answer is 30,001 ms old. The request with other headers had a key of its own and
  // didn't renew it.
  vi.advanceTimersByTime(1);
  await probes.probe(URL);
  expect(probeStreamUrl).toHaveBeenCalledTimes(3);
});

it('knows nothing after a failure and in the web version, and asks again the next time', async () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue();
  const probes = TestBed.inject(StreamProbeService);
  probeStreamUrl.mockRejectedValueOnce(new Error('No answer'));
  expect(await probes.probe(URL)).toEqual({ status: 'unknown' });
  expect(warn).toHaveBeenCalledOnce();
  // The failure was not kept, so this call reaches the host again and gets the usual 200.
  expect(await probes.probe(URL)).toMatchObject({ status: 'ok' });
  removeHost();
  expect(await probes.probe(`${URL}?2`)).toEqual({ status: 'unknown' });
});

it('remembers a copy for ten minutes, if the answer was definite', () => {
  const known = TestBed.inject(VodProbeCacheService);
  const probedAt = new Date().toISOString();
  known.store('a', { status: 'fail', probedAt });
  // An unknown result must not push out the definite one before it.
  known.store('a', { status: 'unknown', probedAt });
  vi.advanceTimersByTime(600_000);
  expect(known.get('a')).toEqual({ status: 'fail', probedAt });
  // One millisecond past the 600,000 ends the lifetime.
  vi.advanceTimersByTime(1);
  expect(known.get('a')).toBeNull();
});
