/*
 * Checks the arithmetic that picks which cards of a long grid exist: first without a layout, then
 * at places where the range is cut off by either end of the list.
 */
import { expect, it } from 'vitest';
import { drawnCards } from './drawn-cards';

const layout = { columns: 8, rowHeight: 300, viewHeight: 600 };

it('draws the first cards until it knows the layout', () => {
  expect(drawnCards(100_000, null, 0)).toEqual({ from: 0, to: 60, before: 0, after: 0 });
  expect(drawnCards(5, null, 0).to).toBe(5);
});

it.each([
  ['at the top', 100_000, 0],
  ['in the middle', 100_000, 5000],
  ['at the end', 100_000, 12_498],
  ['after the list became shorter', 20, 5000],
  ['with a last row that is not full', 83, 9],
])('covers what is in view and keeps the length: %s', (_, count, topRow) => {
  const { from, to, before, after } = drawnCards(count, layout, topRow);
  const rows = Math.ceil(count / 8);
  // The top row may lie past the end of a list that shrank: 20 cards make 3 rows, so 5000 is held
  // to row 2.
  const visible = [Math.min(topRow, rows - 1), Math.min(topRow + 2, rows - 1)];
  expect(before / 300).toBeLessThanOrEqual(visible[0]);
  expect(from / 8 + Math.ceil((to - from) / 8)).toBeGreaterThan(visible[1]);
  expect(before + after + Math.ceil((to - from) / 8) * 300).toBe(rows * 300);
  expect(to - from).toBeLessThanOrEqual(9 * 8);
  expect(before).toBe((from / 8) * 300);
});
