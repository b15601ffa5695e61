/*
 * Checks what a refresh keeps and what it replaces. Both the stored and the refreshed record are
 * made from M3U text by the real parser, so the two have different ids until the merge carries the
 * old ones over. The first part covers ids, settings and guides; the second covers favourites and
 * history when addresses change.
 */
import { describe, expect, it } from 'vitest';
import { createM3uPlaylistRecord } from './m3u-playlist-record.ts';
import { mergeRefreshedPlaylist } from './merge-refreshed-playlist.ts';
import { parseM3u } from './parse-m3u.ts';
import type { M3uRecentEntry, Playlist } from './playlist.ts';

/**
 * The address is built from the first letter of the channel, so `a first` and `a second` share one
 * and differ only in name.
 */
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
  // Guide 2 is switched off here, and `/own.xml` was added by hand, so no list names it.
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

  // The two channels at the shared address get their ids back in their old order. `a third` finds
  // no stored channel left there, and neither it nor `d` has the name of one, so both keep new
  // ids.
  expect(idsOf(merged).slice(0, 3)).toEqual([b, first, second]);
  expect(new Set(idsOf(merged)).size).toBe(5);
  expect(merged.playlist!.items[0].name).toBe('b new');
  // Guide 1 is gone from the list and drops out, 2 stays off, 3 stays on, and 4 is used at once
  // because the stored list did not know it.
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

describe('a channel whose address has changed', () => {
  /** Channels as name/group/address. */
  const list = (token: string, ...channels: string[]) => {
    // The token ends each address, so with `old` and `new` no address matches and channels must be
    // known again by name and group.
    const entries = channels.map((channel) => {
      const [name, group, address] = channel.split('/');
      return `#EXTINF:-1 group-title="${group}",${name}\nhttp://host/${address}?${token}`;
    });
    return createM3uPlaylistRecord('List', parseM3u(['#EXTM3U', ...entries].join('\n')), '', 'URL');
  };
  const recent = (url: string) => ({ source: 'm3u', id: url, url }) as M3uRecentEntry;

  // In the last case the group is compared before the bare name: `FR` finds its own channel first,
  // which leaves `DE` for `Deutschland`. By name alone the two would swap.
  it.each([
    ['in another place', ['One/News/1', 'Two/News/2'], ['Two/News/2', 'One/News/1']],
    ['listed twice', ['One/News/1', 'One/News/2', 'Two/News/3'], ['One/News/1', 'One/News/2', 'Two/News/3']],
    ['in a renamed group', ['One/News/1', 'One/News/2'], ['One/Nachrichten/1', 'One/Nachrichten/2']],
    ['beside one of the same name', ['One/DE/1', 'One/FR/2'], ['One/FR/2', 'One/Deutschland/1']],
  ])('stays a favourite, %s', (_, before, after) => {
    const stored = list('old', ...before);
    const { items } = stored.playlist!;
    const urls = items.map(({ url }) => url);

    // The last favourite is an id, not an address; it must come through unchanged, since the
    // channel keeps that id.
    const merged = mergeRefreshedPlaylist(
      { ...stored, favorites: [...urls, items[0].id], recentlyViewed: urls.map(recent) },
      items,
      list('new', ...after),
    );

    const moved = urls.map((url) => url.replace('old', 'new'));
    expect(merged.favorites).toEqual([...moved, items[0].id]);
    expect(merged.recentlyViewed).toEqual(moved.map(recent));
    const ids = new Map(merged.playlist!.items.map(({ url, id }) => [url, id]));
    expect(moved.map((url) => ids.get(url))).toEqual(items.map(({ id }) => id));
  });

  // `Copy` moves from address 1 to 2, but `One` still has address 1, so the favourite must not
  // follow `Copy`.
  it('takes no favourite away from one that keeps the address', () => {
    const stored = list('', 'One/News/1', 'Copy/News/1');
    const merged = mergeRefreshedPlaylist(
      { ...stored, favorites: ['http://host/1?'] },
      stored.playlist!.items,
      list('', 'One/News/1', 'Copy/News/2'),
    );
    expect(merged.favorites).toEqual(['http://host/1?']);
  });
});
