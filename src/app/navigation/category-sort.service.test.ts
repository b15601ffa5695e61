/*
 * Checks that pinned categories lead in both directions by name, and that the provider's order is
 * left alone.
 */
import { expect, it } from 'vitest';
import { sortByWorkspaceCategoryMode } from './category-sort.service';

// Numbers sort by value: ` sport 2` comes before `Sport 10` despite its leading space.
it.each([
  ['server', ['Sport 10', 'All', ' sport 2', 'Ärzte', 'Zoo']],
  ['name-asc', ['All', 'Ärzte', ' sport 2', 'Sport 10', 'Zoo']],
  ['name-desc', ['All', 'Zoo', 'Sport 10', ' sport 2', 'Ärzte']],
] as const)('in the order %s categories are listed as %j', (mode, expected) => {
  const categories = ['Sport 10', 'All', ' sport 2', 'Ärzte', 'Zoo'];
  const sorted = sortByWorkspaceCategoryMode(
    categories,
    mode,
    (name) => name,
    (name) => name === 'All',
  );
  expect(sorted).toEqual(expected);
});
