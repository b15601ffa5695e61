/*
 * Generates programme guides around the current day: tidy days, very many short clips, and a set
 * with typical defects. A single helper gives every entry its times both as ISO text and as
 * seconds. The exported members are functions, so each call reckons from today's midnight and
 * returns new objects.
 */
import type { EpgProgram } from '~common/guide-records';
import { SAMPLE_NAMES } from '../widgets/samples';

const MINUTE_MS = 60_000;
const DAY_MINUTES = 1440;

/** Title, minutes and description; together a day. */
const DAY: readonly (readonly [string, number, string?])[] = [
  ['Night train', 150],
  ['Wild peaks', 90, 'Above the tree line, where the ibex spend the winter.'],
  ['Around the coast', 120],
  ['Morning journal', 30, 'News, sport and weather.'],
  ['Weather', 5],
  ['Sea report', 5],
  ['Road report', 5],
  ['Stocks', 5],
  ['Kitchen garden', 40],
  ['Market day', 60, 'What grows now, and what to cook with it.'],
  ['The big quiz', 45],
  ['Regional news', 15],
  ['Deep sea', 90, 'Two thousand metres down, in a boat for three.'],
  ['Matinee', 120, 'A baker inherits a lighthouse.'],
  ['Five o’clock', 60],
  ['Garden doctor', 30],
  ['City walks', 180, 'On foot through three harbours.'],
  ['News at seven', 90],
  ['Journal', 75, 'The day at home and abroad.'],
  [
    'The secret life of rivers',
    90,
    'A year with the people who live along the river, from its spring in the mountains down to the sea.',
  ],
  ['Concert from Oslo', 75, 'The orchestra plays Grieg.'],
  ['Short films', 60],
];

function program(title: string, startMs: number, stopMs: number, desc: string | null = null): EpgProgram {
  // toISOString throws a RangeError on an invalid date, so NaN becomes an empty text here, and the
  // stop timestamp null.
  const [start, stop] = [startMs, stopMs].map((ms) => (Number.isNaN(ms) ? '' : new Date(ms).toISOString()));
  return {
    channel: 'river',
    title,
    start,
    stop,
    startTimestamp: startMs / 1000,
    stopTimestamp: Number.isNaN(stopMs) ? null : stopMs / 1000,
    desc,
    category: 'Documentary',
  };
}

/** Midnight of today, some days further. */
function midnight(days: number): number {
  const today = new Date();
  // The Date constructor carries days over months and years, and gives local midnight even where a
  // day has 23 or 25 hours.
  return new Date(today.getFullYear(), today.getMonth(), today.getDate() + days).getTime();
}

function days(first: number, last: number): EpgProgram[] {
  const programs: EpgProgram[] = [];
  for (let day = first; day <= last; day++) {
    // Every day starts from its own midnight, so a clock change cannot push the following days out
    // of place. Within a day each programme starts where the last one stopped; the minutes in DAY
    // add up to 1440.
    let startMs = midnight(day);
    for (const [title, minutes, desc] of DAY) {
      const stopMs = startMs + minutes * MINUTE_MS;
      programs.push(program(title, startMs, stopMs, desc));
      startMs = stopMs;
    }
  }
  return programs;
}

function clips(minutes: number): EpgProgram[] {
  const startMs = midnight(0);
  // Four minutes give 1440 / 4 = 360 clips, the last one ending 24 hours after midnight.
  return Array.from({ length: DAY_MINUTES / minutes }, (_, index) => {
    const clipMs = startMs + index * minutes * MINUTE_MS;
    return program(`Clip ${index + 1}`, clipMs, clipMs + minutes * MINUTE_MS);
  });
}

/** What guides contain that they should not. */
function untidy(): EpgProgram[] {
  const evening = midnight(0) + 18 * 60 * MINUTE_MS;
  const at = (minutes: number): number => evening + minutes * MINUTE_MS;
  // Counted from 18 hours after midnight: the second evening entry starts at 60 minutes, while the
  // first runs to 90, so they overlap by half an hour. The last two both start at 330, and the
  // final one runs 90 minutes, past midnight.
  return [
    program('Dated 1970', 0, 3_600_000),
    program(SAMPLE_NAMES.markup, at(0), at(90), SAMPLE_NAMES.markup),
    program('Overlaps what comes before', at(60), at(150)),
    program(SAMPLE_NAMES.unbroken, at(150), at(300), SAMPLE_NAMES.unbroken),
    program(SAMPLE_NAMES.arabic, at(300), at(330), SAMPLE_NAMES.arabic),
    program('Without an end', at(330), NaN),
    program('Over midnight', at(330), at(420)),
  ];
}

export const SAMPLE_GUIDES = {
  // Both ends are included, so this makes six days, and weeks makes 21.
  days: () => days(-2, 3),
  weeks: () => days(-10, 10),
  clips: () => clips(4),
  untidy,
  tomorrow: () => days(1, 1),
  empty: () => [],
};
