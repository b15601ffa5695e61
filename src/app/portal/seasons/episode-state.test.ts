/*
 * Checks the text for the time left of an episode and whether pictures tell the episodes of a
 * season apart. The translator only echoes the time it is given, so the cases compare clock texts.
 */
import { expect, it } from 'vitest';
import { formatEpisodePositionText, haveOwnPictures, showEpisode } from './episode-state';

const translate = (_: string, params?: Record<string, unknown>): string => `${params?.['time']} left`;

// 4725 - 1000 leaves 3725 seconds, or 1:02:05, and the hour gets its leading zero. 2700 of 3000
// counts as watched, hence no text.
it.each([
  [600, 3000, '40:00 left'],
  [1000, 4725, '01:02:05 left'],
  [125, undefined, '02:05'],
  [2700, 3000, ''],
  [5, 3000, '49:55 left'],
  [0, 3000, ''],
])('an episode left at %i of %s s says %j', (positionSeconds, durationSeconds, text) => {
  const position = { contentXtreamId: 1, contentType: 'episode', positionSeconds, durationSeconds } as const;
  expect(formatEpisodePositionText(position, translate)).toBe(text);
});

it.each([
  [['a', 'b', null], true],
  [['a'], true],
  [['a', 'a'], false],
  [['a', null], false],
  [[null], false],
])('pictures %j tell episodes apart: %s', (pictures, expected) => {
  const episodes = pictures.map((movie_image, id) =>
    showEpisode({ id, episode_num: id, info: { movie_image } }, '1', undefined, 'idle', translate),
  );
  expect(haveOwnPictures(episodes)).toBe(expected);
});
