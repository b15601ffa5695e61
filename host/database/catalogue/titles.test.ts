/*
 * Checks title lookup by name and by film, both against one small library in which two sources
 * hold the same films under differently written names. Each test fills a fresh library, so the
 * last one can overwrite stored names without disturbing the others.
 */
import { describe, expect, it } from 'vitest';
import { addXtream, category, film, newLibrary } from '../test-library.ts';

function filledLibrary() {
  const library = newLibrary();
  for (const id of ['a', 'b', 'c']) addXtream(library, id, `Source ${id}`);
  library.saveCategories('a', [category(1, 'EN | Films')], 'movies');
  library.saveTitles(
    'a',
    [
      film(1, 'EN - Dune 2021'),
      film(2, 'Blade Runner 2049'),
      { ...film(3, 'Heat (1995)'), more_categories: [2, 7] },
      film(4, 'Dune (1984)'),
    ],
    'movie',
  );
  // Ids count only within their source: 3 is `Heat (1995)` in `a` but `Dune 1984` here.
  library.saveTitles(
    'b',
    [film(1, 'Dune'), film(2, 'Blade Runner'), film(3, 'Dune 1984'), film(4, 'HEAT 4K')],
    'movie',
  );
  return library;
}

describe('the same title in several sources', () => {
  it('is found with and without the year in it', () => {
    // The second `Dune` adds no rows, because the names go through a `Set` first.
    const matches = filledLibrary().dbMatchTitles(['Dune', 'Blade Runner 2049', 'Nothing', '', 'Dune']);
    expect(
      matches.map((match) => [match.queryTitle, match.playlistId, match.xtreamId, match.trailingYear]),
    ).toEqual([
      ['Dune', 'a', 1, 2021],
      ['Dune', 'a', 4, 1984],
      ['Dune', 'b', 1, null],
      ['Dune', 'b', 3, 1984],
      ['Blade Runner 2049', 'a', 2, null],
    ]);
    expect(matches[0]).toMatchObject({ playlistName: 'Source a', type: 'movie', providerCategoryId: 1 });
    expect(matches[0].categoryId).toBeGreaterThan(1_000_000_000);
  });

  it('is found with all categories by which it may be locked', () => {
    expect(filledLibrary().dbMatchTitles(['Heat'])[0]).toMatchObject({
      providerCategoryId: 1,
      moreCategoryIds: [2, 7],
    });
  });

  // Exact copies come first, each group in order of source and row. With 2021 wanted, `b 1` fits
  // because it names no year, while both films of 1984 drop out. A year in brackets doesn't spoil
  // an exact match, but a bare one does: without a year, `a 4` is exact and `b 3` fuzzy.
  it.each([
    [{ title: 'Dune', year: 2021 }, ['b 1 exact', 'a 1 fuzzy']],
    [{ title: 'Dune 2021', year: 2021 }, ['a 1 exact', 'b 1 fuzzy']],
    [{ title: 'Dune', year: null }, ['a 4 exact', 'b 1 exact', 'a 1 fuzzy', 'b 3 fuzzy']],
    [{ title: 'Blade Runner 2049', year: 2017 }, ['a 2 exact']],
    [{ title: 'Heat', year: 1995 }, ['a 3 exact', 'b 4 exact']],
  ])('gives the copies of %j', (film, copies) => {
    const query = { ...film, excludePlaylistId: 'c', keepContentId: null };
    const found = filledLibrary().dbFindTitleSources(query);
    expect(found.map((copy) => `${copy.playlistId} ${copy.xtreamId} ${copy.matchConfidence}`)).toEqual(
      copies,
    );
  });

  it('keeps one copy of the source on screen when asked to', () => {
    // Source `b` is excluded except for its title 3, so its exact copy 1 is missing from the
    // answer.
    const query = { title: 'Dune', year: null, excludePlaylistId: 'b', keepContentId: 3 };
    const found = filledLibrary().dbFindTitleSources(query);
    expect(found.map(({ playlistId, xtreamId, year }) => [playlistId, xtreamId, year])).toEqual([
      ['a', 4, 1984],
      ['a', 1, 2021],
      ['b', 3, 1984],
    ]);
    expect(found[1]).toMatchObject({ title: 'EN - Dune 2021', categoryNames: ['EN | Films'] });
  });

  it('is found as before once an update names titles in another way', () => {
    const library = filledLibrary();
    const find = () => library.dbMatchTitles(['Dune']);
    const before = find();
    library.renewTitleColumns();
    library.database.run`UPDATE content SET title_base = 'other', title_year = NULL`;
    // Does nothing, as the version noted by the first call still fits; the wrong names stay until
    // that note is deleted below.
    library.renewTitleColumns();
    expect(find()).toEqual([]);
    library.database.run`DELETE FROM host_values`;
    library.renewTitleColumns();
    expect(find()).toEqual(before);
  });
});
