/*
 * Runs the programme service against a stubbed resolver and a clock signal that the tests move by
 * hand. Both are shared by the tests and set anew before each, while the service itself comes
 * fresh from the test injector. Signal writes take effect only once a tick has run the effects, so
 * each test sets its channels, settles and then looks at which portals were asked.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { StreamResolver } from '~/collections/resolver/stream-resolver.service';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { DashboardClock } from './dashboard-clock';
import { DashboardLiveEpgService } from './dashboard-live-epg.service';

/**
 * Halfway through the programme below, which runs from 20:00 to 21:00; hence the expected progress
 * of 50.
 */
const NOW = Date.UTC(2026, 0, 1, 20, 30);
const program = (title: string): EpgProgram => ({
  ...{ start: '2026-01-01T20:00:00.000Z', stop: '2026-01-01T21:00:00.000Z', title },
  ...{ startTimestamp: null, stopTimestamp: null, channel: '', desc: null, category: null },
});
const channel = (uid: string, sourceType: UnifiedCollectionItem['sourceType'] = 'xtream') =>
  ({ uid, sourceType, contentType: 'live' }) as UnifiedCollectionItem;

const resolver = { loadImportedPrograms: vi.fn(), loadPortalProgram: vi.fn(), loadGuideLogos: vi.fn() };
const now = signal(NOW);
let epg: DashboardLiveEpgService;

beforeEach(() => {
  // This drops the stubbed answers along with the recorded calls, so all three have to be given
  // again below.
  vi.resetAllMocks();
  now.set(NOW);
  // Unknown channels get an explicit null. The service asks a portal only where the guides' answer
  // is null; with the entry left out, no portal would be asked and the channel would stay awaited.
  resolver.loadImportedPrograms.mockImplementation(async (channels: UnifiedCollectionItem[]) => {
    return new Map(channels.map(({ uid }) => [uid, uid === 'known' ? program('From a guide') : null]));
  });
  resolver.loadGuideLogos.mockResolvedValue(new Map([['list', 'logo.png']]));
  resolver.loadPortalProgram.mockResolvedValue(program('From the portal'));
  TestBed.configureTestingModule({
    providers: [
      DashboardLiveEpgService,
      { provide: DashboardClock, useValue: { now } },
      { provide: RuntimeService, useValue: { supportsEpg: true } },
      { provide: EpgService, useValue: { changes: signal(0) } },
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: signal(0) } },
      { provide: StreamResolver, useValue: resolver },
    ],
  });
  epg = TestBed.inject(DashboardLiveEpgService);
});
afterEach(() => vi.useRealTimers());

/**
 * The first tick starts the request to the guides, which waits for a lazy import. The rounds then
 * let promises finish and run the effects that their results trigger: the guides' answer fills the
 * queue, and the queue asks the portals.
 */
const settle = async (): Promise<void> => {
  TestBed.tick();
  await vi.waitFor(() => expect(resolver.loadImportedPrograms).toHaveBeenCalled());
  for (let round = 0; round < 3; round++) {
    await new Promise((resolve) => setTimeout(resolve));
    TestBed.tick();
  }
};
const askedPortals = (): string[] => resolver.loadPortalProgram.mock.calls.map(([{ uid }]) => uid as string);

it('asks guides about all channels, and portals only about those in sight that no guide knows', async () => {
  epg.setShown([channel('known'), channel('seen'), channel('unseen'), channel('list', 'm3u')]);
  // Two of these must not reach a portal even though they are in sight: list comes from an m3u
  // source, and gone is not among the shown channels.
  epg.setInSight('rail', ['known', 'seen', 'list', 'gone']);
  // No effect has run yet, so there is no answer from the guides and every channel but a station
  // counts as awaited.
  expect(epg.isAwaited(channel('unseen'))).toBe(true);
  // Nobody is asked about stations.
  expect(epg.isAwaited({ ...channel('station'), radio: 'true' })).toBe(false);
  await settle();

  expect(askedPortals()).toEqual(['seen']);
  expect(epg.detailsOf(channel('known'))).toMatchObject({
    nowPlayingTitle: 'From a guide',
    nowPlayingProgress: 50,
  });
  expect(epg.detailsOf(channel('seen'))?.nowPlayingTitle).toBe('From the portal');
  expect(epg.logoOf(channel('list'))).toBe('logo.png');
  // The guides have answered for unseen too, and out of sight it is owed no portal request, so it
  // is not awaited either.
  expect(['seen', 'unseen', 'list'].map((uid) => epg.isAwaited(channel(uid)))).toEqual([false, false, false]);

  // Replaces the whole list of this place, so seen is no longer wanted and only unseen is left to
  // ask about.
  epg.setInSight('rail', ['unseen']);
  TestBed.tick();
  await vi.waitFor(() => expect(askedPortals()).toEqual(['seen', 'unseen']));
});

it('asks a portal again when its programme is over', async () => {
  epg.setShown([channel('seen')]);
  epg.setInSight('rail', ['seen']);
  await settle();
  // The guides are asked again on each change of the clock, but the portal's programme still has
  // 29 minutes to run.
  now.set(NOW + 60_000);
  await settle();
  expect(askedPortals()).toEqual(['seen']);
  // Exactly 21:00. A programme whose stop equals the current time already counts as over.
  now.set(NOW + 30 * 60_000);
  TestBed.tick();
  await vi.waitFor(() => expect(askedPortals()).toEqual(['seen', 'seen']));
});
