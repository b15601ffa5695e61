import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { lastValueFrom, type Observable } from 'rxjs';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PLAYLIST_EPG_URLS } from '~/core/epg-sources/epg-source-urls';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EpgProgramCache } from './epg-program-cache';
import { EpgService } from './epg.service';
import { standInHost } from '../../../testing/desktop-host';

const NOW = Date.parse('2026-03-29T01:30Z');
const settings = {
  epgUrl: signal<string[]>([]),
  resolvedEpgOffsetMinutes: signal(0),
  loadSettings: () => Promise.resolve(),
  getTrustOptions: () => 'trust',
};
const showNotice = vi.fn();
const log = vi.spyOn(console, 'error').mockReturnValue();
vi.spyOn(console, 'debug').mockReturnValue();

/** An hour of a channel, on now unless it begins later. */
const programOf = (title: string, start = '2026-03-29T01:00:00.000Z'): EpgProgram => ({
  start,
  stop: new Date(Date.parse(start) + 3_600_000).toISOString(),
  startTimestamp: Date.parse(start) / 1000,
  stopTimestamp: Date.parse(start) / 1000 + 3600,
  channel: title,
  title,
  desc: null,
  category: null,
});

interface Scope {
  sourceUrls?: string[];
  nowMs?: number;
}
/** The programmes of the host's guide by source. */
let guide: Record<string, Record<string, EpgProgram[]>>;
const getChannelPrograms = vi.fn<(id: string, scope?: Scope) => Promise<EpgProgram[]>>();
const getCurrentProgramsBatch =
  vi.fn<(ids: string[], scope?: Scope) => Promise<Record<string, EpgProgram | null>>>();
const programsOf = (id: string, { sourceUrls = Object.keys(guide) }: Scope = {}): EpgProgram[] =>
  sourceUrls.flatMap((url) => guide[url]?.[id] ?? []);

let service: EpgService;
const answer = <T>(lookup: Observable<T>): Promise<T | string> =>
  lastValueFrom(lookup, { defaultValue: 'no answer' });
const titles = async (lookup: Observable<Map<string, EpgProgram | null>>): Promise<unknown> => {
  const programs = await lastValueFrom(lookup);
  return Object.fromEntries([...programs].map(([id, program]) => [id, program?.title ?? null]));
};

beforeEach(() => {
  vi.useFakeTimers({ now: NOW });
  log.mockClear();
  showNotice.mockClear();
  settings.epgUrl.set([]);
  settings.resolvedEpgOffsetMinutes.set(0);
  guide = {
    own: { news: [programOf('own news')] },
    global: { news: [programOf('global news')], sport: [programOf('global sport')] },
    other: { film: [programOf('other film')] },
  };
  getChannelPrograms.mockReset().mockImplementation(async (id, scope) => programsOf(id, scope));
  getCurrentProgramsBatch.mockReset().mockImplementation(async (ids, scope) => {
    return Object.fromEntries(ids.map((id) => [id, programsOf(id, scope)[0] ?? null]));
  });
  standInHost({ getChannelPrograms, getCurrentProgramsBatch });
  TestBed.configureTestingModule({
    providers: [
      { provide: SettingsStore, useValue: settings },
      { provide: NoticesService, useValue: { show: showNotice } },
      { provide: PLAYLIST_EPG_URLS, useValue: () => Promise.resolve([]) },
    ],
  });
  service = TestBed.inject(EpgService);
});
afterEach(() => {
  vi.useRealTimers();
});

describe('what is on one channel', () => {
  it('is asked once for equal lookups, and again after a minute, another offset or a change', async () => {
    const lookUp = (): Promise<unknown> => answer(service.getCurrentProgramForChannel('news'));
    await Promise.all([lookUp(), lookUp()]);
    vi.setSystemTime(NOW + 59_999);
    await lookUp();
    expect(getChannelPrograms).toHaveBeenCalledTimes(1);
    vi.setSystemTime(NOW + 60_000);
    await lookUp();
    expect(getChannelPrograms).toHaveBeenCalledTimes(2);
    settings.resolvedEpgOffsetMinutes.set(15);
    await lookUp();
    expect(getChannelPrograms).toHaveBeenCalledTimes(3);
    service.clearCache();
    await lookUp();
    expect(getChannelPrograms).toHaveBeenCalledTimes(4);
  });

  it('is asked for again when the programme has ended', async () => {
    guide = { own: { news: [programOf('now', new Date(NOW - 3_590_000).toISOString())] } };
    const lookUp = (): Promise<unknown> => answer(service.getCurrentProgramForChannel('news'));
    const { stop } = (await lookUp()) as EpgProgram;
    vi.setSystemTime(Date.parse(stop));
    await lookUp();
    expect(getChannelPrograms).toHaveBeenCalledTimes(2);
  });

  it.each([
    [0, 'now'],
    [-45, 'later'],
    [120, null],
  ])('is told by the clock of the guide: %i minutes', async (offset, expected) => {
    guide = { own: { news: [programOf('now'), programOf('later', '2026-03-29T02:00:00.001Z')] } };
    settings.resolvedEpgOffsetMinutes.set(offset);
    const program = await lastValueFrom(service.getCurrentProgramForChannel('news'));
    expect(program?.title ?? null).toBe(expected);
  });

  it('comes from the playlist, then from the settings, which then know it too', async () => {
    settings.epgUrl.set(['own', 'global']);
    const options = { sourceUrls: [' own '] };
    expect(await answer(service.getCurrentProgramForChannel('news', options))).toMatchObject({
      title: 'own news',
    });
    expect(await answer(service.getCurrentProgramForChannel('sport', options))).toMatchObject({
      title: 'global sport',
    });
    expect(getChannelPrograms).toHaveBeenLastCalledWith('sport', { sourceUrls: ['global'] });
    settings.epgUrl.set(['global']);
    await answer(service.getCurrentProgramForChannel('sport'));
    expect(getChannelPrograms).toHaveBeenCalledTimes(3);
  });

  it('is looked for in the settings when the playlist does not answer in time', async () => {
    settings.epgUrl.set(['global']);
    getChannelPrograms.mockReturnValueOnce(new Promise(() => undefined));
    const lookup = answer(service.getCurrentProgramForChannel('news', { sourceUrls: ['own'] }));
    await vi.advanceTimersByTimeAsync(3000);
    expect(await lookup).toMatchObject({ title: 'global news' });
  });

  it('is not kept when the cache was emptied before the answer came', async () => {
    const late = answer(service.getCurrentProgramForChannel('news'));
    service.clearCache();
    await late;
    await answer(service.getCurrentProgramForChannel('news'));
    expect(getChannelPrograms).toHaveBeenCalledTimes(2);
  });
});

describe('what is on many channels', () => {
  const channels = ['news', ' sport ', 'film', 'news', ''];

  it('is asked in the playlist, in the settings, at last everywhere', async () => {
    settings.epgUrl.set(['global']);
    const options = { sourceUrls: ['own'] };
    const found = { news: 'own news', sport: 'global sport', film: null };
    expect(await titles(service.getCurrentProgramsForChannels(channels, options))).toEqual(found);
    const anywhere = { ...options, anySourceFallback: true };
    expect(await titles(service.getCurrentProgramsForChannels(channels, anywhere))).toEqual({
      ...found,
      film: 'other film',
    });
  });

  it('asks only for what is not kept, once for equal lists', async () => {
    await answer(service.getCurrentProgramsForChannels(['news']));
    const lookUp = (ids: string[]): Promise<unknown> => titles(service.getCurrentProgramsForChannels(ids));
    const [first, second] = await Promise.all([lookUp(['news', 'sport', 'film']), lookUp(['film', 'sport'])]);
    expect([first, second]).toEqual([
      { news: 'own news', sport: 'global sport', film: 'other film' },
      { sport: 'global sport', film: 'other film' },
    ]);
    expect(getCurrentProgramsBatch.mock.calls).toEqual([
      [['news'], { nowMs: NOW }],
      [['sport', 'film'], { nowMs: NOW }],
    ]);
  });

  it('is nothing when the host fails, and what was found when only the settings fail', async () => {
    settings.epgUrl.set(['global']);
    const options = { sourceUrls: ['own'] };
    getCurrentProgramsBatch.mockRejectedValueOnce(new Error('closed'));
    expect(await titles(service.getCurrentProgramsForChannels(['news', 'sport'], options))).toEqual({
      news: null,
      sport: null,
    });
    service.clearCache();
    getCurrentProgramsBatch.mockResolvedValueOnce({ news: programOf('own news') });
    getCurrentProgramsBatch.mockRejectedValueOnce(new Error('closed'));
    expect(await titles(service.getCurrentProgramsForChannels(['news', 'sport'], options))).toEqual({
      news: 'own news',
      sport: null,
    });
    expect(log).toHaveBeenCalledTimes(2);
  });
});

it('finds logos in the playlist first, then in the settings', async () => {
  const getEpgChannelMetadata = vi.fn(async (ids: string[], { sourceUrls = [] }: Scope = {}) =>
    Object.fromEntries(ids.map((id) => [id, guide[sourceUrls[0]][id] ? { iconUrl: sourceUrls[0] } : null])),
  );
  standInHost({ getEpgChannelMetadata });
  settings.epgUrl.set(['global']);
  const logos = await answer(
    service.getChannelMetadataForChannels(['news', 'sport', 'film'], { sourceUrls: ['own'] }),
  );
  expect(logos).toEqual(
    new Map([
      ['news', { iconUrl: 'own' }],
      ['sport', { iconUrl: 'global' }],
      ['film', null],
    ]),
  );
});

describe('the programmes of the chosen channel', () => {
  const published: string[] = [];
  beforeEach(() => {
    published.length = 0;
    service.currentEpgPrograms$.subscribe((programs) => {
      published.push(programs.map(({ title }) => title).join());
    });
  });

  it('are never those of the channel before', async () => {
    let answerLate: (programs: EpgProgram[]) => void = () => undefined;
    getChannelPrograms.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)));
    settings.epgUrl.set(['global']);
    const playlist = { epgUrls: ['own'] };
    service.getChannelPrograms('slow', playlist);
    service.getChannelPrograms('sport', playlist);
    await vi.advanceTimersByTimeAsync(0);
    answerLate([programOf('slow')]);
    await vi.advanceTimersByTimeAsync(3000);
    expect(published.at(-1)).toBe('global sport');
    service.getChannelPrograms('news', playlist);
    expect(published.at(-1)).toBe('');
    expect(showNotice).not.toHaveBeenCalled();
  });

  it('are missed with a notice', async () => {
    getChannelPrograms.mockReturnValueOnce(new Promise(() => undefined));
    service.getChannelPrograms('slow', null);
    await vi.advanceTimersByTimeAsync(3000);
    expect(showNotice).toHaveBeenCalledExactlyOnceWith('EPG.ERROR', expect.anything());
  });
});

describe('a change of the guide', () => {
  const fetchEpg = vi.fn();
  const available: boolean[] = [];
  beforeEach(() => {
    fetchEpg.mockReset().mockResolvedValue({ success: true });
    standInHost({
      fetchEpg,
      getChannelPrograms,
      reconcileEpgSources: () => Promise.resolve({ success: true }),
    });
    available.length = 0;
    service.epgAvailable$.subscribe((isAvailable) => available.push(isAvailable));
  });

  it('ends lookups without an answer and keeps nothing of them', async () => {
    const sources = TestBed.inject(EpgSourcesService);
    let answerLate: (programs: EpgProgram[]) => void = () => undefined;
    getChannelPrograms.mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)));
    const lookup = answer(service.getCurrentProgramForChannel('news'));
    await sources.synchronize(['global']);
    answerLate([programOf('old')]);
    expect(await lookup).toBe('no answer');
    expect(available).toEqual([false, true]);
    expect(await answer(service.getCurrentProgramForChannel('news'))).toMatchObject({ title: 'own news' });
  });

  it('by an import makes everybody ask again', async () => {
    await answer(service.getCurrentProgramForChannel('news'));
    await service.fetchEpg([' global ', 'global']);
    await vi.advanceTimersByTimeAsync(0);
    expect(fetchEpg.mock.calls).toEqual([[['global'], 'trust']]);
    expect(available).toEqual([false, true]);
    await answer(service.getCurrentProgramForChannel('news'));
    expect(getChannelPrograms).toHaveBeenCalledTimes(2);
  });

  it.each([
    [() => fetchEpg.mockResolvedValue({ success: false, message: 'No space left' }), 'No space left'],
    [() => fetchEpg.mockRejectedValue(new Error('closed')), 'EPG.ERROR'],
  ])('that fails is told', async (fail, notice) => {
    fail();
    await service.fetchEpg(['global']);
    await vi.advanceTimersByTimeAsync(0);
    expect(available).toEqual([false, false]);
    expect(showNotice).toHaveBeenCalledExactlyOnceWith(notice, expect.anything());
  });

  it('leaves out sources that were removed while an import waited', async () => {
    const sources = TestBed.inject(EpgSourcesService);
    const removal = sources.synchronize(['global']);
    await Promise.all([service.fetchEpg(['removed', 'global']), removal]);
    expect(fetchEpg.mock.calls).toEqual([[['global'], 'trust']]);
  });
});

it('names kept programmes by channel, sources and offset', () => {
  let offset = 0;
  const cache = new EpgProgramCache(() => offset);
  expect(cache.keyFor('news')).toBe('news');
  offset = 60;
  expect(cache.keyFor('news', ['own', ' own '])).toBe('source:news:["own"]|offset:60');
});
