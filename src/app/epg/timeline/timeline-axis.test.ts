/*
 * Checks that the axis counts real minutes while its days and ticks follow the local clock. Tests
 * that depend on the zone set TZ before any local date is worked out, and it is restored after
 * each test. The rest covers which programmes stretch the axis and which day counts as nearest.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { formatClockTime } from '~/core/epg/program-times';
import { testProgram as program } from '~/core/epg/test-program';
import {
  buildTimelineAxis,
  buildTimelineDayDividers,
  buildTimelineTicks,
  dayKeyAtAxisMinute,
  nearestProgramDayKey,
} from './timeline-axis';
import { buildTimelineBlocks } from './timeline-blocks';

const at = (text: string): number => Date.parse(text);

afterEach(() => vi.unstubAllEnvs());

// Clocks go forward on 29 March and back on 25 October in Berlin, forward at midnight on 24 April in Cairo, and back by
// half an hour on 5 April on Lord Howe Island.
describe('a day on the axis', () => {
  // Berlin has no 02:00 in March and two in October. Cairo's day begins at 01:00, and Lord Howe
  // Island gains half an hour, which ticks found in steps of a quarter still meet. Kathmandu, 5:45
  // ahead of UTC, shows that whole hours of UTC play no part.
  it.each([
    ['Europe/Berlin', '2026-03-28T12:00Z', 24, '02 04 06 08 10 12 14 16 18 20 22'],
    ['Europe/Berlin', '2026-03-29T12:00Z', 23, '04 06 08 10 12 14 16 18 20 22'],
    ['Europe/Berlin', '2026-10-25T12:00Z', 25, '02 02 04 06 08 10 12 14 16 18 20 22'],
    ['Africa/Cairo', '2026-04-24T12:00Z', 23, '02 04 06 08 10 12 14 16 18 20 22'],
    ['Australia/Lord_Howe', '2026-04-05T02:00Z', 24.5, '02 04 06 08 10 12 14 16 18 20 22'],
    ['Asia/Kathmandu', '2026-03-29T12:00Z', 24, '02 04 06 08 10 12 14 16 18 20 22'],
  ])('in %s around %s has %f hours, and ticks where the clock shows them', (zone, now, hours, ticks) => {
    vi.stubEnv('TZ', zone);
    const axis = buildTimelineAxis([], at(now));
    expect((axis.endMs - axis.startMs) / 3_600_000).toBe(hours);
    const labels = buildTimelineTicks(axis).map(({ ms }) => formatClockTime(ms));
    expect(labels.join(' ')).toBe(ticks.replaceAll(/\d+/g, '$&:00'));
  });

  it('has a tick for every quarter of an hour but its beginning', () => {
    vi.stubEnv('TZ', 'Asia/Kathmandu');
    const ticks = buildTimelineTicks(buildTimelineAxis([], at('2026-03-29T12:00Z')), 15);
    // A day has 96 quarters; without midnight 95 are left, from minute 15 to 1425, which is 23:45.
    expect([ticks.length, ticks[0].offsetMin, ticks.at(-1)?.offsetMin]).toEqual([95, 15, 1425]);
  });
});

describe('the axis', () => {
  it('runs over whole days from the first programme to the last, across a change of the clocks', () => {
    vi.stubEnv('TZ', 'Europe/Berlin');
    const now = at('2026-03-29T12:00Z');
    // The later programme comes first, as order must not matter. It ends at 00:30 on 31 March in
    // Berlin, so that day belongs to the axis, too.
    const axis = buildTimelineAxis(
      [program('2026-03-30T21:00Z', '2026-03-30T22:30Z'), program('2026-03-27T23:00Z', '2026-03-28T01:00Z')],
      now,
    );
    const days = buildTimelineDayDividers(axis);
    // 29 March has 23 hours, so the third day begins at 24 + 23 = 47.
    expect(days.map(({ offsetMin }) => offsetMin / 60)).toEqual([0, 24, 47, 71]);
    expect(days.map(({ offsetMin }) => dayKeyAtAxisMinute(axis, offsetMin))).toEqual([
      '2026-03-28',
      '2026-03-29',
      '2026-03-30',
      '2026-03-31',
    ]);
  });

  it('takes no notice of programmes that are dated in another year, or that have no end', () => {
    const now = at('2026-03-29T12:00Z');
    // The first starts and the second stops more than 60 days from now, and the last has no
    // length. If accepted, those in April would stretch the axis beyond today.
    const programs = [
      program('1970-01-01T00:00Z', '1970-01-01T01:00Z'),
      program('2026-03-29T12:00Z', '2062-03-29T13:00Z'),
      program('2026-04-02T12:00Z', ''),
      program('2026-04-03T12:00Z', '2026-04-03T12:00Z'),
    ];
    const axis = buildTimelineAxis(programs, now);
    expect(axis).toEqual(buildTimelineAxis([], now));
    expect(buildTimelineBlocks(programs, axis, now)).toEqual([]);
    expect(nearestProgramDayKey(programs, now)).toBeNull();
  });
});

it.each([
  [0, '2026-03-29'],
  [720, '2026-03-29'],
  [-720, '2026-03-28'],
])('with an offset of %i the nearest day with programmes is %s', (offset, day) => {
  vi.stubEnv('TZ', 'Asia/Kolkata');
  // The middle one starts at 11:59 in Kolkata. Twelve hours later is 23:59 on the same day, twelve
  // hours earlier 23:59 on the day before, and it stays the nearest in each case.
  const programs = [
    program('2026-03-20T12:00Z', '2026-03-20T13:00Z'),
    program('2026-03-29T06:29Z', '2026-03-29T08:30Z'),
    program('2026-04-10T12:00Z', '2026-04-10T13:00Z'),
  ];
  expect(nearestProgramDayKey(programs, at('2026-03-29T20:00Z'), offset)).toBe(day);
});
