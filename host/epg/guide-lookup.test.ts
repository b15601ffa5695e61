import { describe, expect, it, onTestFinished, vi } from 'vitest';
import type { Database } from '../database/database.ts';
import { openForReading, openGuide, openLibrary } from '../database/open-database.ts';
import { newFolder } from '../database/test-library.ts';
import { epgMappingOperations } from './epg-mappings.ts';
import { importGuide } from './guide-import.ts';
import { guideOperations } from './guide-operations.ts';
import { guideSourceOperations } from './guides-in-use.ts';
import { timeText } from './test-guide.ts';

const { getChannelPrograms, getCurrentProgramsBatch, getEpgChannelMetadata, getEpgMappingsBatch } =
  guideOperations.read;
const { getEpgProgramsForChannels, getEpgProgramCoverage, searchEpgPrograms, searchEpgChannels } =
  guideOperations.read;
const { storeGuideSources } = guideSourceOperations.write;
const { setEpgMapping, deleteEpgMapping } = epgMappingOperations.write;

const MINUTE = 60;
/** Shortly before midnight. */
const EVENING = Date.UTC(2026, 0, 31, 22) / 1000;

/** Begin and end in minutes after the evening's begin; without an end the guide gives none. */
type Times = [title: string, start: number, stop?: number];

function guideOf(channels: Record<string, Times[]>, names: Record<string, string> = {}): string {
  const elements = Object.entries(channels).flatMap(([id, programs]) => [
    `<channel id="${id}"><display-name>${names[id] ?? `${id} name`}</display-name></channel>`,
    ...programs.map(([title, start, stop]) => {
      const end = stop === undefined ? '' : ` stop="${timeText(EVENING + stop * MINUTE)}"`;
      return `<programme start="${timeText(EVENING + start * MINUTE)}"${end} channel="${id}"><title>${title}</title></programme>`;
    }),
  ]);
  return `<tv>${elements.join('\n')}</tv>`;
}

interface Stored {
  /** As the thread that answers sees it. */
  database: Database;
  library: Database;
  add(source: string, guide: string): Promise<void>;
}

/** Guides by their source; these are listed in this order. */
async function store(guides: Record<string, string>): Promise<Stored> {
  const folder = newFolder();
  const opened = [openGuide(folder), openLibrary(folder), openForReading(folder)] as const;
  onTestFinished(() => opened.forEach((database) => database.close()));
  const [guide, library, database] = opened;
  const add = async (source: string, text: string) => {
    await importGuide(
      guide,
      source,
      (async function* () {
        yield text;
      })(),
      () => undefined,
    );
  };
  for (const [source, text] of Object.entries(guides)) await add(source, text);
  storeGuideSources(library, Object.keys(guides));
  return { database, library, add };
}

const titles = (programs: { title: string }[]) => programs.map(({ title }) => title);
const at = (minutes: number) => ({ nowMs: (EVENING + minutes * MINUTE) * 1000 });

describe('the programmes of a channel', () => {
  it('have an end, in order, also where the guide gives none', async () => {
    const { database } = await store({
      guide: guideOf({
        a: [
          ['late', 180],
          ['film', 60],
          ['news', 0, 60],
          ['nonsense', 150, 20],
          ['nothing', 0, 0],
        ],
      }),
    });
    const programs = getChannelPrograms(database, 'a');
    expect(programs[1]).toEqual({
      channel: 'a',
      title: 'film',
      desc: null,
      category: null,
      start: '2026-01-31T23:00:00.000Z',
      stop: '2026-02-01T00:30:00.000Z',
      startTimestamp: EVENING + 60 * MINUTE,
      stopTimestamp: EVENING + 150 * MINUTE,
    });
    const minutes = programs.map(({ title, stopTimestamp }) => [title, (stopTimestamp! - EVENING) / MINUTE]);
    expect(minutes).toEqual([
      ['news', 60],
      ['film', 150],
      ['nonsense', 180],
      ['late', 240],
    ]);
  });

  it.each([
    [-1, undefined],
    [0, 'first'],
    [59, 'first'],
    [65, 'first'],
    [70, 'second'],
    [120, undefined],
  ])('say what is on after %i minutes, also where two overlap', async (minutes, title) => {
    const { database } = await store({
      guide: guideOf({
        a: [
          ['first', 0, 70],
          ['second', 60, 120],
        ],
      }),
    });
    const { a, b } = getCurrentProgramsBatch(database, ['a', 'b'], at(minutes));
    expect([a?.title, b]).toEqual([title, null]);
  });

  it('are found for a span of time', async () => {
    const { database } = await store({
      guide: guideOf({
        a: [
          ['1', 0, 60],
          ['2', 60, 120],
          ['3', 120, 180],
        ],
        b: [['4', 0, 60]],
      }),
    });
    const request = {
      channelIds: ['a', 'b', 'c'],
      fromMs: (EVENING + 60 * MINUTE) * 1000,
      toMs: (EVENING + 120 * MINUTE) * 1000,
    };
    const { a, b, c } = getEpgProgramsForChannels(database, request);
    expect([titles(a), b, c]).toEqual([['2'], [], []]);
    expect(getEpgProgramCoverage(database, request)).toEqual(['a']);
  });
});

describe('a channel key', () => {
  it('means the channel chosen by the user, else the one with this id, else with this name', async () => {
    const { database, library } = await store({
      guide: guideOf(
        { 'one.uk': [['1', 0, 60]], 'ONE.uk': [['2', 0, 60]], three: [['3', 0, 60]], four: [['4', 0, 60]] },
        { three: 'Café Drei', four: 'one.uk' },
      ),
    });
    const channelOf = (key: string) => getChannelPrograms(database, key)[0]?.channel;
    const expected = {
      'one.uk': 'one.uk',
      'ONE.uk': 'ONE.uk',
      ' One.UK ': 'one.uk',
      'CAFE\u0301 drei': 'three',
      Three: 'three',
      'Three@HD': 'three',
      'Radio @ three': undefined,
      five: undefined,
    };
    const keys = Object.keys(expected);
    expect(Object.fromEntries(keys.map((key) => [key, channelOf(key)]))).toEqual(expected);
    // A search finds the channel of a programme by the same rule.
    const found = searchEpgPrograms(database, '', 9, { channelKeys: keys });
    for (const { channel, channelKeys } of found)
      expect(channelKeys.sort()).toEqual(keys.filter((key) => channelOf(key) === channel).sort());

    setEpgMapping(library, 'one.uk', 'four');
    setEpgMapping(library, 'four', 'three');
    expect(['one.uk', 'four'].map(channelOf)).toEqual(['four', 'three']);
    expect(getEpgMappingsBatch(database, ['one.uk', 'five'])).toEqual({ 'one.uk': 'four', five: null });
    deleteEpgMapping(library, 'one.uk');
    expect(channelOf('one.uk')).toBe('one.uk');
  });

  it('is answered from one guide: the first of those asked that has something to say', async () => {
    const { database, library, add } = await store({
      first: guideOf({ a: [['first', 0, 60]], b: [] }),
      second: guideOf({
        a: [
          ['second', 0, 60],
          ['later', 60, 120],
        ],
        b: [['b', 0, 60]],
      }),
    });
    const ask = (key: string, sourceUrls?: string[]) =>
      titles(getChannelPrograms(database, key, { sourceUrls }));
    expect([ask('a'), ask('b'), ask('a', [' second ']), ask('a', ['third'])]).toEqual([
      ['first'],
      ['b'],
      ['second', 'later'],
      [],
    ]);
    expect(getCurrentProgramsBatch(database, ['a'], at(90))['a']?.title).toBe('later');
    // What the user has chosen may be in any.
    setEpgMapping(library, 'c', 'b');
    expect(ask('c', ['first'])).toEqual(['b']);

    storeGuideSources(library, ['second', 'first']);
    expect(ask('a')).toEqual(['second', 'later']);
    storeGuideSources(library, ['first']);
    expect([ask('a'), ask('b')]).toEqual([['first'], []]);
    // The guide of a list that is opened without being kept.
    await add('third', guideOf({ b: [['tried', 0, 60]] }));
    expect(ask('b')).toEqual(['tried']);
  });

  it('finds a logo in any guide', async () => {
    const logo = '<tv><channel id="a"><icon src="http://logos.test/a.png"/></channel></tv>';
    const { database } = await store({ first: guideOf({ a: [] }), second: logo });
    expect(getEpgChannelMetadata(database, ['a', 'b'])).toEqual({
      a: { iconUrl: 'http://logos.test/a.png' },
      b: null,
    });
  });
});

describe('searching guides', () => {
  it('finds programmes by their title: what is on or comes, then what was', async () => {
    vi.setSystemTime((EVENING + 90 * MINUTE) * 1000);
    onTestFinished(() => void vi.useRealTimers());
    const guide = guideOf({
      a: [
        ['Old news', 0, 30],
        ['The News', 60, 120],
        ['News later', 240, 300],
        ['Film', 120, 240],
      ],
      b: [
        ['Newsreel', 30, 60],
        ['NEWS soon', 120, 180],
      ],
    });
    const { database } = await store({ guide, copy: guide });
    const found = searchEpgPrograms(database, ' news', 4);
    expect(titles(found)).toEqual(['The News', 'NEWS soon', 'News later', 'Newsreel']);
    expect(found[1]).toMatchObject({ channel: 'b', channelName: 'b name' });
    expect(titles(searchEpgPrograms(database, 'news', 9))).toHaveLength(5);
  });

  it('leaves out what only withheld channels broadcast, however the guide writes them', async () => {
    const { database } = await store({
      guide: guideOf(
        {
          'adult.tv': Array.from({ length: 9 }, (_, hour) => ['Secret', hour * 60, hour * 60 + 60] as Times),
          'night.tv': [['Secret too', 0, 60]],
          'both.uk': [['No secret', 600, 660]],
          elsewhere: [['No secret either', 660, 720]],
        },
        { 'night.tv': 'Night TV' },
      ),
      other: guideOf({ 'ADULT.tv': [['Secret', 5, 65]] }),
    });
    const lineup = { channelKeys: ['BOTH.uk@HD'], withheldKeys: ['Adult.TV', 'NIGHT tv', 'both.uk'] };
    const found = searchEpgPrograms(database, 'secret', 2, lineup);
    expect(found.map(({ title, channelKeys }) => [title, channelKeys])).toEqual([
      ['No secret either', []],
      ['No secret', ['BOTH.uk@HD']],
    ]);
  });

  it('finds channels by id and name, the exact id first', async () => {
    const channels = { 'a.one': [], one: [], two: [], three: [] };
    const names = { 'a.one': 'A', one: 'Z', two: 'Twenty-one', three: 'Three' };
    const { database } = await store({ guide: guideOf(channels, names), copy: guideOf(channels, names) });
    expect(searchEpgChannels(database, 'One')).toEqual([
      { id: 'one', displayName: 'Z' },
      { id: 'a.one', displayName: 'A' },
      { id: 'two', displayName: 'Twenty-one' },
    ]);
    expect(searchEpgChannels(database, 'o', 1)).toHaveLength(1);
  });
});
