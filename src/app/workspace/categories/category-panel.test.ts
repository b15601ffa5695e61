/*
 * Checks that filtering ignores case, outer spaces and the way an accent is encoded, but not the
 * accent itself, and how the order treats the list of all.
 */
import { expect, it } from 'vitest';
import type { CategorySortMode } from '~/navigation/category-sort.service';
import { filterAndSortCategories } from './category-panel';

/**
 * Labels sit in category_name or name, and the last record has neither; by name, 9 comes before
 * 10.
 */
const CATEGORIES = [
  { category_id: '7', category_name: 'Séries 10' },
  { category_id: '3', category_name: '', name: 'séries 9' },
  { category_id: '*', category_name: 'Tout (séries)' },
  { id: 5, name: 'News' },
  { id: 6 },
];

it.each<[string, CategorySortMode, string]>([
  ['', 'server', '7 3 * 5 6'],
  [' SE\u0301RIES ', 'server', '7 3 *'],
  ['series', 'server', ''],
  ['séries', 'name-asc', '* 3 7'],
  ['séries', 'name-desc', '* 7 3'],
])('"%s" in the order %s finds %s', (term, mode, ids) => {
  const found = filterAndSortCategories(CATEGORIES, { term, mode });
  expect(found.map(({ category_id, id }) => category_id ?? id).join(' ')).toBe(ids);
});
