import { expect, it } from 'vitest';
import { describeDuration, parseDurationSeconds } from './duration';

it.each([
  [undefined, 0],
  [NaN, 0],
  [42.5, 42.5],
  ['', 0],
  ['3600', 3600],
  ['1h 30min', 5400],
  ['1hour45min', 6300],
  ['2 hours 5 min', 7500],
  ['90 minutes', 5400],
  ['1h 45m', 6300],
  ['01:30:15', 5415],
  ['42:10', 2530],
  [':30', 30],
  ['1:2:3:4', 0],
  ['1:soon', 0],
  ['1h', 0],
])('reads the duration %j as %d seconds', (value, seconds) => {
  expect(parseDurationSeconds(value)).toBe(seconds);
});

it.each([
  ['01:52:10', undefined, '1 h 52 min'],
  ['02:00:00', undefined, '2 h'],
  ['00:48:00', 60, '48 min'],
  ['112', '6720', '1 h 52 min'],
  ['112', null, '112'],
  ['feature length', 0, 'feature length'],
  ['', undefined, ''],
])('shows %j with %j seconds as %j', (text, seconds, shown) => {
  expect(describeDuration(text, seconds)).toBe(shown);
});
