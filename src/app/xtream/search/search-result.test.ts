/*
 * Checks where a search result leads and how results are grouped, with one M3U radio station and
 * one Xtream film as samples. The third sample is the same film as a row of the open source, which
 * carries no playlist id of its own.
 */
import { expect, it } from 'vitest';
import type { GlobalSearchResult, XtreamContentRow } from '~common/portals/xtream-records';
import { groupSearchResultsByPlaylist, searchResultLink, searchResultType } from './search-result';

const station: GlobalSearchResult = {
  ...{ source_type: 'm3u', id: 'm3u:list:4', title: 'Radio', type: 'live', radio: 'true' },
  ...{
    playlist_id: 'list',
    playlist_name: 'My list',
    category_id: '',
    xtream_id: 'http://a',
    stream_url: 'http://a',
  },
};
const film: GlobalSearchResult = {
  ...{ source_type: 'xtream', id: 9, title: 'Film', type: 'movie', category_id: 7, xtream_id: 42 },
  ...{ playlist_id: 'account', playlist_name: 'Home TV' },
};
const ofOpenSource = {
  id: 9,
  title: 'Film',
  type: 'movie',
  category_id: 7,
  xtream_id: 42,
} as XtreamContentRow;

it('opens a result in its source', () => {
  expect(searchResultLink(station, null)).toEqual({
    link: ['/workspace/playlists', 'list', 'all'],
    state: { openChannel: { sourceType: 'm3u', playlistId: 'list', itemId: 'http://a' } },
  });
  // Category 7 and item 42 become text in the path; the row's own id, 9, takes no part in it.
  const page = (playlistId: string) => ({ link: ['/workspace/xtreams', playlistId, 'vod', '7', '42'] });
  // The film names its source, so 'account' wins over the open playlist.
  expect(searchResultLink(film, 'open')).toEqual(page('account'));
  expect(searchResultLink(ofOpenSource, 'open')).toEqual(page('open'));
});

it('groups results by source in the order of their first ones', () => {
  // The station stands on both sides of the film, so this shows that its second occurrence joins
  // the first group instead of starting a third.
  const groups = groupSearchResultsByPlaylist([station, film, station]);
  expect(groups.map(({ playlistName, items }) => [playlistName, items.map(searchResultType)])).toEqual([
    ['My list', ['radio', 'radio']],
    ['Home TV', ['movie']],
  ]);
});
