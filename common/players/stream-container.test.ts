/*
 * Pins which part of an address wins when several name a format.
 */
import { expect, it } from 'vitest';
import { isDashUrl, streamContainerOf } from './stream-container.ts';

// Foreign protocols come first, then `extension` or `ext`, the file in `stream`, a known path
// ending, and last `format`: so `/x.ts?format=mp4` stays ts, but `?extension=.mp4` wins.
it.each([
  ['http://tv.example.com/live/u/p/123.ts?token=1', 'ts'],
  ['http://tv.example.com/play.php?id=1&ext=hls', 'm3u8'],
  ['http://tv.example.com/play.php?id=1', ''],
  ['/stream?format=mpegts', 'ts'],
  ['/movie.php?mac=1&stream=1.mp4&type=movie', 'mp4'],
  ['RTMP://tv.example.com/live/1.ts', 'rtmp'],
  ['/b.MKV', 'mkv'],
  ['/x.html', 'html'],
  ['/x.ts?format=mp4', 'ts'],
  ['/x.ts?extension=.mp4', 'mp4'],
  ['/.hidden', ''],
  ['', ''],
])('reads %s as "%s"', (url, container) => expect(streamContainerOf(url)).toBe(container));

it('knows DASH by its manifest', () => {
  expect([isDashUrl('/a.mpd?x=1'), isDashUrl('/a.m3u8'), isDashUrl(undefined)]).toEqual([true, false, false]);
});
