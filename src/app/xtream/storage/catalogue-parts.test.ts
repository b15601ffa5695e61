/*
 * Plays a store that answers from the first title behind `after`, and checks that reading in parts
 * returns the same titles in the same order, none lost or doubled.
 */
import { expect, it } from 'vitest';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { readInParts } from './catalogue-parts';

const range = (first: number, end: number): number[] =>
  Array.from({ length: end - first }, (_, at) => first + at);

it.each([
  ['no titles', []],
  ['a title at the end of a part', range(0, 1000)],
  ['two titles at one position', [...range(0, 1000), 999, 1000, 1000, ...range(1001, 2500)]],
  ['gaps', [5, ...range(1500, 3200), ...range(9000, 9010), 9999, 10_000]],
])('reads each title once: %s', async (_, positions) => {
  const titles = positions.map((position) => ({ position }) as XtreamContentRow);
  const read = await readInParts(async ({ after, positions: span }) => {
    const behind = titles.filter(({ position = 0 }) => position > after);
    // The span counts from the first title found, so an answer is empty only when nothing is left,
    // however long the gap.
    return behind.filter(({ position = 0 }) => position < (behind[0].position ?? 0) + span);
  });
  expect(read).toEqual(titles);
});
