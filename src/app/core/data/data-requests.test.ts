/*
 * Covers two wrappers around sending a request: one that hides failures, and one that stamps
 * requests with a probe and stops sending at its deadline or on cancellation. Both work on a data
 * service reduced to a single mock, so its calls show what got through.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { createProbeScopedDataService, requestConnectivityGuardReset } from './data-requests';
import { type DataService, XTREAM_REQUEST } from './data.service';

const sendIpcEvent = vi.fn();
const dataService = { sendIpcEvent } as unknown as DataService;
// The reset also drops the rejection set by a case and the counted calls, on which the "once"
// checks depend.
beforeEach(() => void sendIpcEvent.mockReset().mockResolvedValue('answer'));

describe('requestConnectivityGuardReset', () => {
  it('swallows a failure and sends nothing without an address', async () => {
    sendIpcEvent.mockRejectedValue(new Error('offline'));
    // A rejection here would fail the test, so merely getting past this line shows that it was
    // swallowed.
    await requestConnectivityGuardReset(dataService, 'http://tv.example.com');
    await requestConnectivityGuardReset(dataService, '');
    expect(sendIpcEvent).toHaveBeenCalledExactlyOnceWith('CONNECTIVITY_GUARD_RESET', {
      url: 'http://tv.example.com',
    });
  });
});

describe('createProbeScopedDataService', () => {
  const probe = { deadlineAt: 1000 };
  const request = { url: 'http://tv.example.com', params: { action: 'get_account_info' } };
  // One millisecond before the deadline of 1000, so the first request still passes.
  beforeEach(() => void vi.useFakeTimers({ now: 999 }));
  afterEach(() => void vi.useRealTimers());

  it('marks requests, and sends none after the deadline', async () => {
    const scoped = createProbeScopedDataService(dataService, probe, new AbortController().signal);
    expect(await scoped.sendIpcEvent(XTREAM_REQUEST, request)).toBe('answer');
    expect(sendIpcEvent).toHaveBeenCalledWith(XTREAM_REQUEST, { ...request, probe, silent: true });
    // The deadline itself is already too late, as the comparison includes equality.
    vi.setSystemTime(1000);
    await expect(scoped.sendIpcEvent(XTREAM_REQUEST, request)).rejects.toThrow(
      'Source probe deadline exceeded',
    );
    expect(sendIpcEvent).toHaveBeenCalledOnce();
  });

  it('sends nothing once the check was cancelled', async () => {
    const check = new AbortController();
    const scoped = createProbeScopedDataService(dataService, probe, check.signal);
    // Aborted after the wrapper was made: the signal is read at each request, not at creation.
    check.abort();
    await expect(scoped.sendIpcEvent(XTREAM_REQUEST, request)).rejects.toThrow('Source probe cancelled');
    expect(sendIpcEvent).not.toHaveBeenCalled();
  });
});
