/*
 * Checks how a page's request becomes what a player receives: addresses that are no stream's
 * throw, and the rest comes out trimmed, on one line and with each header in one place.
 */
import { expect, it } from 'vitest';
import { playedStream } from './external-player-operations.ts';

it.each(['file:///etc/passwd', '/etc/passwd', '--script=/tmp/own.lua', 'edl://x', 'http:/x', ''])(
  'opens no %s in a player',
  (url) => {
    expect(() => playedStream({ url, title: '' })).toThrow('Only addresses of streams');
  },
);

it('gives each header to the player once, in one line', () => {
  const stream = playedStream({
    url: ' http://stream.test/1 ',
    title: 'One\n--option',
    userAgent: 'Own',
    origin: 'http://portal.test',
    headers: { 'user-agent': 'Other', Referer: 'http://ref.test', Cookie: 'a=1\r\nX-More: 2', origin: 'old' },
  });
  // Own beats the header Other, and the given origin beats old.
  expect(stream).toEqual({
    url: 'http://stream.test/1',
    title: 'One --option',
    userAgent: 'Own',
    referer: 'http://ref.test',
    startTime: undefined,
    headers: { Cookie: 'a=1 X-More: 2', Origin: 'http://portal.test' },
  });
});
