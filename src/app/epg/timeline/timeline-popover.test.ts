/*
 * Checks where a block's card lands in a window 1440 pixels wide.
 */
import { expect, it } from 'vitest';
import { placeTimelinePopover } from './timeline-popover';

// A bottom of 500 puts the card from 508 to 640: a height of 640 just fits, 639 sends it above.
it.each([
  ['below its block', [400, 500], 640, [326, 508]],
  ['above where there is no room below', [400, 500], 639, [326, 260]],
  ['within the window on the right', [1380, 500], 800, [1180, 508]],
  ['within the window on the left', [0, 500], 800, [12, 508]],
  ['at the top of a low window', [400, 120], 200, [326, 12]],
])('the card stands %s', (_, [left, bottom], innerHeight, expected) => {
  const block = { left, right: left + 100, top: bottom - 100, bottom };
  const { left: x, top: y } = placeTimelinePopover(block, { innerWidth: 1440, innerHeight });
  expect([x, y]).toEqual(expected);
});
