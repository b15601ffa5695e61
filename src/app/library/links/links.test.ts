/*
 * Runs the link builders on sample rows and compares the paths, with null for an item that gets no
 * link. Where an item travels in history state instead, the built state goes straight into the
 * reader of the receiving page, so the two sides are checked against each other without a router.
 */
import { describe, expect, it } from 'vitest';
import type { UnifiedCollectionItem } from '../collections/collection-item';
import { resolveStalkerLiveGenreId } from './collection-item-ids';
import {
  buildCollectionItemLink,
  readCollectionDetailState,
  readCollectionViewState,
} from './collection-links';
import { readArrivingChannel } from './history-state';
import { buildCollectionItemDetailLink, buildLiveItemLink, buildXtreamItemLink } from './source-links';

/**
 * The given fields come last and win over the defaults. The default row has no `xtreamId`, so a
 * detail link has to take 12 from the end of its uid.
 */
const item = (fields: Partial<UnifiedCollectionItem>): UnifiedCollectionItem => ({
  ...{ uid: 'xtream::a::12', sourceType: 'xtream', contentType: 'movie' },
  ...{ playlistId: 'a', playlistName: 'A', name: 'Title' },
  ...fields,
});
/**
 * Has no `stalkerItem` unless one is given, and without it no detail link can be built.
 */
const portalItem = (fields: Partial<UnifiedCollectionItem>) =>
  item({ uid: 'stalker::a::12', sourceType: 'stalker', ...fields });
/**
 * Builders cut their paths into segments differently, such as '/workspace/stalker' or
 * '/workspace', 'stalker'; joined, they compare equal. Null passes through.
 */
const pathOf = (link: { link: unknown[] } | null) => link && link.link.join('/');

// A blank item id is left off, and an empty category takes the item id with it, since 12 would
// otherwise stand in the category's place. A channel never shows in the path.
it.each([
  [{ type: 'movie', categoryId: 5, itemId: 12 }, '/workspace/xtreams/a/vod/5/12'],
  [{ type: 'series', categoryId: '5', itemId: ' ' }, '/workspace/xtreams/a/series/5'],
  [{ type: 'vod', categoryId: '', itemId: 12 }, '/workspace/xtreams/a/vod'],
  [{ type: 'live', itemId: '12' }, '/workspace/xtreams/a/live'],
] as const)('opens %j in its account', (fields, path) => {
  expect(pathOf(buildXtreamItemLink({ playlistId: 'a', ...fields }))).toBe(path);
});

describe('a film or series of a collection', () => {
  // Xtream rows need both a category and a numeric id. Portal rows end at the category, because
  // the item goes along in the state; without a category the section name takes its place, as in
  // series/series. The content type alone does not settle the section: `is_series: '1'` or a
  // `series` list leads to vod, while the id '12:12' with `is_series: true` stays in series.
  it.each([
    [item({ categoryId: 5 }), '/workspace/xtreams/a/vod/5/12'],
    [item({ categoryId: '' }), null],
    [item({ uid: 'xtream::a::x', categoryId: 5 }), null],
    [item({ contentType: 'live', categoryId: 5 }), null],
    [portalItem({ stalkerItem: { id: 12, category_id: '8' } }), '/workspace/stalker/a/vod/8'],
    [portalItem({ contentType: 'series', stalkerItem: { id: 12 } }), '/workspace/stalker/a/series/series'],
    // Filed among the films.
    [
      portalItem({ contentType: 'series', categoryId: 'SERIES', stalkerItem: { id: 12, is_series: '1' } }),
      '/workspace/stalker/a/vod/vod',
    ],
    [
      portalItem({ contentType: 'series', stalkerItem: { id: 12, category_id: '8', series: '1,2' } }),
      '/workspace/stalker/a/vod/8',
    ],
    [
      portalItem({
        contentType: 'series',
        stalkerItem: { id: '12:12', is_series: true, category_id: 'series' },
      }),
      '/workspace/stalker/a/series/series',
    ],
    [portalItem({}), null],
  ])('%# opens in its source', (item, path) =>
    expect(pathOf(buildCollectionItemDetailLink(item))).toBe(path),
  );
});

// Only the path is compared, and it is the same for all channels of a source. An id of 0, a blank
// stream address and a radio station give no link.
it.each<[Partial<UnifiedCollectionItem>, string | null]>([
  [{ xtreamId: 12 }, '/workspace/xtreams/a/live'],
  [{ xtreamId: 0 }, null],
  [{ sourceType: 'm3u', streamUrl: 'http://tv/1' }, '/workspace/playlists/a/all'],
  [{ sourceType: 'm3u', streamUrl: ' ' }, null],
  [{ sourceType: 'stalker', stalkerId: '12' }, '/workspace/stalker/a/itv'],
  [{ sourceType: 'stalker', stalkerId: '12', radio: 'true' }, null],
])('opens the channel %j in its source', (fields, path) => {
  expect(pathOf(buildLiveItemLink(item({ contentType: 'live', ...fields })))).toBe(path);
});

// The item's own genre wins and is trimmed, then `tv_genre_id` goes before `category_id`. The
// section names 'ITV' and 'radio' do not count as genres. With a portal entry but no genre the
// answer is '*', without an entry it is null.
it.each([
  [{ stalkerGenreId: ' 3 ' }, '3'],
  [{ stalkerItem: { tv_genre_id: 4, category_id: '9' } }, '4'],
  [{ stalkerItem: { category_id: 'ITV' }, categoryId: '5' }, '5'],
  [{ stalkerItem: {}, categoryId: 'radio' }, '*'],
  [{ categoryId: 'itv' }, null],
])('finds the genre of %j', (fields, genre) => expect(resolveStalkerLiveGenreId(fields)).toBe(genre));

describe('a favourite or recent item', () => {
  // `contentId` differs from `xtreamId`, so a mix-up of the two would show in the address, which
  // must end in 12.
  const series = item({ contentType: 'series', xtreamId: 12, contentId: 1012, categoryId: 5 });
  const resume = { seriesXtreamId: 12, contentXtreamId: 7, seasonNumber: 1, episodeNumber: 2 };

  it('opens a series at the episode where it was left, in another tab by its own address', () => {
    const { link, address, state } = buildCollectionItemLink('recent', series, resume);
    expect(link).toEqual(['/workspace/global-recent']);
    expect(address).toEqual(['/workspace/xtreams', 'a', 'series', '5', '12']);
    // The category goes in as the number 5 and is read back as the string '5'.
    expect(readCollectionDetailState(state)).toMatchObject({
      item: { uid: 'xtream::a::12', xtreamId: 12, contentId: 1012, contentType: 'series', categoryId: '5' },
      resume,
    });
  });

  it('opens a channel on the list of its own source', () => {
    // No `streamUrl` is given, so the channel's id can only come from the last part of the uid.
    const channel = { uid: 'm3u::a::http://tv/1', sourceType: 'm3u', contentType: 'live' } as const;
    const { link, state } = buildCollectionItemLink('favorites', item(channel));
    expect(link).toEqual(['/workspace', 'playlists', 'a', 'favorites']);
    expect(readArrivingChannel(state)).toMatchObject({ itemId: 'http://tv/1', title: 'Title' });
  });

  // The path is that of the series itself, not of the page of recent items that the named series
  // opens on.
  it('opens a title without a name in its source', () => {
    expect(pathOf(buildCollectionItemLink('recent', { ...series, name: ' ' }))).toBe(
      '/workspace/xtreams/a/series/5/12',
    );
  });
});

it('reads only what a collection page knows', () => {
  // The unknown scope 'x' is dropped without spoiling the valid content type beside it.
  expect(
    readCollectionViewState({ collectionViewState: { selectedContentType: 'movie', scope: 'x' } }),
  ).toEqual({
    selectedContentType: 'movie',
  });
  expect(readCollectionViewState({ collectionViewState: 'movie' })).toBeUndefined();
  // Three refusals: no item at all, a channel, which has no detail page here, and a row with a
  // blank uid.
  for (const item of [undefined, { ...row12, contentType: 'live' }, { ...row12, uid: ' ' }]) {
    expect(readCollectionDetailState({ openCollectionDetailItem: { item } })).toBeUndefined();
  }
});
/**
 * May stand below the test that uses it, because test callbacks run after the whole module has
 * been evaluated. A table passed to `it.each` above could not read it.
 */
const row12 = item({});
