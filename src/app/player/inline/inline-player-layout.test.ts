/*
 * Pins down the edges of the layout rules: the last pixel at which a rail fits, the addresses that
 * become a backdrop, and the fallbacks for a title.
 */
import { expect, it } from 'vitest';
import { ambientImageValue, hasRoomForRail, inlinePlayerMediaTitle } from './inline-player-layout';

// At a height of 720 the picture is (720 - 24) * 16 / 9 = 1237.3 wide. A frame of 1600 leaves 1600
// - 24 - 1237.3 - 18 = 320.7 for the rail, one of 1599 only 319.7, below the 320 required.
it.each([
  [true, { width: 1600, height: 720 }],
  [false, { width: 1599, height: 720 }],
  [false, { width: 1280, height: 720 }],
  [false, { width: 4000, height: 0 }],
  [false, null],
])('it is %s that a rail fits into %j', (expected, frame) => {
  expect(hasRoomForRail(frame)).toBe(expected);
});

it.each([
  ['https://p.example/a"b\\c.jpg', 'url("https://p.example/a%22b%5Cc.jpg")'],
  ['DATA:image/png;base64,AA', 'url("DATA:image/png;base64,AA")'],
  ['javascript:alert(1)', null],
  ['/poster.jpg', null],
  [null, null],
])('makes a backdrop of %s', (address, value) => {
  expect(ambientImageValue(address)).toBe(value);
});

it('names an episode by its series', () => {
  const episode = { label: 'S02E05', title: 'The Call', seasonNumber: 2, episodeNumber: 5 };
  expect([
    inlinePlayerMediaTitle('The Call', episode, 'Harbour Lights'),
    inlinePlayerMediaTitle('The Call', episode, ''),
    inlinePlayerMediaTitle(' Heat ', null, 'Harbour Lights'),
    inlinePlayerMediaTitle(' ', null, null),
  ]).toEqual([
    { primary: 'Harbour Lights', secondary: 'S02E05' },
    { primary: 'The Call', secondary: 'S02E05' },
    { primary: 'Heat', secondary: undefined },
    null,
  ]);
});
