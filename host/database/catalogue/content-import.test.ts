/*
 * Checks what importing an account's films does to the stored catalogue. Each test starts with a
 * new library and account 'a', imports once or several times, and compares what the library then
 * reads back. Together they draw the line between what an import replaces, the titles and
 * categories, and what has to outlast it: favourites, recent items, hidden categories and, on the
 * same server, learned details.
 */
import { describe, expect, it } from 'vitest';
import { addXtream, category, film, idOf, newLibrary, titlesOf } from '../test-library.ts';

const SERVER = 'http://tv.example.org';

describe('an import', () => {
  it('takes the place of the old catalogue unless its lists are empty', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // A function, so that each comparison reads the library anew.
    const kept = () => ({
      films: titlesOf(library, 'a', 'movie').map(({ title }) => title),
      categories: library.dbGetCategories('a', 'movies').map(({ name }) => name),
    });
    library.importXtream('a', [category(1, 'Drama')], [film(1, 'Old')], SERVER, 'movie');

    const old = { films: ['Old'], categories: ['Drama'] };
    // Empty lists count as no news, not as an account that lost everything, so the old catalogue
    // stays.
    library.importXtream('a', [], [], SERVER, 'movie');
    expect(kept()).toEqual(old);
    library.importXtream('a', [category(2, 'New')], [film(2, 'New')], SERVER, 'movie');
    expect(kept()).toEqual({ films: ['New'], categories: ['New'] });
    expect(library.dbGetAppState('xtream-import-status:a:movie')).toBe('completed');
  });

  it('takes away what a long list no longer has', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const films = Array.from({ length: 4100 }, (_, at) => film(at + 1));
    library.saveTitles('a', films, 'movie');
    // Neither neighbours nor in ascending order, so the check also shows that titles follow the
    // order of the new list and not their numbers.
    const left = [4100, 2001, 7];
    library.saveTitles(
      'a',
      left.map((id) => film(id)),
      'movie',
    );
    expect(titlesOf(library, 'a', 'movie').map(({ xtream_id }) => xtream_id)).toEqual(left);
  });

  it('keeps what the user made of a title or category that the server leaves out for a while', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    const save = (...ids: number[]) =>
      library.importXtream(
        'a',
        ids.map((id) => category(id)),
        ids.map((id) => film(id)),
        SERVER,
        'movie',
      );
    save(1, 2);
    for (const id of [1, 2]) library.dbAddFavorite(idOf(library, 'a', id), 'a', `http://img.example/${id}`);
    // Film 1 was added first, so putting 2 in front lets the later checks see that the user's
    // order is kept, and not just the favourites themselves.
    library.dbReorderGlobalFavorites(
      [2, 1].map((id) => ({ contentId: idOf(library, 'a', id), playlistId: 'a' })),
    );
    library.dbAddRecentItem(idOf(library, 'a', 2), 'a');
    // Index 1 is category 2, which leaves only category 1 shown.
    library.dbUpdateCategoryVisibility([library.dbGetAllCategories('a', 'movies')[1].id], true);
    const kept = () => ({
      favorites: library.dbGetFavorites('a').map(({ title, backdrop_url }) => [title, backdrop_url]),
      recent: library.dbGetRecentItems('a').map(({ title }) => title),
      shown: library.dbGetCategories('a', 'movies').map(({ xtream_id }) => xtream_id),
    });
    const before = kept();
    expect(before).toMatchObject({
      favorites: [
        ['Film 2', 'http://img.example/2'],
        ['Film 1', expect.anything()],
      ],
      recent: ['Film 2'],
      shown: [1],
    });
    // Film 2 is missing from this list, so its favourite and recent entry are no longer shown.
    save(1);
    expect(kept()).toMatchObject({ favorites: [['Film 1', expect.anything()]], recent: [] });
    // Nothing is marked again here: order, picture, recent entry and hidden category must come
    // back with the numbers alone.
    save(1, 2);
    expect(kept()).toEqual(before);
  });

  it('forgets what was learned of titles when another server gives them its numbers', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // Imports the same film from the given server, then reads which TMDB id it has afterwards.
    const details = (server: string) => {
      library.importXtream('a', [], [film(1)], server, 'movie');
      return titlesOf(library, 'a', 'movie')[0].tmdb_id;
    };
    details(SERVER);
    library.dbSetContentMetadataIfMissing(idOf(library, 'a', 1), { tmdbId: 42 });
    // The calls run from left to right, so the order matters: the same server keeps 42 first, then
    // the other one loses it.
    expect([details(SERVER), details('http://other.example.org')]).toEqual([42, undefined]);
  });

  it('is wanted anew when the account goes to another server, whose titles have the same numbers', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.importXtream('a', [category(1, 'Drama')], [film(1, 'Old')], SERVER, 'movie');
    library.dbAddFavorite(idOf(library, 'a', 1), 'a');
    const kept = () => [
      titlesOf(library, 'a', 'movie').length,
      library.dbGetCategories('a', 'movies').length,
      library.dbGetFavorites('a').length,
      library.dbGetAppState('xtream-import-status:a:movie'),
    ];
    // Another user name on the same server leaves the catalogue alone; only the new address below
    // empties it and clears the import's status.
    library.dbUpsertAppPlaylist({ _id: 'a', username: 'another' });
    expect(kept()).toEqual([1, 1, 1, 'completed']);
    library.dbUpsertAppPlaylist({ _id: 'a', serverUrl: 'http://other.example.org' });
    expect(kept()).toEqual([0, 0, 0, null]);
    library.importXtream('a', [], [film(1, 'New')], 'http://other.example.org', 'movie');
    // The favourite was out of sight, not deleted: it belongs to number 1 and returns with the new
    // server's title of that number.
    expect(library.dbGetFavorites('a')).toMatchObject([{ title: 'New' }]);
  });

  it('finds a title in each of its categories, and locked by any of them', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // Two ways in which a provider puts a film into several categories: the same number listed
    // again with another category, and one entry with a list of them.
    const twice = [film(1, 'Twice'), film(1, 'Twice', { category_id: '2' })];
    const listed = film(3, 'Listed', { category_id: null, category_ids: [3, 2] });
    library.importXtream(
      'a',
      [1, 2, 3].map((id) => category(id)),
      [...twice, film(2), listed],
      SERVER,
      'movie',
    );
    // Four entries become three rows. The first category is the title's own and the rest go here,
    // so `[3, 2]` leaves `[2]`.
    expect(titlesOf(library, 'a', 'movie').map((row) => row.more_categories)).toEqual([[2], undefined, [2]]);

    // Locks the category with the provider's number 2, which is only the second category of both
    // 'Twice' and 'Listed'.
    const locks = { version: 1, playlists: { a: { xtream: { movies: [2] } } } } as const;
    library.dbSetParentalLockState({ active: true, locks: structuredClone(locks) as never });
    const shown = () =>
      library.dbGetContentPart('a', 'movie', { after: -1, positions: 10 }).map(({ title }) => title);
    expect(shown()).toEqual(['Film 2']);
    // All three titles contain an 'i', so a single hit shows that the lock holds in the search
    // too.
    expect(library.dbSearchContent('a', 'i', ['movie'], false, { offset: 0, limit: 9 })).toHaveLength(1);
    // Now the film is listed only in its first category, so the lock on 2 no longer reaches it.
    library.importXtream('a', [], [film(1, 'Twice')], SERVER, 'movie');
    expect(shown()).toEqual(['Twice']);
  });

  it('takes names as they are meant, and leaves out categories that nobody could choose', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    // Nobody could choose an entry that is null or has no name, so both are left out. The number
    // 2024 is a usable name and becomes text, and HTML entities are decoded: `&amp;` to `&`,
    // `&#039;` to an apostrophe.
    const categories = [null, category(1, 'Tom &amp; Jerry&#039;s'), { category_id: 2, category_name: 2024 }];
    const unnamed = { category_id: '3', category_name: null };
    library.importXtream('a', [...categories, unnamed], [film(1, 'A &lt; &amp;c')], SERVER, 'movie');
    expect(library.dbGetCategories('a', 'movies').map(({ name }) => name)).toEqual(["Tom & Jerry's", '2024']);
    expect(titlesOf(library, 'a', 'movie')[0].title).toBe('A < &c');
  });
});
