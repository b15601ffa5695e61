/*
 * Searches a small library through the operations for one source and for all sources. The shared
 * library holds an Xtream source and an M3U list, each with one hidden title, so that order,
 * paging and filters can be checked across both kinds. Further tests add a second source, M3U
 * entries of each type, or a locked group.
 */
import { describe, expect, it } from 'vitest';
import type { ParentalLockMap } from '../../../common/bridge/bridge-records.ts';
import { createM3uPlaylistRecord } from '../../../common/playlists/m3u-playlist-record.ts';
import { parseM3u } from '../../../common/playlists/parse-m3u.ts';
import type { ContentType } from '../../../common/portals/xtream-records.ts';
import { addXtream, category, film, newLibrary } from '../test-library.ts';

const ALL: ContentType[] = ['live', 'movie', 'series'];
const FIRST = { offset: 0, limit: 9 };
/**
 * A_B and AxB differ only where a pattern search would take the underscore for a wildcard. The
 * accents, the percent sign and the apostrophe test spelling and quoting in the same way.
 */
const TITLES = [
  'The Matrix',
  'ÉCOLE 100%',
  'École',
  'Война и мир',
  '千と千尋',
  "Don't",
  'A_B',
  'AxB',
  'Matrix',
];

/**
 * Hidden matrix is in hidden category 2 and Matrix TV in the hidden group Kids. Both are found
 * unless a search excludes what is hidden.
 */
function newSearchLibrary() {
  const library = newLibrary();
  addXtream(library, 'a', 'Films');
  library.saveCategories('a', [category(1), category(2)], 'movies', [2]);
  const films = TITLES.map((title, at) => film(at + 1, title));
  library.saveTitles('a', [...films, film(50, 'Hidden matrix', { category_id: '2' })], 'movie');
  const list =
    '#EXTINF:-1 group-title="Kids",Matrix TV\nhttp://tv.example/1\n#EXTINF:-1,Matrix\nhttp://tv.example/2';
  const record = createM3uPlaylistRecord('List', parseM3u(list), '', 'TEXT');
  library.storeM3uPlaylist(new TextEncoder().encode(JSON.stringify(record)));
  library.dbUpsertAppPlaylist({ _id: record._id, hiddenGroupTitles: ['Kids'] });
  return { library, listId: record._id };
}

describe('searching titles', () => {
  // Titles that begin with the term lead, and each part is in order of its text: Matrix, then
  // Hidden matrix and The Matrix. The third term writes é as two code points and must find the
  // same as the single one.
  it.each([
    [' matrix ', ['Matrix', 'Hidden matrix', 'The Matrix']],
    ['école', ['École', 'ÉCOLE 100%']],
    ['e\u0301cole', ['École', 'ÉCOLE 100%']],
    ['ВОЙНА', ['Война и мир']],
    ['千尋', ['千と千尋']],
    ["n't", ["Don't"]],
    ['0%', ['ÉCOLE 100%']],
    ['a_b', ['A_B']],
    ["' OR 1 --", []],
  ])('finds %s', (term, titles) => {
    const { library } = newSearchLibrary();
    const found = library.dbSearchContent('a', term, ALL, false, FIRST);
    expect(found.map(({ title }) => title)).toEqual(titles);
    expect(library.dbSearchContent('a', term, ['series'], false, FIRST)).toEqual([]);
  });

  it('gives the same order over all sources in pages of any size', () => {
    const { library } = newSearchLibrary();
    const page = (offset: number, limit: number, excludeHidden = false, types = ALL) =>
      library.dbGlobalSearch('matrix', types, excludeHidden, undefined, { offset, limit });
    const all = page(0, 100);
    // Equal titles put the Xtream source before the M3U list. Matrix TV still precedes Hidden
    // matrix because it begins with the term.
    expect(all.map(({ title, source_type }) => [title, source_type])).toEqual([
      ['Matrix', 'xtream'],
      ['Matrix', 'm3u'],
      ['Matrix TV', 'm3u'],
      ['Hidden matrix', 'xtream'],
      ['The Matrix', 'xtream'],
    ]);
    for (const limit of [1, 2, 4]) {
      // Six pages of one cover the five results and one empty page behind them. With pages of two,
      // the second holds Matrix TV and Hidden matrix, and so crosses from titles that begin with
      // the term to those that have it further in.
      const pages = [0, 1, 2, 3, 4, 5].flatMap((number) => page(number * limit, limit));
      expect(pages).toEqual(all);
    }
    expect(page(0, 100, true).map(({ title }) => title)).toEqual(['Matrix', 'Matrix', 'The Matrix']);
    // The M3U channels count as live here, so asking for films leaves only the three from the
    // Xtream source.
    expect(page(0, 100, false, ['movie']).map(({ source_type }) => source_type)).toEqual([
      'xtream',
      'xtream',
      'xtream',
    ]);
  });

  it('pages through one source', () => {
    const { library } = newSearchLibrary();
    addXtream(library, 'b', 'More films');
    // The same title in another source must neither appear nor shift the pages of the first.
    library.saveTitles('b', [film(1, 'Matrix')], 'movie');
    const pages = [0, 2].map((offset) =>
      library.dbSearchContent('a', 'matrix', ALL, false, { offset, limit: 2 }).map(({ title }) => title),
    );
    expect(pages).toEqual([['Matrix', 'Hidden matrix'], ['The Matrix']]);
  });

  it('finds the films and series of M3U lists as such', () => {
    const library = newLibrary();
    // The type of an entry comes from the path of its address, as the three names are the same.
    const entries = ['live/1.ts', 'movie/1.mkv', 'series/1.mkv'].map(
      (path) => `#EXTINF:-1,Matrix\nhttp://tv.example/${path}`,
    );
    const record = createM3uPlaylistRecord('List', parseM3u(entries.join('\n')), '', 'TEXT');
    library.storeM3uPlaylist(new TextEncoder().encode(JSON.stringify(record)));
    const typesOf = (types: ContentType[]) =>
      library.dbGlobalSearch('matrix', types, false, undefined, FIRST).map(({ type }) => type);
    expect(typesOf(ALL)).toEqual(ALL);
    // Asking for all types skips the look at each channel, and asking for one needs it, so both
    // ways are covered.
    expect(ALL.map((type) => typesOf([type]))).toEqual(ALL.map((type) => [type]));
  });

  it('withholds locked groups of M3U lists', () => {
    const { library, listId } = newSearchLibrary();
    const locks: ParentalLockMap = { version: 1, playlists: { [listId]: { m3u: ['Kids'] } } };
    library.dbSetParentalLockState({ active: true, locks });
    // Hidden titles are allowed here, so only the lock can keep Matrix TV out.
    const found = library.dbGlobalSearch('tv', ALL, false, undefined, FIRST);
    expect(found).toEqual([]);
  });
});
