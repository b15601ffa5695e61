/*
 * Checks how loosely formed portal items are read: their content type, their id, title and
 * picture, whether a recent entry is an M3U channel, and which metadata helps to find a title.
 */
import { expect, it } from 'vitest';
import {
  isM3uRecentItem,
  itemId,
  itemPosterUrl,
  itemTitle,
  stalkerItemContentType,
  stalkerItemTmdbMeta,
} from './portal-items';

// Radio is decided first, then live, then series. A numeric category such as 4 falls to the films,
// where a series flag or episode numbers like "1,2" still make it a series; an empty list does
// not.
it.each([
  [{ category_id: 'ITV' }, 'live'],
  [{ stream_type: 'live' }, 'live'],
  [{ radio: 'true' }, 'live'],
  [{ cmd: 'ffmpeg http://portal.example.com/ch/1' }, 'movie'],
  [{ cmd: 'ffrt http://radio/1' }, 'live'],
  [{ category_id: 'series' }, 'series'],
  [{ category_id: 4, is_series: '1' }, 'series'],
  [{ category_id: 4, series: '1,2' }, 'series'],
  [{ category_id: 4, series: [], is_series: 0 }, 'movie'],
])('takes %j for %s', (item, expected) => expect(stalkerItemContentType(item)).toBe(expected));

it('finds id, title and picture wherever the portal put them', () => {
  // The blank id and the empty cover are passed over for the next field, and the number 12 becomes
  // text.
  const item = { id: ' ', stream_id: 12, o_name: 'Dune', name: 'Dune (2021)', cover: '', logo: 'd.png' };
  expect([itemId(item), itemTitle(item), itemPosterUrl(item)]).toEqual(['12', 'Dune', 'd.png']);
  expect([itemId({}, 'home', 3), itemTitle({}), itemPosterUrl({})]).toEqual(['home-3', '', '']);
});

it.each([
  [{ source: 'm3u', url: 'http://a.example/1' }, true],
  [{ source: 'm3u', url: ' ' }, false],
  [{ id: 5 }, false],
  [null, false],
])('takes %j for an M3U channel: %s', (entry, expected) => expect(isM3uRecentItem(entry)).toBe(expected));

it('collects what helps to find a title', () => {
  const info = { name: ' Dune ', o_name: '', releasedate: '2021-10-22', tmdb_id: '438631' };
  expect(stalkerItemTmdbMeta({ category_id: 7, info })).toEqual({
    mediaType: 'movie',
    title: 'Dune',
    year: 2021,
    tmdbId: 438631,
  });
  // Fields without a value are left out altogether.
  expect(stalkerItemTmdbMeta({ category_id: 'series' })).toEqual({ mediaType: 'tv' });
});
