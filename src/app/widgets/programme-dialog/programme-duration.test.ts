/*
 * Checks how a length is written: full hours go without minutes, zero counts, and negative or
 * unknown lengths give null.
 */
import { expect, it } from 'vitest';
import { programmeDuration } from './programme-duration';

it.each([
  [0, '0 min'],
  [59, '59 min'],
  [60, '1h'],
  [95, '1h 35m'],
  [-5, null],
  [NaN, null],
])('a programme of %f minutes takes %s', (minutes, duration) => {
  const startMs = Date.parse('2027-01-01T20:00Z');
  expect(programmeDuration(startMs, startMs + minutes * 60_000)).toBe(duration);
});
