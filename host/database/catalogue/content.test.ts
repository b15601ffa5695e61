/*
 * Runs saved lists through the database operations and compares what the reading operations give
 * back. Each test builds its own library, adds a source and saves categories before titles, since
 * an item finds its category among the stored ones. The first group covers the content itself:
 * order, row ids that outlast a refresh, parts, the first titles of a page and the facets of
 * channels. The second covers the hidden and locked marks on categories, which take items out of
 * the lists without deleting them.
 */
import { describe, expect, it } from 'vitest';
import type { ParentalLockMap } from '../../../common/bridge/bridge-records.ts';
import { addXtream, category, film, idOf, newLibrary, titlesOf } from '../test-library.ts';

describe('the stored catalogue', () => {
  it('gives items in the order of the provider, with its own keys and the row id of their category', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(7), category(1, 'Drama "x"')], 'movies');
    // The title holds quotes, brackets, a backslash and a NUL because rows are put together as
    // JSON text and must still parse. The provider's own id 5 must not displace the row id.
    const odd = film(9, `It's "}],' -- \\ \u0000`, { container_extension: 'mkv', id: 5, category_id: 1 });
    // Key 9 comes twice and the first title stays. The entry without an id is dropped, and
    // category 99, which is not stored, reads as 0. That leaves two of four.
    library.saveTitles(
      'a',
      [odd, film(3, 'Three', { category_id: '99' }), film(9, 'Again'), { name: 'No id' }],
      'movie',
    );

    // Items carry the row id of their category, not the provider's number 1, so the expected value
    // has to be looked up.
    const [drama] = library.dbGetCategories('a', 'movies').filter(({ xtream_id }) => xtream_id === 1);
    const content = titlesOf(library, 'a', 'movie');
    expect(content).toMatchObject([
      { xtream_id: 9, title: odd.name, container_extension: 'mkv', category_id: drama.id, type: 'movie' },
      { xtream_id: 3, title: 'Three', category_id: 0 },
    ]);
    expect(content[0].id).toBeGreaterThan(1_000_000_000);
    expect(titlesOf(library, 'a', 'live')).toEqual([]);
  });

  it('keeps row ids and added details when a catalogue is saved again', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // A null from the provider counts as missing, so a patch may fill it, and the null in the
    // second list must not cover the 42 added in between.
    library.saveTitles('a', [film(1, 'Film', { tmdb_id: null }), film(2), film(3)], 'movie');
    const before = [idOf(library, 'a', 1), idOf(library, 'a', 3)];
    const patch = { tmdbId: 42, backdropUrl: 'http://img.example/x.jpg' };
    library.dbSetContentMetadataIfMissing(before[0], patch);
    // Without isChecked a patch only fills gaps: 43 is ignored because 42 is known, while the year
    // 1999 is added.
    library.dbSetContentMetadataIfMissing(before[0], { tmdbId: 43, releaseYear: 1999 });

    library.saveTitles('a', [film(3), film(4), film(1, 'Renamed', { tmdb_id: null })], 'movie');
    const content = titlesOf(library, 'a', 'movie');
    // Order follows the new list. Film 2 is gone from it and so from the store, and film 4 is new.
    expect(content.map(({ xtream_id }) => xtream_id)).toEqual([3, 4, 1]);
    expect([content[2].id, content[0].id]).toEqual(before);
    expect(content[2]).toMatchObject({
      title: 'Renamed',
      tmdb_id: 42,
      release_year: 1999,
      backdrop_url: patch.backdropUrl,
    });
    // A checked patch replaces values that differ, so 44 takes the place of 42. It names no year,
    // and a missing value erases nothing, so 1999 stays.
    library.dbSetContentMetadataIfMissing(before[0], { tmdbId: 44, isChecked: true });
    const corrected = library.dbGetContentByXtreamId(1, 'a', 'movie');
    expect(corrected).toMatchObject({ tmdb_id: 44, release_year: 1999 });
  });

  it('comes in parts that leave out none, though a refresh that broke off has given a position twice', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1), category(2)], 'movies', [], [2]);
    const films = [1, 2, 3, 4, 5].map((id) => film(id, undefined, { category_id: id === 3 ? '2' : '1' }));
    library.saveTitles('a', films, 'movie');
    // Films 1 to 5 were saved at positions 0 to 4. Now films 1 and 2 share position 1, and film 3
    // at position 2 is in the locked category.
    library.database.run`UPDATE content SET position = 1 WHERE xtream_id = 1`;
    library.dbSetParentalLockState({ active: true });
    // One position per part, counted from the first visible one behind the given position, so a
    // gap does not end the reading early.
    const idsBehind = (after: number) =>
      library.dbGetContentPart('a', 'movie', { after, positions: 1 }).map(({ xtream_id }) => xtream_id);
    // Behind -1 come both films at position 1. Behind 1 the locked film 3 is passed over and film
    // 4 at position 3 follows. Ids are sorted because nothing settles the order within one
    // position.
    expect([-1, 1, 3, 4].map((after) => idsBehind(after).sort())).toEqual([[1, 2], [4], [5], []]);
  });

  it.each([
    ['date-desc', 600, 1],
    ['date-asc', 1, 600],
    ['name-desc', 600, 1],
    ['name-asc', 1, 600],
    ['rating-desc', 1, 600],
    ['rating-asc', 600, 1],
  ] as const)('gives what a page begins with in the order %s', (order, first, last) => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1), category(2), category(3)], 'movies', [3]);
    // Ratings fall from 10 to 4.01 while dates and names rise, so rating-desc begins with film 1
    // where date-desc begins with film 600. Numbers from 1000 to 1599 all have four digits, which
    // makes text order and number order agree.
    const films = Array.from({ length: 600 }, (_, at) =>
      film(at + 1, `Film ${at + 1000}`, { added: at + 1, rating: `${10 - at / 100}` }),
    );
    // With added 0 and 999 these two lie outside the dates of the films. They are in hidden
    // category 3 and must not appear when no category is chosen.
    const extremes = [0, 999].map((added) => film(added + 700, `${added}`, { added, category_id: '3' }));
    library.saveTitles('a', [...extremes, ...films, film(800, 'Both', { category_ids: [1, 2] })], 'movie');
    const idsIn = (categoryId: number | null) =>
      library
        .dbGetFirstContent('a', 'movie', { categoryId, order, language: 'en' })
        .map(({ xtream_id }) => xtream_id);
    const ids = idsIn(null);
    // Over 600 titles are visible and 500 are given, so one end of the order is in the result and
    // the other is not.
    expect([ids.includes(first), ids.includes(last), ids.includes(700), ids.includes(1699)]).toEqual([
      ...[true, false, false, false],
    ]);
    // Film 800 has category 1 as its main one and is found in category 2 only through its further
    // categories.
    const [, second] = library.dbGetCategories('a', 'movies');
    expect(idsIn(second.id)).toEqual([800]);
  });

  it('begins with the names that come first in the language of the page', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // More than the 1000 titles at which the selection is first cut down to 500. The three others
    // are stored last and must still get in after that cut.
    const films = Array.from({ length: 1200 }, (_, at) => film(at + 1, `Film ${at + 10}`));
    const others = ['|FR| Film', 'Älg', 'Film 9'].map((name, at) => film(at + 2000, name));
    library.saveTitles('a', [...films, ...others], 'movie');
    const firstIn = (language: string) =>
      library
        .dbGetFirstContent('a', 'movie', { categoryId: null, order: 'name-asc', language })
        .flatMap(({ xtream_id }) => (xtream_id < 2000 ? [] : xtream_id));
    expect(firstIn('en')).toEqual([2000, 2001, 2002]);
    // Swedish sorts Ä behind Z, so Älg falls outside the first 500. English sorts it with A.
    expect(firstIn('sv')).toEqual([2000, 2002]);
  });

  it('tells language and quality of live channels by category and name', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // Has to come before the titles: facets are worked out while titles are saved, from the
    // category name stored by then.
    library.saveCategories('a', [category(1, 'Sports')], 'live');
    library.saveTitles('a', [film(1, 'UK: Sky One HD')], 'live');
    const [channel] = titlesOf(library, 'a', 'live');
    expect(JSON.parse(channel.facets_json ?? '')).toMatchObject({
      genre: 'Sports',
      quality: 'HD',
      brand: 'Sky',
    });
  });
});

describe('marks on categories', () => {
  it('outlive a new list, unless it brings its own', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const hidden = () =>
      library
        .dbGetAllCategories('a', 'movies')
        .filter((category) => category.hidden)
        .map(({ xtream_id }) => xtream_id);
    library.saveCategories('a', [category(1), category(2)], 'movies');
    const ids = library.dbGetAllCategories('a', 'movies').map(({ id }) => id);
    library.dbUpdateCategoryVisibility(ids, true);
    // Shows category 1 again, which leaves only category 2 hidden before the next list arrives.
    library.dbUpdateCategoryVisibility([ids[0]], false);
    // Category 2 is in both lists, so it keeps its row id and its mark although its name changes.
    // Category 1 disappears.
    library.saveCategories('a', [category(3), category(2, 'Renamed')], 'movies');
    expect(hidden()).toEqual([2]);
    expect(library.dbGetAllCategories('a', 'movies')[1]).toMatchObject({
      id: ids[1],
      name: 'Renamed',
    });
    // This list names its own hidden categories. They replace the earlier marks, so category 2 is
    // visible again.
    library.saveCategories('a', [category(3), category(2)], 'movies', [3]);
    expect(hidden()).toEqual([3]);
  });

  it('withhold locked items from every list while the parental lock is active', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1), category(2)], 'movies');
    library.saveTitles('a', [film(1, 'Free film'), film(2, 'Locked film', { category_id: '2' })], 'movie');
    for (const id of [1, 2]) {
      library.dbAddFavorite(idOf(library, 'a', id), 'a');
      library.dbAddRecentItem(idOf(library, 'a', id), 'a');
    }
    const types: ('movie' | 'live')[] = ['movie', 'live'];
    const copies = { title: 'Locked film', year: null, excludePlaylistId: 'b', keepContentId: null };
    // Functions, so that each list is read anew after every change of the lock. Each must give two
    // entries unlocked and one locked.
    const lists = {
      categories: () => library.dbGetCategories('a', 'movies'),
      content: () => titlesOf(library, 'a', 'movie'),
      search: () => library.dbSearchContent('a', 'film', types, false, { offset: 0, limit: 100 }),
      globalSearch: () => library.dbGlobalSearch('film', types, false, undefined, { limit: 9, offset: 0 }),
      favorites: () => library.dbGetFavorites('a'),
      recentItems: () => library.dbGetRecentItems('a'),
      newest: () => library.dbGetGlobalRecentlyAdded('all', 9),
      // Only the locked film has this title, so the fixed entry brings the counts to two and one
      // like those of the other lists.
      copies: () => [...library.dbFindTitleSources(copies), 'free'],
    };
    const lengths = () =>
      Object.fromEntries(Object.entries(lists).map(([name, list]) => [name, list().length]));
    const all = (length: number) => Object.fromEntries(Object.keys(lists).map((name) => [name, length]));

    const locks: ParentalLockMap = { version: 1, playlists: { a: { xtream: { movies: [2] } } } };
    // Stored locks withhold nothing until the lock is active.
    library.dbSetParentalLockState({ active: false, locks });
    expect(lengths()).toEqual(all(2));
    // Leaves out the locks, which keeps those stored by the call before.
    library.dbSetParentalLockState({ active: true });
    expect(lengths()).toEqual(all(1));
    expect(library.dbGetAllCategories('a', 'movies').map(({ locked }) => locked)).toEqual([false, true]);
    // Matching by title and reading a single item by its key still reach locked content. Only the
    // lists withhold it.
    expect(library.dbMatchTitles(['Locked film'])).toHaveLength(1);
    expect(library.dbGetContentByXtreamId(2, 'a')).not.toBeNull();

    // An empty map takes the place of the stored locks, so everything is visible although the lock
    // is still active.
    library.dbSetParentalLockState({ active: true, locks: { version: 1, playlists: {} } });
    expect(lengths()).toEqual(all(2));
  });

  it('are in force again after a restart while the settings ask for it', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1)], 'movies', [], [1]);
    const visible = () => library.dbGetCategories('a', 'movies').length;
    // The category is locked, but the settings do not ask for the lock yet, so this start leaves
    // it visible.
    library.prepareStart();
    expect(visible()).toBe(1);
    library.changeSettings({ parentalLockEnabled: true });
    library.prepareStart();
    expect(visible()).toBe(0);
  });
});
