/*
 * Checks the choice of a player with a table of the chosen player, the stream, whether there is an
 * mpv (undefined while that is open) and the expected result.
 */
import { expect, it } from 'vitest';
import type { ResolvedPlayback } from '~common/playback-records';
import type { VideoPlayer } from '~common/settings/app-settings';
import { choosePlayer } from './choose-player';

const film: ResolvedPlayback = { streamUrl: 'http://tv.example/1', title: 'One' };
const ac3 = { ...film, declaredAudioCodec: 'ac3' };
/**
 * A stream with these keys stays in the page: ac3 alone moves html5 to mpv, ac3 with drm doesn't,
 * and a chosen mpv gives way to videojs.
 */
const drm = { licenseType: 'clearkey', supported: true };

it.each<[VideoPlayer, ResolvedPlayback, boolean | undefined, VideoPlayer | null]>([
  ['html5', film, true, 'html5'],
  ['html5', ac3, undefined, null],
  ['html5', ac3, true, 'embedded-mpv'],
  ['html5', ac3, false, 'html5'],
  ['html5', { ...ac3, drm }, true, 'html5'],
  ['vlc', ac3, true, 'vlc'],
  ['embedded-mpv', film, undefined, 'embedded-mpv'],
  ['embedded-mpv', { ...film, drm }, true, 'videojs'],
])('with %s set, plays %j, mpv there: %s, in %s', (chosen, playback, hasEmbeddedMpv, player) => {
  expect(choosePlayer(chosen, playback, hasEmbeddedMpv)).toBe(player);
});
