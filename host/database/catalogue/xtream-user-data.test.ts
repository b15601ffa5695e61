/*
 * Follows favourites, recent items and hidden categories through a deletion and new import of a
 * source's catalogue. The first test empties the user's tables and relies on the returned copy;
 * the second ignores that copy and relies on the tables.
 */
import { describe, expect, it } from 'vitest';
import { addXtream, category, film, idOf, newLibrary } from '../test-library.ts';

describe('a refresh of the catalogue', () => {
  it('gives out what the user made of the old one, and takes it back as often as it comes', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1), category(2)], 'movies', [2]);
    library.saveTitles('a', [film(1), film(2)], 'movie');
    for (const id of [1, 2]) library.dbAddFavorite(idOf(library, 'a', id), 'a', `http://img.example/${id}`);
    library.dbReorderGlobalFavorites([{ contentId: idOf(library, 'a', 2), playlistId: 'a', position: 0 }]);
    library.dbAddRecentItem(idOf(library, 'a', 1), 'a');
    library.dbSetAppState('xtream-import-status:a:movie', 'completed');
    const lists = () => [library.dbGetFavorites('a'), library.dbGetRecentItems('a')];
    // Titles and categories may get new ids when they are stored again, so ids are left out of the
    // comparison.
    const withoutIds = () => lists().map((list) => list.map((item) => ({ ...item, id: 0, category_id: 0 })));
    const before = withoutIds();

    const parked = library.dbDeleteXtreamContent('a');
    expect(parked.hiddenCategories).toEqual([{ categoryType: 'movies', xtreamId: 2 }]);
    expect(parked.favorites).toHaveLength(2);
    // A null `backdropUrl` would fail here; `withoutNulls` removes such fields.
    expect(parked.recentlyViewed).toEqual([
      { contentType: 'movie', xtreamId: 1, viewedAt: expect.any(String) },
    ]);
    expect(library.dbHasContent('a', 'movie') || library.dbHasCategories('a', 'movies')).toBe(false);
    expect(library.dbGetAppState('xtream-import-status:a:movie')).toBeNull();

    // Deleting the catalogue leaves these tables filled, so they are emptied to make the parked
    // copy the only source.
    for (const table of ['favorites', 'recent_items']) library.database.execute(`DELETE FROM ${table}`);
    library.saveTitles('a', [film(1)], 'movie');
    // The second round must add nothing, which `INSERT OR IGNORE` sees to. Film 2 is restored as
    // well, but shows up only once its title is stored.
    for (const _ of [1, 2]) {
      library.dbRestoreXtreamUserData('a', parked.favorites, parked.recentlyViewed);
    }
    expect(lists().map((list) => list.length)).toEqual([1, 1]);
    library.saveTitles('a', [film(1), film(2)], 'movie');
    expect(withoutIds()).toEqual(before);
  });

  it('finds the user data also when the copy of the page is lost', () => {
    const library = newLibrary();
    addXtream(library, 'a');
    library.saveCategories('a', [category(1)], 'movies', [1]);
    library.saveTitles('a', [film(1)], 'movie');
    library.dbAddFavorite(idOf(library, 'a', 1), 'a');
    library.dbDeleteXtreamContent('a');
    // No hidden ids are passed this time, so the flag checked below can only come from what was
    // kept.
    library.saveCategories('a', [category(1)], 'movies');
    library.saveTitles('a', [film(1)], 'movie');
    expect(library.dbGetFavorites('a')).toHaveLength(1);
    expect(library.dbGetAllCategories('a', 'movies')[0].hidden).toBe(true);
  });
});
