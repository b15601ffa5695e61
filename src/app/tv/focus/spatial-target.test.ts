/*
 * Pins down which rectangle gets the focus next, by plain boxes and names instead of elements.
 * Each box becomes a `FocusRect`, and the name under which it stands comes back as the answer, or
 * null where no candidate counts.
 */
import { describe, expect, it } from 'vitest';
import {
  findNearestInDirection,
  findWrapAroundTarget,
  type FocusDirection,
  type FocusRect,
} from './spatial-target';

type Box = [left: number, top: number, width: number, height: number];

const rectOf = ([left, top, width, height]: Box): FocusRect => ({
  left,
  top,
  right: left + width,
  bottom: top + height,
});
const placed = (boxes: Record<string, Box>) =>
  Object.entries(boxes).map(([element, box]) => ({ element, rect: rectOf(box) }));

describe('findNearestInDirection', () => {
  // In the first row `aside` costs 20 ahead + 3 * 40 aside + 40 / 2 + 0.01 * 60 = 160.6, and
  // `ahead` only its distance of 80. Wrong candidates stand first where there are two, as the
  // first would also win a tie.
  it.each<[string, FocusDirection, Box, Record<string, Box>, string | null]>([
    [
      'takes what lies in line before what is near, but aside',
      'down',
      [0, 0, 20, 20],
      { aside: [60, 40, 20, 20], ahead: [0, 100, 20, 20] },
      'ahead',
    ],
    [
      'takes the near one of two in line',
      'right',
      [0, 0, 20, 20],
      { far: [90, 0, 20, 20], near: [30, 0, 20, 20] },
      'near',
    ],
    [
      'measures from edge to edge, not from the middle',
      'down',
      [0, 0, 560, 20],
      { further: [260, 160, 140, 20], short: [0, 40, 80, 20] },
      'short',
    ],
    [
      'takes the one of two equals that begins at the same edge',
      'up',
      [100, 50, 200, 20],
      { middle: [180, 0, 40, 20], edge: [100, 0, 40, 20] },
      'edge',
    ],
    [
      'takes nothing in another row for a neighbour',
      'left',
      [300, 0, 20, 20],
      { below: [200, 300, 20, 20] },
      null,
    ],
    [
      'finds a strip that reaches into the control',
      'left',
      [30, 0, 40, 20],
      { strip: [0, 0, 40, 300] },
      'strip',
    ],
    ['passes over what lies behind', 'left', [0, 0, 20, 20], { behind: [50, 0, 20, 20] }, null],
  ])('%s', (_rule, direction, from, boxes, expected) =>
    expect(findNearestInDirection(rectOf(from), placed(boxes), direction)).toBe(expected),
  );

  // Both boxes begin 10 px from the list and overlap its height, so only the row decides: `player`
  // costs 10 + 200 / 2 + 5 = 115, `guide` 10 + 1.9 = 11.9.
  it('leaves a region by its border, and tells what lies there apart by the control', () => {
    const list = rectOf([0, 0, 300, 600]);
    const beside = placed({ player: [310, 0, 600, 300], guide: [310, 310, 600, 290] });
    const row = rectOf([10, 500, 280, 40]);
    expect(findNearestInDirection(list, beside, 'right', row)).toBe('guide');
  });
});

it('wraps to the start of the same row', () => {
  const row = placed({ middle: [40, 0, 20, 20], start: [0, 0, 20, 20], other: [0, 50, 20, 20] });
  // Both boxes of the row lie behind the current one, and the lower `near` wins: 0 before 40.
  expect(findWrapAroundTarget(rectOf([80, 0, 20, 20]), row, 'right')).toBe('start');
  expect(findWrapAroundTarget(rectOf([80, 100, 20, 20]), row, 'right')).toBeNull();
});
