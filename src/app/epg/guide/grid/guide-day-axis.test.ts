/*
 * Checks that a day has its true length when the clocks change, and that programmes are cut to the
 * day, placed in pixels and offered for catch-up as expected.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { testProgram } from '~/core/epg/test-program';
import { buildGuideDayAxis, buildGuideTicks, guideOffsetPx, layoutGuideBlocks } from './guide-day-axis';

const program = (title: string, start: string, stop: string): EpgProgram =>
  testProgram(start, stop, { title });

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['2026-03-28', 24, 48],
  ['2026-03-29', 23, 46],
  ['2026-10-25', 25, 50],
])('%s has %i hours', (day, hours, tickCount) => {
  // Day keys become local dates, so the zone must be set before the axis is built.
  vi.stubEnv('TZ', 'Europe/Berlin');
  const axis = buildGuideDayAxis(day);
  const ticks = buildGuideTicks(axis);
  expect(guideOffsetPx({ axis, hourWidthPx: 240 }, axis.endMs)).toBe(hours * 240);
  expect(ticks).toHaveLength(tickCount);
  expect(ticks.every((ms) => new Date(ms).getMinutes() % 30 === 0)).toBe(true);
});

it('lays out what runs on the day, also over midnight and however short', () => {
  vi.stubEnv('TZ', 'UTC');
  const programs = [
    program('the day before', '2026-06-01T20:00Z', '2026-06-02T00:00Z'),
    program('over midnight', '2026-06-01T23:00Z', '2026-06-02T01:00Z'),
    program('a minute', '2026-06-02T10:00Z', '2026-06-02T10:01Z'),
    program('moved into the day', '2026-06-01T22:30Z', '2026-06-01T22:59Z'),
    program('the day after', '2026-06-03T00:00Z', '2026-06-03T01:00Z'),
  ];
  // The offset of 60 minutes is applied before the day is cut. The first programme then runs from
  // 21:00 to 01:00: it starts 3 hours before the axis, at -720, and its 960 px lose the gap of 3.
  // The single minute would be 4 px wide, is raised to 14 and ends up as 11. The fourth programme
  // stops at 23:59 and still misses the day.
  const options = {
    axis: buildGuideDayAxis('2026-06-02'),
    hourWidthPx: 240,
    nowMs: Date.parse('2026-06-02T11:30Z'),
    offsetMinutes: 60,
  };
  const blocks = layoutGuideBlocks(programs, options, 0);
  expect(
    blocks.map(({ block, leftPx, widthPx, tier }) => [block.program.title, leftPx, widthPx, tier]),
  ).toEqual([
    ['the day before', -720, 957, 'wide'],
    ['over midnight', 0, 477, 'wide'],
    ['a minute', 2640, 11, 'micro'],
  ]);
  // Null means no archive, and 0 sets no limit here. Half a day before 11:30 is 23:30: the first
  // programme began at 21:00 and drops out, the second at 00:00 with its offset and stays.
  const inArchiveOf = (days: number | null): boolean[] =>
    layoutGuideBlocks(programs, options, days).map(({ canCatchUp }) => canCatchUp);
  expect([0, 0.5, null].map(inArchiveOf)).toEqual([
    [true, true, true],
    [false, true, true],
    [false, false, false],
  ]);
});
