/*
 * Runs one small list through each sort mode and a search, and compares the names that are left in
 * order.
 */
import { expect, it } from 'vitest';
import type { DatedListOrder } from '~/core/sort-choice';
import { filterAndSortFavorites } from './favorites-sort';

/**
 * The date '?' can't be parsed and counts as 0, which puts 'kanal 9' last under 'date-desc'. By
 * name, 9 comes before 10.
 */
const items = [
  { name: 'Kanal 10', added: '2026-01-02' },
  { name: 'kanal 9', added: '?' },
  { name: 'Été', added: '2026-01-03' },
];

it.each<[DatedListOrder | null, string, string[]]>([
  ['custom', '', ['Kanal 10', 'kanal 9', 'Été']],
  [null, ' KANAL', ['Kanal 10', 'kanal 9']],
  ['name-asc', '', ['Été', 'kanal 9', 'Kanal 10']],
  ['name-desc', '', ['Kanal 10', 'kanal 9', 'Été']],
  ['date-desc', '', ['Été', 'Kanal 10', 'kanal 9']],
])('sorts by %s and searches for %j', (sortMode, searchTerm, names) => {
  const options = { searchTerm, sortMode, getName: (item: { name: string }) => item.name };
  const sorted = filterAndSortFavorites(items, { ...options, getAddedAt: ({ added }) => added });
  expect(sorted.map(({ name }) => name)).toEqual(names);
});
