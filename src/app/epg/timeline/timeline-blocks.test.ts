/*
 * Checks the two steps from programmes to drawn items: first their place on the axis in minutes,
 * then their pixels, tiers and groups. The first part runs in real time zones with shifted
 * programmes, the second on an axis that simply begins with the first programme.
 */
import { afterEach, describe, expect, it, vi } from 'vitest';
import { testProgram as program } from '~/core/epg/test-program';
import { buildTimelineAxis } from './timeline-axis';
import { buildTimelineBlocks, layoutTimelineItems, type TimelineBlock } from './timeline-blocks';

const at = (text: string): number => Date.parse(text);

afterEach(() => vi.unstubAllEnvs());

it.each([
  ['over the missing hour', 'Europe/Berlin', '2026-03-29T01:30+01:00', '2026-03-29T03:30+02:00', 0, 1.5, 1],
  [
    'after the hour that comes twice',
    'Europe/Berlin',
    '2026-10-25T04:00+01:00',
    '2026-10-25T05:00+01:00',
    0,
    5,
    1,
  ],
  ['moved over midnight', 'Europe/Berlin', '2026-03-28T23:30+01:00', '2026-03-29T00:30+01:00', 60, 0.5, 1],
  [
    'moved by half a day',
    'Asia/Kathmandu',
    '2026-03-29T09:00+05:45',
    '2026-03-29T09:45+05:45',
    720,
    21,
    0.75,
  ],
  ['moved back', 'Pacific/Chatham', '2026-06-02T06:15+12:45', '2026-06-02T07:00+12:45', -720, 18.25, 0.75],
])('a programme %s (%s) stands at its time', (_, zone, start, stop, offset, startHour, hours) => {
  vi.stubEnv('TZ', zone);
  const programs = [program(start, stop)];
  // Now is the shifted start, so the axis begins on that programme's own day and the block counts
  // as current from its first moment. In Kathmandu 09:00 and 720 minutes make 21:00, hour 21.
  const now = at(start) + offset * 60_000;
  const axis = buildTimelineAxis(programs, now, offset);
  const [block] = buildTimelineBlocks(programs, axis, now, offset);
  expect([block.offsetMin / 60, block.durationMin / 60, block.when]).toEqual([startHour, hours, 'now']);
});

describe('blocks on the ribbon', () => {
  const startMs = at('2026-03-29T12:00Z');

  /** Programmes of the given minutes, one after the other; now is the given minute. */
  function blocks(minutes: readonly number[], nowMinute: number): TimelineBlock[] {
    const isoAt = (minute: number): string => new Date(startMs + minute * 60_000).toISOString();
    let minute = 0;
    // Arguments are evaluated from left to right: the start uses the old minute, and the stop
    // moves it on. Lengths 5 and 5 give 0 to 5 and 5 to 10.
    const programs = minutes.map((length) => program(isoAt(minute), isoAt((minute += length))));
    return buildTimelineBlocks(
      programs,
      { startMs, endMs: startMs + 86_400_000 },
      startMs + nowMinute * 60_000,
    );
  }

  it('are as wide as their time, but never too narrow to be hit', () => {
    // At scale 1 the tier is chosen before the gap of 4 is taken off: 132 is still wide but drawn
    // as 128. The 30 minutes are raised to 40, then drawn as 36. Minute 33 of 132 is 25 percent.
    const items = layoutTimelineItems(blocks([132, 70, 30], 33), 1);
    expect(items.map((item) => item.kind === 'block' && [item.leftPx, item.widthPx, item.tier])).toEqual([
      [0, 128, 'wide'],
      [132, 66, 'med'],
      [202, 36, 'narrow'],
    ]);
    expect(items[0]).toMatchObject({ block: { nowFillPercent: 25 } });
  });

  // A group needs four in a row. Ten minutes is no longer short and splits the run; so does the
  // current programme, here the third, which leaves two on each side. Minute 500 lies after them
  // all.
  it.each([
    ['five short ones', [5, 5, 5, 5, 5], 500, [5]],
    ['three short ones', [5, 5, 5], 500, [1, 1, 1]],
    ['short ones around a long one', [5, 5, 5, 5, 10, 5, 5, 5, 5], 500, [4, 1, 4]],
    ['short ones around the current one', [5, 5, 5, 5, 5], 12, [1, 1, 1, 1, 1]],
  ])('%s stand together where they must', (_, minutes, now, counts) => {
    const items = layoutTimelineItems(blocks(minutes, now), 1, { allowGroup: true });
    expect(items.map((item) => (item.kind === 'group' ? item.count : 1))).toEqual(counts);
    expect(layoutTimelineItems(blocks(minutes, now), 1)).toHaveLength(minutes.length);
  });
});
