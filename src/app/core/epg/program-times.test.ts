/*
 * Checks the pure time functions of the guide: shifting by the offset, reading and comparing
 * programme times, archive access, duplicates and calendar days. Instants are written as fixed
 * texts and turned into epoch milliseconds, so results don't depend on when the tests run. Cases
 * about local days set the time zone themselves, and the hook after each test takes zone and fake
 * clock back. Many rows sit exactly on a boundary, where a changed comparison shows first.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { addEpgOffset, epgFetchCountForOffset, subtractEpgOffset } from './epg-clock';
import { canCatchUpProgram, programPrimaryAction } from './program-catchup';
import { dayKeyOf, dayKeyToDate, hasProgramsOnDay, shiftDayKey, todayDayKey } from './program-days';
import {
  dedupePrograms,
  formatClockTime,
  getProgramWhen,
  isSameProgram,
  minutesUntilEnd,
  normalizeProgramTimes,
  programTimeMs,
  resolveProgramProgress,
  toEpgDisplayMs,
} from './program-times';
import { testProgram as program } from './test-program';

const at = (text: string): number => Date.parse(text);
/**
 * Takes the same path as a displayed programme: text or timestamp, then the offset, and only then
 * the local calendar day.
 */
const shownDay = (...times: Parameters<typeof programTimeMs>): string =>
  dayKeyOf(new Date(programTimeMs(...times)));
afterEach(() => {
  vi.unstubAllEnvs();
  vi.useRealTimers();
});

describe('the clock shown and the clock of the guide', () => {
  // Each row also goes back through subtractEpgOffset, so both directions must read an offset
  // alike. 800 is held to 720 minutes, hence 06:00 and not 07:20; numeric text counts as a number,
  // while -0.5 and "abc" shift nothing.
  it.each([
    [60, '19:00'],
    [-90, '16:30'],
    [800, '06:00'],
    ['90', '19:30'],
    [-0.5, '18:00'],
    ['abc', '18:00'],
  ])('with an offset of %j 18:00 is shown at %s', (offset, shown) => {
    const start = at('2026-03-28T18:00Z');
    const shownMs = addEpgOffset(start, offset);
    expect(new Date(shownMs).toISOString().slice(11, 16)).toBe(shown);
    expect(subtractEpgOffset(shownMs, offset)).toBe(start);
  });

  // A negative offset puts the guide's clock ahead of real time, so the first entries by the real
  // clock may be over already. That is why only these rows ask for more than they need.
  it.each([
    [0, 3, 3],
    [60, 3, 3],
    [-1, 3, 4],
    [-30, 3, 5],
    [-720, 10, 50],
  ])('with an offset of %i asks for %i entries by asking for %i', (offset, count, expected) => {
    expect(epgFetchCountForOffset(offset, count)).toBe(expected);
  });
});

describe('times of a programme', () => {
  it('come from the timestamp, else from the text', () => {
    // The timestamp is 18:00 UTC and wins over the text, which names no zone; 60 minutes make it
    // 19:00. In the next case there is no timestamp: 18:00 at +05:45 is 12:15 UTC, and 720 minutes
    // less give 00:15.
    expect(programTimeMs('2026-03-28 18:00:00', 1_774_720_800, 60)).toBe(at('2026-03-28T19:00Z'));
    expect(programTimeMs('2026-03-28T18:00:00+05:45', null, -720)).toBe(at('2026-03-28T00:15Z'));
    expect([programTimeMs('soon'), programTimeMs(null, null)]).toEqual([NaN, NaN]);
  });

  // Null needs its own check in the code, since new Date(null) is the start of 1970 and not an
  // invalid date.
  it.each([[null], [undefined], [''], ['soon']])('are null for %j', (value) => {
    expect(toEpgDisplayMs(value)).toBeNull();
  });

  it('are dropped with their programme when one of them can not be read', () => {
    const programs = [
      program('2026-03-29T01:30:00+01:00', '2026-03-29T03:30:00+02:00'),
      program('2026-03-29T00:00Z', 'later'),
      program('', '2026-03-29T00:00Z'),
    ];
    expect(normalizeProgramTimes(programs)).toEqual([
      program('2026-03-29T00:30:00.000Z', '2026-03-29T01:30:00.000Z'),
    ]);
  });

  // The start belongs to the programme, the stop does not: at 20 a programme from 10 to 20 is
  // past. A stop that is NaN fails every comparison, so such a programme never becomes past.
  it.each([
    [10, 20, 9, 'future'],
    [10, 20, 10, 'now'],
    [10, 20, 19, 'now'],
    [10, 20, 20, 'past'],
    [10, NaN, 9, 'future'],
    [10, NaN, 99, 'now'],
  ])('from %i to %i are at %i: %s', (start, stop, now, expected) => {
    expect(getProgramWhen(start, stop, now)).toBe(expected);
  });

  // Minutes are rounded, not cut: 30 seconds left count as 1, 29 as 0. After the end the result
  // stays at 0 instead of turning negative.
  it.each([
    ['2026-03-28T18:29:30Z', 0, 1],
    ['2026-03-28T18:29:31Z', 0, 0],
    ['2026-03-28T19:00:00Z', 0, 0],
    ['2026-03-28T19:00:00Z', 45, 15],
  ])('at %s with an offset of %i leave %j minutes', (now, offset, expected) => {
    expect(minutesUntilEnd({ stop: '2026-03-28T18:30Z' }, at(now), offset)).toBe(expected);
  });

  // The offset of 30 moves the third row to 18:30 until 22:30, so at 19:30 one hour of four is
  // over: 25. Blank progress must fall through to the times, as Number('') would pass for 0.
  it.each([
    [{ progress: 150 }, 100],
    [{ progress: '42' }, 42],
    [{ progress: null, start: '2026-03-28T18:00Z', stop: '2026-03-28T22:00Z' }, 25],
    [{ progress: '', start: '2026-03-28T20:00Z', stop: '2026-03-28T22:00Z' }, 0],
    [{ start: '2026-03-28T18:00Z', stop: '2026-03-28T18:00Z' }, null],
    [{ start: '2026-03-28T18:00Z' }, null],
    [null, null],
  ])('give %j a progress of %j', (summary, expected) => {
    expect(resolveProgramProgress(summary, at('2026-03-28T19:30Z'), 30)).toBe(expected);
  });
});

describe('the archive', () => {
  const now = at('2026-04-04T12:00Z');
  // Seven days before now is 28 March, 12:00, which is still inside; a millisecond earlier is
  // outside. With 0 days there is no limit. A running programme goes to timeshift when there is an
  // archive and to live otherwise, and a future one has no action.
  it.each([
    ['2026-03-28T12:00:00.000Z', true, 7, 'timeshift'],
    ['2026-03-28T11:59:59.999Z', true, 7, null],
    ['2025-01-01T00:00Z', true, 0, 'timeshift'],
    ['2026-04-04T11:59Z', true, 7, 'timeshift'],
    ['2026-04-04T11:59Z', false, 7, 'live'],
    ['2026-04-04T12:01Z', true, 7, null],
  ])('plays what began at %s (archive: %s, %i days): %j', (start, hasArchive, days, expected) => {
    const startMs = at(start);
    const when = getProgramWhen(startMs, startMs + 3_600_000, now);
    const canCatchUp = canCatchUpProgram(when, startMs, hasArchive, days, now);
    expect(programPrimaryAction(when, canCatchUp)).toBe(expected);
  });
});

describe('the same programme twice', () => {
  const hour: [string, string] = ['2026-03-28T18:00Z', '2026-03-28T19:00Z'];
  const startTimestamp = at(hour[0]) / 1000;

  it('is told by channel and times, whatever form they have', () => {
    const a = program(...hour, { channel: '' });
    // 19:00 at +01:00 is the same instant as 18:00 UTC, and a missing channel equals an empty one.
    const b = program('2026-03-28T19:00+01:00', hour[1], { channel: undefined, startTimestamp });
    expect(isSameProgram(a, b, 60)).toBe(true);
    expect(isSameProgram(a, program(...hour))).toBe(false);
    // Unreadable times are NaN, which doesn't equal itself, so two broken records are not merged.
    expect(isSameProgram(program('', ''), program('', ''))).toBe(false);
  });

  it('is shown once, as the one that tells most, in the first place', () => {
    const bare = program(...hour);
    const described = program(...hour, { desc: 'The day', startTimestamp });
    const overlapping = program(hour[0], '2026-03-28T18:30Z', { category: 'Sport' });
    const alike = program(...hour, { desc: 'Another' });
    // Setting an existing key of a Map keeps its position, so the described programme takes the
    // place of the bare one. The last has an equal weight and must not replace it; the overlapping
    // one ends earlier and so has a key of its own.
    expect(dedupePrograms([bare, overlapping, described, alike])).toEqual([described, overlapping]);
  });
});

describe('days', () => {
  // Clocks change on 29 March and 25 October in Berlin, on 24 April at midnight in Cairo, by half an hour on
  // 5 April on Lord Howe Island.
  it.each([
    ['Europe/Berlin', '2026-03-29', 23],
    ['Europe/Berlin', '2026-10-25', 25],
    ['Africa/Cairo', '2026-04-24', 23],
    ['Australia/Lord_Howe', '2026-04-05', 24.5],
    ['Asia/Kathmandu', '2026-03-29', 24],
  ])('in %s %s has %f hours and one name', (zone, key, hours) => {
    vi.stubEnv('TZ', zone);
    const next = shiftDayKey(key, 'next');
    const [start, end] = [dayKeyToDate(key).getTime(), dayKeyToDate(next).getTime()];
    expect((end - start) / 3_600_000).toBe(hours);
    expect(shiftDayKey(next, 'prev')).toBe(key);
    // The end is the first moment of the next day, so one second less is the last that must carry
    // this name.
    for (const seconds of [start / 1000, end / 1000 - 1]) expect(shownDay('', seconds)).toBe(key);
  });

  // The offset is added to the instant before the zone applies. In the third row 00:30 UTC becomes
  // 01:30 UTC, when Berlin has already skipped from 02:00 to 03:00, so 03:30 is shown.
  it.each([
    ['Europe/Berlin', '2026-03-28T23:30Z', 0, '2026-03-29', '00:30'],
    ['Europe/Berlin', '2026-03-29T22:30Z', 0, '2026-03-30', '00:30'],
    ['Europe/Berlin', '2026-03-29T00:30Z', 60, '2026-03-29', '03:30'],
    ['Asia/Kathmandu', '2026-03-28T18:14Z', 0, '2026-03-28', '23:59'],
    ['Asia/Kathmandu', '2026-03-28T18:14Z', 1, '2026-03-29', '00:00'],
    ['Asia/Kolkata', '2026-03-28T18:30Z', -720, '2026-03-28', '12:00'],
    ['Pacific/Chatham', '2026-12-31T10:15Z', 720, '2027-01-01', '12:00'],
  ])('in %s %s with an offset of %i is on %s at %s', (zone, start, offset, day, time) => {
    vi.stubEnv('TZ', zone);
    expect(shownDay(start, null, offset)).toBe(day);
    expect(formatClockTime(programTimeMs(start, null, offset))).toBe(time);
  });

  it('has no day and no time for what can not be read', () => {
    expect([shownDay('soon'), formatClockTime(NaN)]).toEqual(['', '']);
  });

  it('knows today by the local calendar', () => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    // 23:05 UTC is 00:05 of the next day in Berlin, so a day taken from UTC would fail here.
    vi.useFakeTimers({ now: at('2026-01-01T23:05Z') });
    expect(todayDayKey()).toBe('2026-01-02');
    expect(shiftDayKey('2026-01-01', 'prev')).toBe('2025-12-31');
  });

  // This day lasts from 23:00 UTC on the 28th to 22:00 UTC on the 29th. Programmes that only touch
  // either end don't count. Adding 24 hours to the start would wrongly let in the one that begins
  // at 22:00.
  it.each([
    ['2026-03-28T22:30Z', '2026-03-28T23:30Z', 0, true],
    ['2026-03-28T22:00Z', '2026-03-28T23:00Z', 0, false],
    ['2026-03-28T22:00Z', '2026-03-28T23:00Z', 1, true],
    ['2026-03-29T21:59Z', '2026-03-30T04:00Z', 0, true],
    ['2026-03-29T22:00Z', '2026-03-30T04:00Z', 0, false],
    ['2026-03-29T12:00Z', '', 0, false],
  ])(
    'a programme from %s to "%s" with an offset of %i fills the short day: %s',
    (start, stop, offset, expected) => {
      vi.stubEnv('TZ', 'Europe/Berlin');
      expect(hasProgramsOnDay([program(start, stop)], '2026-03-29', offset)).toBe(expected);
    },
  );
});
