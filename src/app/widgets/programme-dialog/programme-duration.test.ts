import { expect, it } from 'vitest';
import { programmeDuration } from './programme-duration';

it.each([
  ['20:00', '20:00', '0 min'],
  ['20:00', '20:59', '59 min'],
  ['20:00', '21:00', '1h'],
  ['20:00', '21:35', '1h 35m'],
  ['20:00', 'soon', null],
])('from %s to %s it takes %s', (start, stop, duration) => {
  expect(programmeDuration(`2027-01-01T${start}`, `2027-01-01T${stop}`)).toBe(duration);
});

it('is not known without an end', () => expect(programmeDuration('2027-01-01T20:00', '')).toBeNull());
