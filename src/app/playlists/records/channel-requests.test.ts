/*
 * Checks that each header is chosen on its own, from the channel first and then from its list.
 */
import { expect, it } from 'vitest';
import type { M3uChannel } from '~common/playlists/playlist';
import { resolveChannelRequestHeaders } from './channel-requests';

const channel = {
  name: ' News ',
  group: { title: 'UK' },
  tvg: { id: ' ', name: 'news.uk' },
  http: { 'user-agent': ' ', referrer: 'http://channel', origin: '' },
} as M3uChannel;

it("gives a player the channel's own headers before those of its list, and no empty ones", () => {
  const list = { _id: 'home', userAgent: ' box ', referrer: 'http://list' };
  // The channel's blank user agent gives way to the trimmed one of the list, while its referrer
  // wins.
  expect(resolveChannelRequestHeaders(channel, list)).toEqual({
    'user-agent': 'box',
    referer: 'http://channel',
  });
});
