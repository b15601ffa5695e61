/*
 * Checks how stored guides answer questions about channels and programmes, going the whole way
 * from XMLTV text to the answer. A small table of titles and minutes becomes a guide, importGuide
 * writes it to a database in a new folder, and the operations read it back over a connection of
 * their own. Which guides count, and which comes first, is set through the list of sources in the
 * library, so a test can change the answers by storing that list anew without importing again.
 */
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { guideChannelKey } from '../../common/epg/guide-channel.ts';
import type { Database } from '../database/database.ts';
import { openForReading, openGuide, openLibrary } from '../database/open-database.ts';
import { newFolder } from '../database/test-library.ts';
import { importGuide } from './guide-import.ts';
import { guideOperations } from './guide-operations.ts';
import { guideSourceOperations } from './guides-in-use.ts';
import { timeText } from './test-guide.ts';

/**
 * The operations are called directly, with the database as their first argument; no thread stands
 * between them and the tests.
 */
const { getChannelPrograms, getCurrentProgramsBatch, getEpgChannelMetadata } = guideOperations.read;
const { getEpgProgramsForChannels, getEpgProgramCoverage, searchEpgPrograms, searchEpgChannels } =
  guideOperations.read;
const { storeGuideSources } = guideSourceOperations.write;

/**
 * In seconds, as stored programmes have their times; what callers pass as nowMs, fromMs and toMs
 * is in milliseconds.
 */
const MINUTE = 60;
/** Shortly before midnight. */
const EVENING = Date.UTC(2026, 0, 31, 22) / 1000;

/** Begin and end in minutes after the evening's begin; without an end the guide gives none. */
type Times = [title: string, start: number, stop?: number];

/**
 * Writes each channel followed by its programmes, in the order given, so a test can hand them over
 * unsorted. A channel without a name of its own gets its id and "name", as in "b name". Texts go
 * in unescaped and must hold no markup characters.
 */
function guideOf(channels: Record<string, Times[]>, names: Record<string, string> = {}): string {
  const elements = Object.entries(channels).flatMap(([id, programs]) => [
    `<channel id="${id}"><display-name>${names[id] ?? `${id} name`}</display-name></channel>`,
    ...programs.map(([title, start, stop]) => {
      // Leaves the attribute out altogether, so that the import has to find an end by itself.
      const end = stop === undefined ? '' : ` stop="${timeText(EVENING + stop * MINUTE)}"`;
      return `<programme start="${timeText(EVENING + start * MINUTE)}"${end} channel="${id}"><title>${title}</title></programme>`;
    }),
  ]);
  return `<tv>${elements.join('\n')}</tv>`;
}

interface Stored {
  /** As the thread that answers sees it. */
  database: Database;
  /**
   * Holds the list of sources. Storing another list here changes what the reading connection
   * answers next.
   */
  library: Database;
  /**
   * Imports a guide without putting its source on the list.
   */
  add(source: string, guide: string): Promise<void>;
}

/** Guides by their source; these are listed in this order. */
async function store(guides: Record<string, string>): Promise<Stored> {
  const folder = newFolder();
  // One connection writes guides, one writes the list of sources, and the third reads for the
  // operations under test.
  const opened = [openGuide(folder), openLibrary(folder), openForReading(folder)] as const;
  onTestFinished(() => opened.forEach((database) => database.close()));
  const [guide, library, database] = opened;
  const add = async (source: string, text: string) => {
    await importGuide(
      guide,
      source,
      (async function* () {
        // The import takes its text in pieces; here the whole guide is a single one.
        yield text;
      })(),
      () => undefined,
    );
  };
  // One after the other, since they share a connection and importGuide rolls back whatever
  // transaction is still open on it when it ends.
  for (const [source, text] of Object.entries(guides)) await add(source, text);
  // The order of the keys is the order in which the guides are asked.
  storeGuideSources(library, Object.keys(guides));
  return { database, library, add };
}

const titles = (programs: { title: string }[]) => programs.map(({ title }) => title);
const at = (minutes: number) => ({ nowMs: (EVENING + minutes * MINUTE) * 1000 });

describe('the programmes of a channel', () => {
  // Film has no end and gets the begin of the next programme, 150. Nonsense would end before it
  // begins, so its end is replaced in the same way by 180. Late has nothing after it and gets an
  // hour, 180 to 240. Nothing, which ends as it begins, is dropped.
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

  // The begin belongs to a programme and the end doesn't: at 70 the first is over and the second
  // is on, at 120 none is. At 65 both run, and the one that began earlier is given.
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
    // Nobody knows channel b, yet its key is in the answer, with null.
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
    // The span from 60 to 120 touches the end of 1 and the begin of 3, and neither counts as
    // inside. Channel b has programmes but none in the span, c doesn't exist; both get an empty
    // list and are missing from the coverage.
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
  it('means the one with this id, else with this name', async () => {
    // Two ids differ in case alone, and the channel four bears the id of another as its name, so
    // that the exact id, the id in any case and the name compete for the same keys.
    const { database } = await store({
      guide: guideOf(
        { 'one.uk': [['1', 0, 60]], 'ONE.uk': [['2', 0, 60]], three: [['3', 0, 60]], four: [['4', 0, 60]] },
        { three: 'Café Drei', four: 'one.uk' },
      ),
    });
    // Every channel here has one programme, so no answer means that the key fits no channel.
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
    // Compares both directions of the rule: the keys reported with a programme must be just those
    // that lead to its channel when asked one by one.
    for (const { channel, channelKeys } of found)
      expect(channelKeys.sort()).toEqual(keys.filter((key) => channelOf(key) === channel).sort());
  });

  it('may name the guide that has the channel', async () => {
    const { database, library } = await store({
      'http://tv.test/a.xml?token=1': guideOf({ '2': [['a', 0, 60]], '3': [['other', 0, 60]] }),
      'http://films.test/b.xml': guideOf({ '2': [['b', 0, 60]] }),
    });
    // The list of sources is empty, so an answer has to come through the guide named in the key
    // itself.
    const ask = (id: string, source: string) =>
      titles(getChannelPrograms(database, guideChannelKey({ id, source }), { sourceUrls: [] }));
    expect(ask('2', 'http://films.test/b.xml')).toEqual(['b']);
    // The address differs from the stored one in its token, and still means the same guide.
    expect(ask('2', 'http://tv.test/a.xml?token=2')).toEqual(['a']);
    expect(ask('2', 'http://gone.test/c.xml')).toEqual([]);
    expect(ask('3', '')).toEqual(['other']);
    storeGuideSources(library, ['http://films.test/b.xml']);
    // The guide is still stored, but no longer listed, and its key finds nothing.
    expect(ask('2', 'http://tv.test/a.xml?token=1')).toEqual([]);
  });

  // The first guide is busy from 0 to 60. Of the second, earlier ends at 0 and later begins at 70,
  // so both fit around it; second and overlaps run into that hour and are left out. Channel b is
  // in the first guide without programmes, so the second answers for it.
  it('is answered from the first guide that knows the time', async () => {
    const { database, library, add } = await store({
      first: guideOf({ a: [['first', 0, 60]], b: [] }),
      second: guideOf({
        a: [
          ['earlier', -60, 0],
          ['second', 0, 50],
          ['overlaps', 50, 70],
          ['later', 70, 120],
        ],
        b: [['b', 0, 60]],
      }),
    });
    const ask = (key: string, sourceUrls?: string[]) =>
      titles(getChannelPrograms(database, key, { sourceUrls }));
    const ofSecond = ['earlier', 'second', 'overlaps', 'later'];
    expect([ask('a'), ask('b'), ask('a', [' second ']), ask('a', ['third'])]).toEqual([
      ['earlier', 'first', 'later'],
      ['b'],
      ofSecond,
      [],
    ]);
    expect(getCurrentProgramsBatch(database, ['a'], at(30))['a']?.title).toBe('first');
    // The first guide has nothing at 90, so the next one is heard for that moment too.
    expect(getCurrentProgramsBatch(database, ['a'], at(90))['a']?.title).toBe('later');

    storeGuideSources(library, ['second', 'first']);
    // With the order turned round, the programme of the other guide overlaps three of these and
    // adds nothing.
    expect(ask('a')).toEqual(ofSecond);
    storeGuideSources(library, ['first']);
    expect([ask('a'), ask('b')]).toEqual([['first'], []]);
    // The guide of a list that is opened without being kept.
    await add('third', guideOf({ b: [['tried', 0, 60]] }));
    // The third guide was never listed, and is found nevertheless.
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
    // Sets the date alone; timers go on as usual, which the imports need. At 90 The News is
    // running and Newsreel has been over for half an hour.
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
    // The same guide twice: each programme must still be found once.
    const { database } = await store({ guide, copy: guide });
    const found = searchEpgPrograms(database, ' news', 4);
    // Three are on or to come, in order of their begin. The fourth place goes to the latest of
    // those that are over, and Old news finds no room.
    expect(titles(found)).toEqual(['The News', 'NEWS soon', 'News later', 'Newsreel']);
    expect(found[1]).toMatchObject({ channel: 'b', channelName: 'b name' });
    expect(titles(searchEpgPrograms(database, 'news', 9))).toHaveLength(5);
  });

  // The key a finds nothing, as that channel is in the other guide and the lineup asks its own.
  // Channel c of the same guide counts because its key names the source. News elsewhere is in the
  // right guide but on a channel outside the lineup.
  it('finds only what the channels of a list broadcast, however late', async () => {
    const chosen = guideChannelKey({ id: 'c', source: 'other' });
    const { database } = await store({
      own: guideOf({ 'both.uk': [['The news', 600, 660]], elsewhere: [['News elsewhere', 0, 60]] }),
      other: guideOf({
        a: Array.from({ length: 9 }, (_, hour) => [`News ${hour}`, hour * 60, hour * 60 + 60] as Times),
        c: [['Chosen news', 900, 960]],
      }),
    });
    const lineup = { channelKeys: ['BOTH.uk@HD', 'a', chosen], sourceUrls: ['own'] };
    const found = searchEpgPrograms(database, 'news', 2, lineup);
    // Sorted because the order depends on whether the clock of the test run stands before or after
    // these programmes.
    expect(found.map(({ title, channelKeys }) => [title, channelKeys]).sort()).toEqual([
      ['Chosen news', [chosen]],
      ['The news', ['BOTH.uk@HD']],
    ]);
  });

  it('finds channels by id and name, the exact id first', async () => {
    // By name alone Z would come last, so its first place shows that the id decides. Two is found
    // by its name, and three not at all.
    const channels = { 'a.one': [], one: [], two: [], three: [] };
    const names = { 'a.one': 'A', one: 'Z', two: 'Twenty-one', three: 'Three' };
    const { database } = await store({ guide: guideOf(channels, names), copy: guideOf(channels, names) });
    const found = searchEpgChannels(database, 'One');
    expect(found[0]).toEqual({ id: 'one', displayName: 'Z', source: 'guide' });
    // Unlike programmes, a channel is listed once for each guide that has it, in the order of the
    // guides.
    expect(found.map(({ id, source }) => `${id} ${source}`)).toEqual(
      ['one', 'a.one', 'two'].flatMap((id) => [`${id} guide`, `${id} copy`]),
    );
    expect(searchEpgChannels(database, 'o', 1)).toHaveLength(1);
  });
});
