/*
 * Runs the preview queue and the refresh coordinator on a fake clock, with test doubles for the
 * portal, the host, the settings and the chosen guide channels. Each test queues channels, moves
 * the clock so that the paced requests go out, and then looks at the cache, the announced previews
 * or the calls made. The signals, mocks and the subject are shared by the tests, so the setup puts
 * settings and mocks back before it creates a new queue.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import type { XtreamEpgListing } from '~common/portals/xtream-answers';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { ChosenGuideChannels } from '~/playlists/guides/chosen-guide-channels.service';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import { EpgQueueService } from './epg-queue.service';
import { EpgRefreshCoordinator } from './epg-refresh-coordinator';
import { toXtreamEpgListing } from './xtream-epg-entries';
import { standInHost } from '../../../testing/desktop-host';

const NOW = Date.parse('2027-01-01T20:00Z');
const credentials = { serverUrl: 'http://tv.example', username: 'a', password: 'b' };
/**
 * Two hours long, with hours counted in UTC on the day of NOW: the default 19 gives 19:00 to
 * 21:00, which is on air at 20:00.
 */
const programOf = (title: string, startHour = 19): EpgProgram => ({
  title,
  start: new Date(NOW + (startHour - 20) * 3_600_000).toISOString(),
  stop: new Date(NOW + (startHour - 18) * 3_600_000).toISOString(),
  startTimestamp: null,
  stopTimestamp: null,
  channel: title,
  desc: null,
  category: null,
});
const listing = (title: string, startHour?: number): XtreamEpgListing =>
  toXtreamEpgListing(programOf(title, startHour), title);

const getShortEpg = vi.fn<(account: unknown, streamId: number) => Promise<XtreamEpgListing[]>>();
const getFullEpg = vi.fn<XtreamApiService['getFullEpg']>();
/**
 * Signals, so that a test can change a setting while the queue is already running.
 */
const offset = signal(0);
const preferImported = signal(false);
const sourcesChanged = new Subject<void>();
let queue: EpgQueueService;
let announced: string[];
/**
 * Arguments for `enqueue` with every queued channel in view; one out of view would not be asked
 * for.
 */
const all = (...streamIds: number[]): [number[], Set<number>, typeof credentials] => [
  streamIds,
  new Set(streamIds),
  credentials,
];
/**
 * Undefined for a missing or expired preview as well as for an empty one.
 */
const titleOf = (streamId: number): string | undefined => queue.getCached(streamId)?.[0]?.title;
const asked = (): number[] => getShortEpg.mock.calls.map(([, streamId]) => streamId);
/**
 * The async variant also lets pending promises settle between timers, which the chained requests
 * need.
 */
const wait = (ms: number): Promise<unknown> => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  vi.spyOn(console, 'error').mockReturnValue();
  offset.set(0);
  preferImported.set(false);
  getShortEpg.mockReset().mockImplementation(async (_, streamId) => [listing(`portal ${streamId}`)]);
  getFullEpg.mockReset();
  standInHost({
    // Puts the requested id in the title, so a test sees which guide channel was looked up.
    getCurrentProgramsBatch: async (ids: string[]) =>
      Object.fromEntries(ids.map((id) => [id, programOf(`imported ${id}`)])),
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: XtreamApiService, useValue: { getShortEpg, getFullEpg } },
      {
        provide: ChosenGuideChannels,
        useValue: {
          // Only channel 2 of 'home' has a chosen guide channel; undefined lets the others keep
          // the one their entry names.
          keyOf: (playlist: string, id: number) => (`${playlist}:${id}` === 'home:2' ? 'chosen' : undefined),
        },
      },
      { provide: NoticesService, useValue: {} },
      { provide: EpgSourcesService, useValue: { changed$: sourcesChanged, revision: () => 1 } },
      {
        provide: SettingsStore,
        useValue: { resolvedEpgOffsetMinutes: offset, preferUploadedEpgOverXtream: preferImported },
      },
    ],
  });
  queue = TestBed.inject(EpgQueueService);
  announced = [];
  // Subscribed before anything is queued, as results are not replayed. An empty preview is noted
  // as 'undefined'.
  queue.epgResult$.subscribe(({ streamId, items }) => announced.push(`${streamId}: ${items[0]?.title}`));
});
afterEach(() => {
  vi.useRealTimers();
});

it('loads what is in view, and again only after five minutes, or one after a failure', async () => {
  getShortEpg.mockRejectedValueOnce(new Error('busy'));
  await queue.enqueue([1, 2, 3], new Set([1, 2]), credentials);
  await wait(1000);
  expect([titleOf(1), titleOf(2), asked()]).toEqual([undefined, 'portal 2', [1, 2]]);
  // Nothing is due yet: channel 1 failed less than a minute ago and channel 2 has a fresh preview.
  // The minute that follows starts no request by itself, because a channel left out here has to be
  // queued again.
  await queue.enqueue(...all(1, 2));
  await wait(60_000);
  expect(asked()).toEqual([1, 2]);
  await queue.enqueue(...all(1, 2));
  // Brings the clock to 301 seconds, so the preview of channel 2, stored within the first second,
  // is past its 300 seconds.
  await wait(240_000);
  expect([asked(), titleOf(2)]).toEqual([[1, 2, 1], undefined]);
});

it('takes the programme of an imported guide when the portal has none, or at once when it is preferred', async () => {
  getShortEpg.mockResolvedValue([]);
  const entries = [1, 2, 3].map((streamId) => ({
    streamId,
    epgChannelId: streamId === 3 ? null : 'portal',
    playlistId: 'home',
  }));
  const visible = new Set([1, 2, 3]);
  await queue.enqueue(entries, visible, credentials);
  await wait(1000);
  expect(announced).toEqual(['1: imported portal', '2: imported chosen', '3: undefined']);

  preferImported.set(true);
  getShortEpg.mockClear();
  // Without this the previews just stored would still be fresh, and the changed preference would
  // have no effect yet.
  for (const streamId of visible) queue.invalidate(streamId);
  await queue.enqueue(entries, visible, credentials);
  // Checked before the clock moves: a preferred imported programme is stored during `enqueue`
  // itself, without a request. Channel 3 has no guide channel and still goes to the portal.
  expect(titleOf(2)).toBe('imported chosen');
  await wait(1000);
  expect(asked()).toEqual([3]);
});

it('drops answers that came too late, and asks again under another offset', async () => {
  const answers: ((items: XtreamEpgListing[]) => void)[] = [];
  getShortEpg.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  // Under an offset of -60 minutes 'now' runs from 17:30 to 19:30 and is over, while 'next' moves
  // from 21:00 to 20:00 and is on.
  getFullEpg.mockResolvedValue([listing('over', 15), listing('next', 21), listing('now', 18.5)]);
  await queue.enqueue(...all(1, 2));
  await wait(300);
  // Both requests are still open. Channel 1 loses its claim to the answer, while channel 2 keeps
  // it but was asked under the old offset, so only channel 2 is loaded again.
  queue.invalidate(1);
  offset.set(-60);
  for (const answer of answers) answer([listing('late')]);
  await wait(1000);
  expect([queue.getCached(1), queue.getCached(2)?.map(({ title }) => title)]).toEqual([null, ['next']]);
});

it('tells every known channel when the guide sources change', async () => {
  await queue.enqueue(...all(1));
  await wait(300);
  sourcesChanged.next();
  expect([announced, queue.getCached(1)]).toEqual([['1: portal 1', '1: undefined'], null]);
});

it('is given the stale channels of all lists once a minute, each once', async () => {
  // The first call fails, to show that one playlist's failure does not keep the next from being
  // queued.
  const enqueue = vi.spyOn(queue, 'enqueue').mockRejectedValueOnce(new Error('busy'));
  vi.spyOn(console, 'warn').mockReturnValue();
  const coordinator = TestBed.inject(EpgRefreshCoordinator);
  const entry = (streamId: number, epgChannelId: string) => ({ streamId, epgChannelId, playlistId: null });
  const list = (
    playlistId: string,
    visibleStreamIds: number[],
    ...staleEntries: ReturnType<typeof entry>[]
  ) => coordinator.register(() => ({ playlistId, credentials, visibleStreamIds, staleEntries }));
  const leave = [
    list('home', [7, 8], entry(7, 'first')),
    list('work', [1], entry(1, 'work')),
    list('home', [7, 9], entry(7, 'second')),
    list('idle', [3]),
    coordinator.register(() => null),
  ];
  await wait(60_000);
  // Both 'home' lists become one call: the first entry for channel 7 wins and the visible ids are
  // joined. The list without stale entries and the one that returns null cause no call.
  expect(enqueue.mock.calls).toEqual([
    [[entry(7, 'first')], new Set([7, 8, 9]), credentials],
    [[entry(1, 'work')], new Set([1]), credentials],
  ]);
  // The timer stops when the last list leaves, so two more minutes add no calls.
  for (const stop of leave) stop();
  await wait(120_000);
  expect(enqueue).toHaveBeenCalledTimes(2);
});
