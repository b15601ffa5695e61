/*
 * Checks both halves of finding a title by name: which searches a query leads to, and which result
 * is then chosen.
 */
import { describe, expect, it } from 'vitest';
import { chooseTmdbTitle, type TitleQuery, titleSearches } from './tmdb-title-choice';

// The Matrix 1999 has no year of its own, so 1999 may be the year or part of the name, and both
// are tried. For Blade Runner 2049 of 2017, the number is too far from the year and stays in the
// name. Repeated and empty searches are dropped.
it.each<[TitleQuery, [string, number | null][]]>([
  [
    { title: 'EN - Heat (1995) [4K]', year: 1995 },
    [
      ['Heat', 1995],
      ['Heat', null],
    ],
  ],
  [
    { title: 'The Matrix 1999', originalTitle: 'The Matrix 1999' },
    [
      ['The Matrix', 1999],
      ['The Matrix 1999', null],
      ['The Matrix', null],
    ],
  ],
  [
    { title: 'Blade Runner 2049', originalTitle: '', year: 2017 },
    [
      ['Blade Runner 2049', 2017],
      ['Blade Runner 2049', null],
    ],
  ],
  [{ title: '1917' }, [['1917', null]]],
  [{ title: null, originalTitle: ' ' }, []],
])('searches for %j', (query, searches) => {
  expect(titleSearches(query).map(({ text, year }) => [text, year])).toEqual(searches);
});

describe('chooseTmdbTitle', () => {
  const results = [
    { id: 1, title: 'Blade Runner', release_date: '1982-06-25' },
    { id: 2, title: 'Blade Runner 2049', release_date: '2017-10-04' },
    { id: 3, title: 'Der Pate', original_title: 'The Godfather', release_date: '1972-03-14' },
    { id: 4, name: 'Dark', first_air_date: '2016-01-01' },
    { id: 5, name: 'Dark', first_air_date: '2017-12-01' },
  ];

  // A year may be off by one, so 1983 finds the film of 1982 but 2017 does not. Of the two called
  // Dark, 2017 prefers the exact year over 2016; without a year, the first result wins.
  it.each<[TitleQuery, number | undefined]>([
    [{ title: 'BLADE RUNNER 2049' }, 2],
    // Callers take the year off the name.
    [{ title: 'Blade Runner 2049', year: 2049 }, 2],
    [{ title: 'Blade Runner 1982' }, 1],
    [{ title: 'Blade Runner', year: 1983 }, 1],
    [{ title: 'Blade Runner', year: 2017 }, undefined],
    [{ title: 'Il padrino', originalTitle: 'The Godfather', year: 1972 }, 3],
    [{ title: 'Dark', year: 2017 }, 5],
    [{ title: 'Dark' }, 4],
    [{ title: '' }, undefined],
  ])('finds %j', (query, id) => expect(chooseTmdbTitle(query, results)?.id).toBe(id));
});
