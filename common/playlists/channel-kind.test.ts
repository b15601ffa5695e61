/*
 * Sorts sample entries by address and name, through both the content type and the radio check.
 */
import { describe, expect, it } from 'vitest';
import { contentTypeOf, isRadioChannel } from './channel-kind.ts';

describe('kind of an M3U entry', () => {
  // Near misses matter most here: `vod` as a host is no folder, a manifest is live even under
  // `movie`, 1920X1080 is no episode, and neither is a word with four digits behind it.
  it.each<[string, string, 'live' | 'radio' | 'series' | 'movie']>([
    ['http://tv/live/u/p/1.ts', 'News', 'live'],
    ['http://vod/live/1', 'News', 'live'],
    ['http://tv/jazz.mp3?token=a', 'Jazz', 'radio'],
    ['http://tv/play.php?id=1&ext=aac', 'Jazz', 'radio'],
    ['http://tv/movie/u/p/1.mkv', 'Heat (1995)', 'movie'],
    ['http://tv/vod/1?token=a', 'Heat 1920X1080', 'movie'],
    ['http://tv/play.php?id=1&ext=mp4', 'Heat', 'movie'],
    ['http://tv/movie/manifest.mpd', 'Heat', 'live'],
    ['http://tv/series/u/p/5.mp4', 'Show', 'series'],
    ['http://tv/movie/u/p/1.mkv', 'Show S01E02', 'series'],
    ['http://tv/1.mp4', 'Show 1x02', 'series'],
    ['http://tv/1.mp4', 'Show Серия 5', 'series'],
    ['http://tv/1.mp4', 'Show 2-й сезон', 'series'],
    ['http://tv/1.mp4', 'Show Episode 2024', 'movie'],
  ])('%s, named %s: %s', (url, name, expected) => {
    const channel = { url, name, radio: '' };
    // Radio is no content type of its own: such entries are live as well.
    expect([contentTypeOf(channel), isRadioChannel(channel)]).toEqual(
      expected === 'radio' ? ['live', true] : [expected, false],
    );
  });
});
