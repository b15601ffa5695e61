/*
 * Tests how programmes and coverage are requested in chunks, kept and dropped, with a mocked
 * source and the real view state. The channel list and the guide change counter are signals, so a
 * test can start a new scope by setting one of them. Requests go out synchronously and answers
 * arrive later, which lets each test look at the state before and after settled.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { EpgService } from '~/core/epg/epg.service';
import { SettingsStore } from '~/core/settings/settings.store';
import {
  EPG_GUIDE_SOURCE,
  type EpgGuideChannel,
  type EpgGuideProgramsRequest,
  type EpgGuideSource,
} from '../epg-guide-source';
import { EpgGuideProgramsService } from './epg-guide-programs.service';
import { EpgGuideViewState } from './epg-guide-view-state';

const channelsNamed = (count: number): EpgGuideChannel[] =>
  Array.from({ length: count }, (_, index) => ({
    id: String(index),
    number: index + 1,
    name: '',
    logoUrl: null,
    epgKey: `key-${index}`,
    archiveDays: null,
  }));
/**
 * One hour from local noon today, so it falls within the day that the view shows at first.
 */
const noon = (): EpgProgram => {
  const startMs = new Date().setHours(12, 0, 0, 0);
  const [start, stop] = [startMs, startMs + 3_600_000].map((ms) => new Date(ms).toISOString());
  const timestamps = { startTimestamp: null, stopTimestamp: null };
  return { title: 'Noon', start, stop, ...timestamps, channel: '', desc: null, category: null };
};

const guideChanges = signal(0);
const channels = signal<readonly EpgGuideChannel[]>([]);
const loadPrograms = vi.fn<EpgGuideSource['loadPrograms']>();
const loadCoverage = vi.fn<EpgGuideSource['loadCoverage']>();
const countsOf = (mock: typeof loadPrograms | typeof loadCoverage): number[] =>
  mock.mock.calls.map(([{ channels }]: [EpgGuideProgramsRequest]) => channels.length);
/**
 * A timer callback runs after the pending promise callbacks, so mocked answers have been stored by
 * the time this resolves.
 */
const settled = (): Promise<void> => new Promise((resolve) => setTimeout(resolve));

let programs: EpgGuideProgramsService;
let view: EpgGuideViewState;
/**
 * The list is set before the service is created, and the tick runs the service's effect, which
 * sends the coverage requests.
 */
const create = (list: readonly EpgGuideChannel[]): void => {
  channels.set(list);
  view = TestBed.inject(EpgGuideViewState);
  programs = TestBed.inject(EpgGuideProgramsService);
  TestBed.tick();
};

beforeEach(() => {
  vi.spyOn(console, 'debug').mockReturnValue();
  // By default only the first channel of each chunk gets a programme, so the results also show
  // where the chunks begin.
  loadPrograms.mockReset().mockImplementation(async ({ channels }) => new Map([[channels[0].id, [noon()]]]));
  loadCoverage.mockReset().mockImplementation(async ({ channels }) => new Set([channels[0].id]));
  TestBed.configureTestingModule({
    providers: [
      EpgGuideViewState,
      EpgGuideProgramsService,
      { provide: EPG_GUIDE_SOURCE, useValue: { channels, loadPrograms, loadCoverage } },
      { provide: EpgService, useValue: { changes: guideChanges } },
      { provide: SettingsStore, useValue: { resolvedEpgOffsetMinutes: signal(0) } },
    ],
  });
});
afterEach(() => {
  localStorage.clear();
  vi.unstubAllGlobals();
});

it('asks for each channel with a guide key once, a hundred at a time', async () => {
  // Two of the 252 channels have a blank key and are skipped, which leaves 250: chunks of 100, 100
  // and 50. The second ensureLoaded adds none, because ids are marked as asked before any answer
  // comes. Channel 2 opens the first chunk and so has the one programme.
  const list = channelsNamed(252).map((one, at) => (at < 2 ? { ...one, epgKey: ' ' } : one));
  create(list);
  programs.ensureLoaded(list);
  programs.ensureLoaded(list);
  expect(countsOf(loadPrograms)).toEqual([100, 100, 50]);
  expect(programs.blocksOf(list[0])).toEqual([]);
  expect(programs.blocksOf(list[2])).toBeUndefined();
  await settled();
  expect(programs.blocksOf(list[2])).toHaveLength(1);
  expect(programs.blocksOf(list[3])).toEqual([]);
});

it('drops answers that belong to another day, and takes a failure for no programmes', async () => {
  const answers: ((programs: Map<string, EpgProgram[]>) => void)[] = [];
  loadPrograms.mockImplementation(() => new Promise((resolve) => answers.push(resolve)));
  const [channel] = channelsNamed(1);
  create([channel]);
  programs.ensureLoaded([channel]);
  // A new day makes a new scope, so the first answer no longer matches it and is thrown away. The
  // second request stays open, hence undefined rather than an empty list.
  view.day.set('2020-01-01');
  programs.ensureLoaded([channel]);
  answers[0](new Map([[channel.id, [noon()]]]));
  await settled();
  expect(programs.blocksOf(channel)).toBeUndefined();

  loadPrograms.mockRejectedValue(new Error('closed'));
  view.showToday();
  programs.ensureLoaded([channel]);
  await settled();
  expect(programs.blocksOf(channel)).toEqual([]);
});

it('asks again when a guide was read, and shows what it had until then', async () => {
  const [first, second] = channelsNamed(2);
  create([first, second]);
  programs.ensureLoaded([first, second]);
  await settled();
  const countBlocks = (): unknown[] => [first, second].map((one) => programs.blocksOf(one)?.length);
  expect(countBlocks()).toEqual([1, 0]);

  loadPrograms.mockResolvedValue(new Map([first, second].map(({ id }) => [id, [noon()]])));
  // The counter makes a new scope with no asked ids, so both channels are requested again. Day and
  // list are the same, so the old blocks and coverage stay until the answers replace them.
  guideChanges.set(1);
  programs.ensureLoaded([first, second]);
  expect([countBlocks(), programs.isCoverageKnown()]).toEqual([[1, 0], true]);
  await settled();
  expect(countBlocks()).toEqual([1, 1]);
});

it('knows the channels with programmes once all of them have been asked for', async () => {
  const list = channelsNamed(2500);
  create(list);
  expect(countsOf(loadCoverage)).toEqual([1000, 1000, 500]);
  expect([programs.isCoverageKnown(), programs.isCovered(list[1])]).toEqual([false, true]);
  await settled();
  // Chunks begin at 0, 1000 and 2000, so 0 and 1000 are covered and their neighbours are not.
  // Before the answers came, channel 1 counted as covered because nothing was known.
  expect([0, 1, 1000, 1001].map((at) => programs.isCovered(list[at]))).toEqual([true, false, true, false]);

  loadCoverage.mockRejectedValueOnce(new Error('closed'));
  // The copy holds the same channels but is another array, so the old coverage is not kept. One
  // failed chunk of three leaves all of it unknown.
  channels.set([...list]);
  TestBed.tick();
  await settled();
  expect([programs.isCoverageKnown(), programs.isCovered(list[1])]).toEqual([false, true]);

  // An empty list needs no requests: coverage becomes an empty set, which is known and covers
  // nothing.
  channels.set([]);
  TestBed.tick();
  await settled();
  expect([programs.isCoverageKnown(), programs.isCovered(list[0])]).toEqual([true, false]);
});
