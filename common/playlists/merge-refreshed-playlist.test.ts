import { expect, it } from 'vitest';
import { createM3uPlaylistRecord } from './m3u-playlist-record.ts';
import { mergeRefreshedPlaylist } from './merge-refreshed-playlist.ts';
import { parseM3u } from './parse-m3u.ts';
import type { M3uRecentEntry, Playlist } from './playlist.ts';

function record(guides: string, ...channels: string[]): Playlist {
  const entries = channels.map((channel) => `#EXTINF:-1,${channel}\nhttp://host/${channel[0]}`);
  const text = [`#EXTM3U x-tvg-url="${guides}"`, ...entries].join('\n');
  return createM3uPlaylistRecord('List', parseM3u(text), 'http://host/list', 'URL');
}
const idsOf = (playlist: Playlist) => playlist.playlist!.items.map(({ id }) => id);

it('makes a record with an id for every channel', () => {
  const made = record('http://guide/1', 'a', 'a', 'b');
  expect(made).toMatchObject({
    title: 'List',
    count: 3,
    url: 'http://host/list',
    epgUrls: ['http://guide/1'],
  });
  expect(new Set([made._id, ...idsOf(made)]).size).toBe(4);
});

it('keeps the ids of channels and all that the user changed', () => {
  const stored: Playlist = {
    ...record('http://guide/1,http://guide/2,http://guide/3', 'a first', 'a second', 'b', 'c'),
    title: 'My list',
    favorites: ['http://host/b'],
    hiddenGroupTitles: ['News'],
    epgUrls: ['http://guide/1', 'http://guide/3', '/own.xml'],
    manualEpgUrls: ['/own.xml'],
    disabledEpgUrls: ['http://guide/2'],
  };
  const [first, second, b] = idsOf(stored);
  const refreshed = record(
    'http://guide/2,http://guide/3,http://guide/4',
    'b new',
    'a first',
    'a second',
    'a third',
    'd',
  );

  const merged = mergeRefreshedPlaylist(stored, stored.playlist!.items, refreshed);

  expect(idsOf(merged).slice(0, 3)).toEqual([b, first, second]);
  expect(new Set(idsOf(merged)).size).toBe(5);
  expect(merged.playlist!.items[0].name).toBe('b new');
  expect(merged).toMatchObject({
    _id: stored._id,
    title: 'My list',
    count: 5,
    favorites: ['http://host/b'],
    hiddenGroupTitles: ['News'],
    detectedEpgUrls: ['http://guide/2', 'http://guide/3', 'http://guide/4'],
    epgUrls: ['http://guide/3', '/own.xml', 'http://guide/4'],
    disabledEpgUrls: ['http://guide/2'],
  });
});

it('knows a channel again whose address has changed, unless it could be another one', () => {
  const list = (token: string, ...channels: string[]) => {
    const entries = channels.map((channel) => {
      const [name, group, address] = channel.split('/');
      return `#EXTINF:-1 group-title="${group}",${name}\nhttp://host/${address}?${token}`;
    });
    return createM3uPlaylistRecord('List', parseM3u(['#EXTM3U', ...entries].join('\n')), '', 'URL');
  };
  const stored = list('old', 'One/News/1', 'Two/News/2', 'Twin/News/3', 'Twin/News/4', 'Four/News/5');
  const [one, two] = idsOf(stored);
  const urls = stored.playlist!.items.map(({ url }) => url);
  const recent = (url: string) => ({ source: 'm3u', id: url, url }) as M3uRecentEntry;

  const merged = mergeRefreshedPlaylist(
    { ...stored, favorites: [urls[1], urls[2], one], recentlyViewed: [recent(urls[0])] },
    stored.playlist!.items,
    list('new', 'Two/News/2', 'One/News/1', 'Twin/News/3', 'Four/Films/5'),
  );

  expect(idsOf(merged).slice(0, 2)).toEqual([two, one]);
  expect(
    idsOf(merged)
      .slice(2)
      .filter((id) => idsOf(stored).includes(id)),
  ).toEqual([]);
  expect(merged.favorites).toEqual(['http://host/2?new', urls[2], one]);
  expect(merged.recentlyViewed).toEqual([recent('http://host/1?new')]);
});
