/*
 * Shows which loose values of providers count as ids, times or encoded text, and what comes back
 * for the rest.
 */
import { expect, it } from 'vitest';
import {
  leadingIdPart,
  resolveTimestampMs,
  safeDecodeUriComponent,
  toPositiveIdString,
} from './loose-values.ts';

// The last number is beyond the safe integers, where different ids could round to the same one.
it.each([
  [' 007 ', '7'],
  [7, '7'],
  ['0', null],
  [-3, null],
  ['1.5', null],
  ['abc', null],
  [null, null],
  [[5], null],
  ['99999999999999999', null],
])('reads the id %j as %j', (value, expected) => {
  expect(toPositiveIdString(value)).toBe(expected);
});

it('reads the item out of the id of a file', () => {
  expect([' 42 :7', 42, undefined].map(leadingIdPart)).toEqual(['42', '42', '']);
});

// 0 counts as missing seconds. Null comes only when neither value can be read.
it('takes seconds before the date text, and the text where they are missing', () => {
  expect(resolveTimestampMs('1700000000', 'never')).toBe(1_700_000_000_000);
  expect(resolveTimestampMs(0, '2024-01-02T00:00:00Z')).toBe(Date.UTC(2024, 0, 2));
  expect(resolveTimestampMs('soon', '')).toBeNull();
});

// The lone percent sign makes `decodeURIComponent` throw.
it('keeps a text that is not percent-encoded', () => {
  expect(['a%20b', '100%'].map(safeDecodeUriComponent)).toEqual(['a b', '100%']);
});
