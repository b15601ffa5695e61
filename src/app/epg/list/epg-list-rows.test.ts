/*
 * Builds the rows of a day from one set of programmes and checks which of them appear, in what
 * order and with what state. The time zone is fixed to Berlin, where the clocks go forward on 29
 * March 2026, so that day has only 23 hours.
 */
import { afterEach, expect, it, vi } from 'vitest';
import type { EpgProgram } from '~common/guide-records';
import { testProgram } from '~/core/epg/test-program';
import { buildEpgListRows } from './epg-list-rows';

const program = (title: string, start: string, stop: string, desc: string | null = null): EpgProgram =>
  testProgram(start, stop, { title, desc });

/**
 * Out of order on purpose of the sorting check. Noon and Noon again cover the same hour in
 * different notations, and only the latter, with a description, remains. The two without a valid
 * end appear on no day.
 */
const PROGRAMS = [
  program('Late film', '2026-03-29T23:30+02:00', '2026-03-30T00:30+02:00'),
  program('Noon', '2026-03-29T12:00+02:00', '2026-03-29T13:00+02:00'),
  program('Night', '2026-03-28T23:30+01:00', '2026-03-29T03:30+02:00'),
  program('Without an end', '2026-03-29T14:00+02:00', ''),
  program('Noon again', '2026-03-29T10:00Z', '2026-03-29T11:00Z', 'With a description'),
  program('Overlap', '2026-03-29T12:30+02:00', '2026-03-29T14:00+02:00'),
  program('Backwards', '2026-03-29T16:00+02:00', '2026-03-29T15:00+02:00'),
];

afterEach(() => vi.unstubAllEnvs());

// With -30 minutes the late film ends exactly at midnight and no longer touches the 30th. With 720
// the noon programmes move to 00:00 and 00:30 of that day.
it.each([
  ['2026-03-28', 0, ['Night']],
  ['2026-03-29', 0, ['Night', 'Noon again', 'Overlap', 'Late film']],
  ['2026-03-30', 0, ['Late film']],
  ['2026-03-30', -30, []],
  ['2026-03-30', 720, ['Noon again', 'Overlap', 'Late film']],
])('on %s, with an offset of %i, there are %j', (day, offsetMinutes, titles) => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const rows = buildEpgListRows(PROGRAMS, day, { nowMs: 0, offsetMinutes });
  expect(rows.map((row) => row.program.title)).toEqual(titles);
});

it('tells what is on, how much of it is over, and what the archive has', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  // At 12:45, 45 of 60 minutes are over in the first current row, 75 percent, and 15 of 90 in the
  // overlapping one, about 16.7. The active programme is found by its times, though its title is
  // empty.
  const rows = buildEpgListRows(PROGRAMS, '2026-03-29', {
    nowMs: Date.parse('2026-03-29T12:45+02:00'),
    activeProgram: program('', '2026-03-28T22:30Z', '2026-03-29T01:30Z'),
    canCatchUp: ({ when }) => when === 'past',
  });
  expect(
    rows.map(({ when, progress, isActive, canCatchUp }) => [when, progress, isActive, canCatchUp]),
  ).toEqual([
    ['past', null, true, true],
    ['now', 75, false, false],
    ['now', expect.closeTo(16.7, 1), false, false],
    ['future', null, false, false],
  ]);
});
