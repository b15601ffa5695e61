/*
 * Pins down how catalogue lists are sorted and how titles are matched to the shown categories.
 * Small partial rows stand for the provider's data, with numbers given both as text and as
 * numbers.
 */
import { describe, expect, it } from 'vitest';
import type { CatalogSortMode, XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import { CatalogCategories, sortCatalogItems } from './catalog-list';

const film = (title: string, more: object = {}) =>
  ({ title, added: '', rating: '', ...more }) as XtreamContentRow;

describe('sortCatalogItems', () => {
  // The names tell number order and disregard of case from plain text order, in which "Film 10"
  // would come before "Film 9".
  const films = [
    film('Film 10', { added: '300', rating: '7.5' }),
    film('Film 9', { added: 100, info: { rating_imdb: 8.1 } }),
    film('film 2', { added: '200', rating: '0' }),
  ];

  // The film rated "0" is last in both directions: it counts as unrated and not as the lowest.
  it.each<[CatalogSortMode, string[]]>([
    ['date-desc', ['Film 10', 'film 2', 'Film 9']],
    ['date-asc', ['Film 9', 'film 2', 'Film 10']],
    ['name-asc', ['film 2', 'Film 9', 'Film 10']],
    ['name-desc', ['Film 10', 'Film 9', 'film 2']],
    ['rating-desc', ['Film 9', 'Film 10', 'film 2']],
    ['rating-asc', ['Film 10', 'Film 9', 'film 2']],
  ])('%s', (mode, expected) => {
    expect(sortCatalogItems(films, 'vod', mode).map(({ title }) => title)).toEqual(expected);
  });

  it('takes series by their last change, and leaves equal ones in their order', () => {
    const series = [
      film('a', { added: 9 }),
      film('b', { last_modified: '10', added: 1 }),
      film('c', { added: 9 }),
    ];
    expect(sortCatalogItems(series, 'series', 'date-desc').map(({ title }) => title)).toEqual([
      'b',
      'a',
      'c',
    ]);
  });
});

it('takes dates of any length', () => {
  // Sixteen digits each, from 1, 3 and 2 followed by 15 zeros.
  const films = [1, 3, 2].map((day) => film(`${day}`, { added: `${day}${'0'.repeat(15)}` }));
  expect(sortCatalogItems(films, 'vod', 'date-asc').map(({ title }) => title)).toEqual(['1', '2', '3']);
});

describe('CatalogCategories', () => {
  const rows = [
    { id: 101, xtream_id: 7 },
    { id: 102, xtream_id: 8 },
  ] as XtreamCategoryRow[];
  const categories = new CatalogCategories(rows);

  // A title is hidden only if it names a category and none of its categories is shown; category 0
  // names none. In the second case 7 leads to row 101 again, which is listed and counted once.
  it.each([
    ['in a shown category', { category_id: 101 }, [101], false],
    ['in two', { category_id: '101', more_categories: [8, 7] }, [101, 102], false],
    ['in a hidden one', { category_id: 103 }, [], true],
    ['in a hidden and a shown one', { category_id: 103, more_categories: [8] }, [102], false],
    ['in none', { category_id: 0 }, [], false],
  ])('%s', (_name, title, ids, isHidden) => {
    const row = film('', title);
    expect([categories.idsOf(row), categories.isHidden(row)]).toEqual([ids, isHidden]);
    expect([...categories.countIn([row])]).toEqual(ids.map((id) => [id, 1]));
    expect(categories.shownOf([row])).toEqual(isHidden ? [] : [row]);
  });
});
