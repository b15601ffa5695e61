/*
 * Runs EpgService in Angular's injector together with the real EpgSourcesService, while settings,
 * notices and the desktop host are mocked. The listener the service registers for import progress
 * lands in a shared variable, through which a test reports progress as the host would. The host
 * has to be in place before the service is injected, because the constructor registers that
 * listener.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { EpgImportProgress } from '~common/guide-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { standInHost } from '../../../testing/desktop-host';
import { EpgService } from './epg.service';

const HOUR = 3_600_000;
const settings = {
  resolvedEpgOffsetMinutes: signal(60),
  loadSettings: () => Promise.resolve(),
  getTrustOptions: () => 'trust',
};
const show = vi.fn<(text: string) => void>();
const fetchEpg = vi.fn();
const getCurrentProgramsBatch = vi.fn();
let report: (progress: Partial<EpgImportProgress>) => void;
let epg: EpgService;

beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  standInHost({
    fetchEpg,
    getCurrentProgramsBatch,
    reconcileEpgSources: async () => ({ success: true }),
    onEpgProgress: (listener: typeof report) => void (report = listener),
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsStore, useValue: settings },
      { provide: NoticesService, useValue: { show } },
      { provide: PLAYLIST_EPG_URLS, useValue: async () => [] },
    ],
  });
  epg = TestBed.inject(EpgService);
});

it('asks about each channel once, by the clock of the guide, and knows nothing after a failure', async () => {
  getCurrentProgramsBatch.mockResolvedValueOnce({ news: null }).mockRejectedValue(new Error('closed'));
  const lookUp = () => epg.getCurrentProgramsForChannels(['news', ' news ', ''], ['own']);
  expect(await lookUp()).toEqual(new Map([['news', null]]));
  const [ids, { nowMs, sourceUrls }] = getCurrentProgramsBatch.mock.lastCall ?? [];
  // With an offset of 60 the guide's clock is one hour behind, so the difference is 1. Rounding
  // absorbs the milliseconds that pass between the request and this line.
  expect([ids, sourceUrls, Math.round((Date.now() - nowMs) / HOUR)]).toEqual([['news'], ['own'], 1]);
  expect(await lookUp()).toEqual(new Map());
});

it('tells of each guide that is read, and of each change of sources', async () => {
  report({ status: 'loading' });
  expect(epg.changes()).toBe(0);
  report({ status: 'complete' });
  expect(epg.changes()).toBe(1);
  await TestBed.inject(EpgSourcesService).synchronize(['other']);
  expect(epg.changes()).toBe(2);
});

// An import that fails by its answer resolves, so the service shows nothing. Only a rejected
// request reaches its catch block and the notice.
it.each([
  [
    'leaves it to an import that fails to tell so',
    () => fetchEpg.mockResolvedValue({ success: false, message: 'No space left' }),
    [],
  ],
  [
    'tells when the host fails',
    () => fetchEpg.mockRejectedValue(new Error('closed')),
    [['EPG.ERROR', expect.anything()]],
  ],
])('%s', async (_, fail, notices) => {
  fail();
  await epg.fetchEpg([' global ', 'global']);
  expect(fetchEpg.mock.calls).toEqual([[['global'], 'trust']]);
  expect(show.mock.calls).toEqual(notices);
});

it('neither reads nor misses sources that were removed meanwhile', async () => {
  const sources = TestBed.inject(EpgSourcesService);
  fetchEpg.mockImplementation(async () => {
    await sources.synchronize([]);
    return { success: false, message: 'The import was cancelled' };
  });
  // The change starts first and is awaited only together with the import, so fetchEpg has to wait
  // for it and then ask for "kept" alone. The mocked import empties the sources while it runs, and
  // its failed answer must stay without a notice.
  const change = sources.synchronize(['kept']);
  await Promise.all([epg.fetchEpg(['removed', 'kept']), change]);
  expect(fetchEpg.mock.calls).toEqual([[['kept'], 'trust']]);
  expect(show).not.toHaveBeenCalled();
});
