import { expect, it } from 'vitest';
import { normalizeTimestampMs, toIsoDate } from './timestamps.ts';

it.each([
  [1_700_000_000, '2023-11-14T22:13:20.000Z'],
  [' 1700000000 ', '2023-11-14T22:13:20.000Z'],
  ['1700000000000', '2023-11-14T22:13:20.000Z'],
  ['2024-01-02 03:04:05', '2024-01-02T03:04:05.000Z'],
  ['2024-01-02 03:04:05.25', '2024-01-02T03:04:05.250Z'],
  ['2024-01-02T03:04:05+02:00', '2024-01-02T01:04:05.000Z'],
  ['soon', ''],
  ['', ''],
  [null, ''],
  [Infinity, ''],
  [1e20, ''],
])('reads %j as %j', (value, expected) => {
  expect(toIsoDate(value)).toBe(expected);
});

it.each([
  ['1700000000', 1_700_000_000_000],
  [1_700_000_000_000, 1_700_000_000_000],
  [1_700_080_000, 1_700_080_000_000],
  [1_700_090_000, 0],
  [-5, 0],
  [NaN, 0],
  ['2023-11-14', 0],
])('takes %j as the time %j', (value, expected) => {
  expect(normalizeTimestampMs(value, 1_700_000_000_000)).toBe(expected);
});
