/*
 * Checks the pure functions behind a source's history and favourites. Most cases turn on identity:
 * which entries count as the same item and are merged, and which must stay apart.
 */
import { describe, expect, it } from 'vitest';
import type { M3uRecentEntry, PortalItemEntry } from '~common/playlists/playlist';
import { addRecentEntry, newestEntriesFirst, removeRecentEntry, withFavoriteChannel } from './playlist-lists';

const channel = (url: string, title = url): M3uRecentEntry => ({
  source: 'm3u',
  id: url,
  url,
  title,
  channel_id: title,
  category_id: 'live',
  added_at: '',
});

describe('history of a source', () => {
  const now = new Date('2026-05-01T10:00:00Z');

  it('moves an item that is watched again to the front and keeps what it knew of it', () => {
    const entries: PortalItemEntry[] = [
      { id: 7, title: 'Film' },
      { movie_id: '42:1', cover: 'a.png' },
    ];
    // 42 and '42:1' count as the same item. The old entry is spread first and the new one over it,
    // so the cover survives while title and time are new.
    expect(addRecentEntry(entries, { id: 42, title: 'Series' }, now)).toEqual([
      { movie_id: '42:1', cover: 'a.png', id: 42, title: 'Series', added_at: now.toISOString() },
      { id: 7, title: 'Film' },
    ]);
  });

  it('tells channels apart by the whole address', () => {
    const entries = [channel('http://tv/1'), channel('http://tv/2')];
    expect(addRecentEntry(entries, channel('http://tv/3'), now)).toHaveLength(3);
    // The address is trimmed before it is compared, so the spaces around it don't matter.
    expect(removeRecentEntry(entries, ' http://tv/1 ')).toEqual([entries[1]]);
  });

  it('keeps items without an id apart', () => {
    // An empty identity matches nothing; otherwise all items without an id would merge into one.
    expect(addRecentEntry([{ title: 'One' }], { title: 'Two' }, now)).toHaveLength(2);
  });

  it('tells the sections of a portal apart, which number their items alike', () => {
    const entries: PortalItemEntry[] = [
      { id: 12, category_id: 'itv' },
      { id: 12, category_id: 'itv', radio: 1 },
      { id: 12, category_id: 'series' },
    ];
    // The same number as the stored entries, but in another category, so it is added in front and
    // all three stay.
    const film = { id: '12', category_id: '5' };
    expect(addRecentEntry(entries, film, now)).toEqual([
      { ...film, added_at: now.toISOString() },
      ...entries,
    ]);
  });

  it('orders by date, whatever its form', () => {
    // The number is a time in milliseconds that falls in 2023, before the date text of 2026. The
    // entry without a date goes last.
    const entries = [{ id: 1 }, { id: 2, added_at: 1_700_000_000_000 }, { id: 3, added_at: '2026-01-01' }];
    expect(newestEntriesFirst(entries).map(({ id }) => id)).toEqual([3, 2, 1]);
  });
});

describe('favourites', () => {
  const news = { id: 'uuid', url: 'http://tv/news' };

  it.each<[string, string[], boolean, string[]]>([
    ['adds the address', ['a'], true, ['a', news.url]],
    ['replaces the id by the address', [news.id, 'a'], true, ['a', news.url]],
    ['adds no second one', [news.url, 'a'], true, [news.url, 'a']],
    ['removes address and id', [news.url, 'a', news.id], false, ['a']],
  ])('%s', (_, stored, isFavorite, expected) => {
    // When adding, the id is filtered out but a stored address keeps its place, and the address is
    // appended only if absent. When removing, both go.
    expect(withFavoriteChannel(stored, news, isFavorite)).toEqual(expected);
  });
});
