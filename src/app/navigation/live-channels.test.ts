/*
 * Checks stepping through three channels, where the ends meet and an unknown or null id finds
 * nothing, and lookup by number, where 3.9 is floored to 3 and read from index 2.
 */
import { expect, it } from 'vitest';
import { findAdjacentChannel, findChannelByNumber } from './live-channels';

const CHANNELS = [{ id: 1 }, { id: 2 }, { id: 3 }];

it.each([
  [2, 'up', 1],
  ['2', 'down', 3],
  [1, 'up', 3],
  [3, 'down', 1],
  [9, 'down', undefined],
  [null, 'down', undefined],
] as const)('from channel %s one %s is %s', (id, direction, expected) => {
  expect(findAdjacentChannel(CHANNELS, id, direction, (channel) => channel.id)?.id).toBe(expected);
});

it.each([
  [1, 1],
  [3.9, 3],
  [0, undefined],
  [4, undefined],
  [NaN, undefined],
])('number %s is channel %s', (number, expected) => {
  expect(findChannelByNumber(CHANNELS, number)?.id).toBe(expected);
});
