/*
 * Stores a volume, lets `restoreVolume` act on a new video element and compares loudness and mute
 * state; storage is emptied after each case, so that the null case finds no volume.
 */
import { afterEach, expect, it } from 'vitest';
import { restoreVolume } from './restore-volume';

afterEach(() => localStorage.clear());

it.each([
  ['the volume of the last player', '0.3', { volume: 0.3, muted: false }],
  ['all of it when the user never set any', null, { volume: 1, muted: false }],
  ['silence that can be ended with the mute button', '0', { volume: 0.5, muted: true }],
])('a player begins with %s', (_, stored, expected) => {
  if (stored !== null) localStorage.setItem('volume', stored);
  const video = document.createElement('video');
  restoreVolume(video);
  expect({ volume: video.volume, muted: video.muted }).toEqual(expected);
});
