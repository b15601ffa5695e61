/*
 * Checks which name a channel's guide is asked by: the user's choice first, then the id, the tvg
 * name and the channel's own name, blanks skipped.
 */
import { expect, it } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import { guideKeyOf } from './guide-keys';

// 'constructor' must not find what plain objects inherit.
it.each([
  ['News', 'news.uk', 'news', 'news.uk'],
  ['News', ' ', 'news', 'news'],
  [' News ', '', '', 'News'],
  [' Sports ', 'news.uk', '', 'chosen'],
  ['constructor', '', '', 'constructor'],
])('asks the guide for %j with %j and %j by %j', (name, id, tvgName, key) => {
  const channel = { name, tvg: { id, name: tvgName } } as M3uChannel;
  expect(guideKeyOf(channel, { Sports: 'chosen' })).toBe(key);
});
