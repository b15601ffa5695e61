/*
 * Checks how a provider's text and its seconds combine into one duration.
 */
import { expect, it } from 'vitest';
import { describeDuration } from './duration';

// A bare '112' isn't trusted as a unit, so 6720 seconds decide: 112 minutes, or 1 h 52 min.
it.each([
  ['01:52:10', undefined, '1 h 52 min'],
  ['02:00:00', undefined, '2 h'],
  ['00:48:00', 60, '48 min'],
  ['112', '6720', '1 h 52 min'],
  ['112', null, '112'],
  ['feature length', 0, 'feature length'],
  ['', undefined, ''],
  ['0', 0, ''],
])('shows %j with %j seconds as %j', (text, seconds, shown) => {
  expect(describeDuration(text, seconds)).toBe(shown);
});
