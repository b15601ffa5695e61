import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { EpgImportProgress } from '~common/guide-records';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgProgressService } from './epg-progress.service';
import { standInHost } from '../../../testing/desktop-host';

const URL = 'https://tv.example/guide.xml';
const trusted = {
  trustedPrivateNetworkEpgUrls: signal([URL]),
  trustedInsecureTlsHosts: signal<string[]>([]),
};
const updateSettings = vi.fn<(patch: object) => Promise<void>>();
const forceFetchEpg = vi.fn<(url: string) => Promise<{ success: boolean }>>();

/**
 * Emitting here plays the part of a change in the configured sources.
 */
const changed$ = new Subject<void>();

/**
 * Assigned only when the service subscribes to the host, so no test can report before the service
 * has been injected.
 */
let report: (progress: Partial<EpgImportProgress>) => void;
let imports: EpgProgressService;
/**
 * An entry with an error text shows as that text, any other as its status, so one array tells both
 * apart.
 */
const states = (): unknown[] => imports.imports().map(({ status, error }) => error ?? status);

beforeEach(() => {
  vi.useFakeTimers();
  // The reset also drops implementations, so a rejection set up by one test does not reach the
  // next.
  updateSettings.mockReset().mockResolvedValue();
  forceFetchEpg.mockReset().mockResolvedValue({ success: true });
  standInHost({
    onEpgProgress: (listener: (progress: EpgImportProgress) => void) => {
      // The spread comes last, so a test names only what differs from a loading import of the
      // usual address. Without a generation the service counts it as 0.
      report = (progress) => listener({ url: URL, status: 'loading', ...progress });
    },
    forceFetchEpg,
    clearEpgData: vi.fn(),
    clearEpgDataForSource: vi.fn(),
  });
  TestBed.configureTestingModule({
    providers: [
      {
        provide: EpgSourcesService,
        useValue: {
          ...{ changed$, revision: () => 1, waitForReconciliation: () => Promise.resolve() },
          // Only this one address counts as removed, which lets a test see one entry go while
          // another stays.
          retainCurrentSources: (urls: string[]) =>
            urls.filter((url) => url !== 'https://tv.example/removed'),
        },
      },
      {
        provide: SettingsStore,
        useValue: { ...trusted, updateSettings, loadSettings: vi.fn(), getTrustOptions: () => 'trust' },
      },
    ],
  });
  imports = TestBed.inject(EpgProgressService);
});
afterEach(() => {
  vi.useRealTimers();
});

describe('an import', () => {
  it('is never set back by a late report of an earlier one', () => {
    report({ generation: 2 });
    // Generation 1 is below the shown 2, so neither its end nor its cancellation may touch the
    // entry.
    report({ generation: 1, status: 'complete' });
    report({ generation: 1, status: 'cancelled' });
    expect(states()).toEqual(['loading']);
    report({ generation: 2, status: 'cancelled' });
    expect(states()).toEqual([]);
  });

  it.each([
    ['leaves five seconds after its end', { status: 'complete' }, []],
    ['leaves after a failure', { status: 'error', error: 'Not found' }, []],
    ['stays when the user can help', { status: 'error', errorCode: 'invalid-tls-certificate' }, ['error']],
  ] as const)('%s', (_, end, left) => {
    report(end);
    // One millisecond before the five seconds are over the entry must still be there; the next
    // step completes them.
    vi.advanceTimersByTime(4999);
    expect(states()).toHaveLength(1);
    vi.advanceTimersByTime(1);
    expect(states()).toEqual(left);
    // The failure outlives the entry in the list, since a retry starts from it.
    expect(imports.failures()).toHaveLength(end.status === 'error' ? 1 : 0);
  });

  it('leaves with its source, also when the user could help', () => {
    report({ status: 'error', errorCode: 'invalid-tls-certificate' });
    report({ url: 'https://tv.example/removed', status: 'error', errorCode: 'invalid-tls-certificate' });
    expect(states()).toEqual(['error', 'error']);
    changed$.next();
    expect(states()).toEqual(['error']);
  });

  it('stays when it has begun anew meanwhile', () => {
    report({ status: 'complete' });
    // The second report replaces the entry. The timer of the first one still fires after five
    // seconds, but finds another object and leaves it alone.
    report({ generation: 1 });
    vi.advanceTimersByTime(9000);
    expect(states()).toEqual(['loading']);
  });
});

describe('another try', () => {
  it('leaves the list until the new import reports itself', async () => {
    await imports.retry(URL);
    // No failure is recorded at first, and a running import is none either, so both tries end
    // before they reach the host.
    report({ status: 'loading' });
    await imports.retry(URL);
    expect(forceFetchEpg).not.toHaveBeenCalled();
    report({ status: 'error' });
    await imports.retry(URL);
    expect(forceFetchEpg).toHaveBeenCalledExactlyOnceWith(URL, 'trust');
    expect(states()).toEqual([]);
  });

  it('comes back as failed when it could not begin', async () => {
    report({ status: 'error', error: 'Not found' });
    forceFetchEpg.mockRejectedValue(new Error('The host is gone'));
    await imports.retry(URL);
    expect(states()).toEqual(['The host is gone']);
  });

  it('follows once the user trusts the address or the host', async () => {
    report({ status: 'error' });
    await imports.trustPrivateNetworkSourceAndRetry(URL);
    // The address was already in the stored list, and adding it again leaves it there once.
    expect(updateSettings).toHaveBeenLastCalledWith({ trustedPrivateNetworkEpgUrls: [URL] });
    // The retry before has cleared the failure. Without a new one the next call would return early
    // and store nothing.
    report({ status: 'error' });
    await imports.trustInsecureTlsHostAndRetry(URL, '[FE80::1]');
    // The host is stored without brackets and in lower case.
    expect(updateSettings).toHaveBeenLastCalledWith({ trustedInsecureTlsHosts: ['fe80::1'] });
    report({ status: 'error' });
    await imports.trustInsecureTlsHostAndRetry(URL);
    expect(updateSettings).toHaveBeenLastCalledWith({ trustedInsecureTlsHosts: ['tv.example'] });
    expect(forceFetchEpg).toHaveBeenCalledTimes(3);
  });

  it('does not follow when the trust could not be stored', async () => {
    report({ status: 'error' });
    updateSettings.mockRejectedValue(new Error('full'));
    await expect(imports.trustPrivateNetworkSourceAndRetry(URL)).rejects.toThrow('full');
    // The rejection leaves the method before the retry, so the failed entry is still shown and the
    // host was not asked.
    expect([states(), forceFetchEpg.mock.calls]).toEqual([['error'], []]);
  });
});
