/*
 * Feeds lists of three pieces under one address, with an element that has loaded nothing, so that
 * the row of older lists alone decides.
 */
import { expect, it, vi } from 'vitest';
import { followOlderLists } from './older-lists';
import type { StreamRequest } from './stream-request';

const list = (first: number): string => `#EXT-X-MEDIA-SEQUENCE:${first}\n${'#EXTINF:4,\na.ts\n'.repeat(3)}`;

it.each([
  ['a server that was started anew', [900, 901, 0, 1], true],
  ['servers behind one address, one of which is late', [900, 898, 901, 899, 901, 899, 902], false],
])('%s', (_, firsts, isAnew) => {
  const onRestart = vi.fn();
  const media = document.createElement('video');
  const takeList = followOlderLists({ media, onRestart } as unknown as StreamRequest);
  // In the first case 0 and 1 end at 3 and 4, both before 904.
  for (const first of firsts) takeList('channel', list(first));
  expect(onRestart.mock.calls.length > 0).toBe(isAnew);
});
