/*
 * Filters a list by a search term and then sorts what is left, reading names and dates through the
 * given getters.
 */
import { normalizeSearchText } from '~common/text/plain-text';
import { type DatedListOrder, sortDatedList } from '~/core/sort-choice';

export function filterAndSortFavorites<Item>(
  items: readonly Item[],
  options: {
    searchTerm?: string;
    /** Without one the order stays. */
    sortMode?: DatedListOrder | null;
    getName: (item: Item) => string;
    getAddedAt: (item: Item) => string | undefined;
  },
): Item[] {
  const { searchTerm = '', sortMode, getName, getAddedAt } = options;
  // A blank term becomes empty, which every name includes, so nothing is filtered out. Missing or
  // unreadable dates sort as time 0.
  const term = normalizeSearchText(searchTerm.trim());
  return sortDatedList(
    items.filter((item) => normalizeSearchText(getName(item)).includes(term)),
    sortMode ?? 'custom',
    { nameOf: getName, timeOf: (item) => Date.parse(getAddedAt(item) ?? '') || 0 },
  );
}
