/*
 * Checks the parts of a session key, each with its length in front, and that series and season
 * count for episodes only.
 */
import { expect, it } from 'vitest';
import { buildPlaybackSessionKey, type PlaybackSessionIdentity } from './playback-session-key';

it.each<[PlaybackSessionIdentity, string]>([
  [{ kind: 'live', sourceId: 'abc', contentId: 42 }, '4:live|3:abc|2:42|0:|0:|0:'],
  [
    { kind: 'episode', sourceId: 'a', contentId: 'x', seriesId: 9, seasonNumber: 1 },
    '7:episode|1:a|1:x|1:9|1:1|0:',
  ],
  [{ kind: 'vod', sourceId: 'a', contentId: 'x', seriesId: 9, seasonNumber: 1 }, '3:vod|1:a|1:x|0:|0:|0:'],
])('names %j', (identity, key) => {
  expect(buildPlaybackSessionKey(identity)).toBe(key);
});

// The source ids come out as `5:a|1:b` and `1:a`, so the lengths show where each part ends.
it('never gives two identities one key', () => {
  const keys = [
    { sourceId: 'a|1:b', contentId: 'c' },
    { sourceId: 'a', contentId: 'b|1:c' },
  ].map((identity) => buildPlaybackSessionKey({ kind: 'vod', ...identity }));
  expect(keys[0]).not.toBe(keys[1]);
});
