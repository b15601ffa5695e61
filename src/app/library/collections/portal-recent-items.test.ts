/*
 * Feeds the same kinds of entries to an Xtream source, a portal and an M3U list, and checks that
 * each gives rows for its own kind alone.
 */
import { expect, it } from 'vitest';
import { collectPortalRecentItems } from './portal-recent-items';

it('makes rows of what lists and portals keep', () => {
  // This time in milliseconds is the same moment as the ISO text in `entry`, so both rows can
  // expect one date format.
  const episode = { id: 7, category_id: 'vod', is_series: 1, name: 'Dark', added_at: 1767225600000 };
  // The blank title is skipped, which makes `channel_id` the title and the guide key.
  const news = {
    source: 'm3u',
    id: 'http://tv/1',
    url: 'http://tv/1',
    title: ' ',
    channel_id: 'news',
  } as const;
  const entry = { ...news, category_id: 'live', added_at: '2026-01-01T00:00:00.000Z' } as const;
  const rows = collectPortalRecentItems(
    [
      { _id: 'x', serverUrl: 'http://x', recentlyViewed: [entry] },
      { _id: 's', macAddress: '00:1A:79:00:00:00', recentlyViewed: [entry, episode] },
      { _id: 'm', recentlyViewed: [episode, entry] },
    ],
    { stalker: 'Portal', m3u: 'List' },
  );
  expect(rows).toMatchObject([
    {
      ...{
        id: '7',
        title: 'Dark',
        type: 'series',
        playlist_id: 's',
        playlist_name: 'Portal',
        source: 'stalker',
      },
      ...{ viewed_at: entry.added_at, category_id: 'vod', stalker_item: episode, watch_kind: 'series' },
    },
    {
      ...{ id: 'http://tv/1', title: 'news', type: 'live', playlist_id: 'm', playlist_name: 'List' },
      ...{ source: 'm3u', xtream_id: 'http://tv/1', epg_lookup_key: 'news' },
    },
  ]);
});
