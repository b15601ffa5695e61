/*
 * Checks two selections from guide entries: the programmes that a recorded span overlaps, and a
 * portal's next entries from a given moment. The fixtures are out of order and mix date texts with
 * timestamps in seconds, so sorting and the choice between the two are tested as well.
 */
import { describe, expect, it } from 'vitest';
import { recordedPrograms, upcomingEpgEntries } from './epg-entries';
import { testProgram } from './test-program';

describe('recordedPrograms', () => {
  const day = '2026-03-29T';
  const programs = [
    testProgram(`${day}01:00Z`, `${day}02:00Z`, { title: 'late' }),
    testProgram('2026-03-28T23:00Z', `${day}01:00Z`, { title: 'over midnight', desc: ' ' }),
    // As portals of other time zones write them.
    testProgram('12:30', '13:30', {
      ...{ title: 'overlapping', desc: ' More ' },
      ...{
        startTimestamp: Date.parse(`${day}00:30Z`) / 1000,
        stopTimestamp: Date.parse(`${day}01:30Z`) / 1000,
      },
    }),
    testProgram(`${day}00:30Z`, '', { title: 'endless' }),
  ];

  // Ending where the span begins is not enough: `over midnight` stops at 01:00 and is missing from
  // 01:00 on. With an offset of 45 minutes `overlapping` is shown until 02:15 and `late` from
  // 01:45 to 02:45, so both cover 02:14. `endless` appears in no row.
  it.each([
    ['00:59Z', '00:59:59Z', 0, ['over midnight', 'overlapping']],
    ['01:00Z', '01:01Z', 0, ['overlapping', 'late']],
    ['02:14Z', '02:15Z', 45, ['overlapping', 'late']],
    ['02:00Z', '03:00Z', 0, []],
  ])('from %s to %s with an offset of %i', (from, to, offset, expected) => {
    const recorded = recordedPrograms(programs, Date.parse(day + from), Date.parse(day + to), offset);
    expect(recorded.map(({ title }) => title)).toEqual(expected);
  });

  it('keeps real times, and descriptions that say something', () => {
    const now = Date.parse(`${day}00:45Z`);
    // A span of no length still finds what runs at that moment.
    const [midnight, overlapping] = recordedPrograms(programs, now, now, 0);
    expect(midnight).not.toHaveProperty('description');
    expect(overlapping).toEqual({
      ...{ title: 'overlapping', description: 'More' },
      ...{ start: `${day}00:30:00.000Z`, stop: `${day}01:30:00.000Z` },
    });
  });
});

it('finds the next entries of a portal by their timestamps or texts', () => {
  const seconds = (text: string): string => String(Date.parse(text) / 1000);
  const entries = [
    { id: 'later', start: '2026-03-28T20:00Z', end: '2026-03-28T21:00Z' },
    {
      id: 'now',
      start: 'wrong zone',
      start_timestamp: seconds('2026-03-28T18:00Z'),
      stop_timestamp: seconds('2026-03-28T19:00Z'),
    },
    { id: 'past', start: '2026-03-28T17:00Z', stop: '2026-03-28T18:00Z' },
    { id: 'next', start: '2026-03-28T19:00Z', stop: '2026-03-28T20:00Z' },
  ];
  // The offset of 60 minutes puts the guide's clock at 18:00:00.5: `past` ended half a second ago,
  // `now` is running, and the limit of 2 cuts off `later`.
  const upcoming = upcomingEpgEntries(entries, 60, 2, Date.parse('2026-03-28T19:00:00.500Z'));
  expect(upcoming.map(({ id }) => id)).toEqual(['now', 'next']);
});
