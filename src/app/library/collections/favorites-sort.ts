import { normalizeSearchText } from '~common/text/plain-text';
import { nameOrder } from '~/core/locale/formats';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

const STORAGE_KEY = 'favorites-channel-sort-mode';

const LABEL_KEYS = {
  custom: 'WORKSPACE.SORT_CUSTOM',
  'name-asc': 'WORKSPACE.SORT_NAME_ASC',
  'name-desc': 'WORKSPACE.SORT_NAME_DESC',
  'date-desc': 'WORKSPACE.SORT_DATE_DESC',
} as const;
export type FavoritesSortMode = keyof typeof LABEL_KEYS;

/** The order that the user gave them. */
export const DEFAULT_FAVORITES_SORT_MODE: FavoritesSortMode = 'custom';

export function readFavoritesSortMode(): FavoritesSortMode {
  const stored = readLocalText(STORAGE_KEY);
  return stored !== null && Object.hasOwn(LABEL_KEYS, stored)
    ? (stored as FavoritesSortMode)
    : DEFAULT_FAVORITES_SORT_MODE;
}

export function saveFavoritesSortMode(mode: FavoritesSortMode): void {
  writeLocalText(STORAGE_KEY, mode);
}

export function favoritesSortLabelKey(mode: FavoritesSortMode): string {
  return LABEL_KEYS[mode];
}

export function filterAndSortFavorites<Item>(
  items: readonly Item[],
  options: {
    searchTerm?: string;
    /** Without one the order stays. */
    sortMode?: FavoritesSortMode | null;
    getName: (item: Item) => string;
    getAddedAt: (item: Item) => string | undefined;
  },
): Item[] {
  const { searchTerm = '', sortMode, getName, getAddedAt } = options;
  const term = normalizeSearchText(searchTerm.trim());
  const found = items.filter((item) => normalizeSearchText(getName(item)).includes(term));
  const compare = nameOrder();
  const timeOf = (item: Item): number => Date.parse(getAddedAt(item) ?? '') || 0;
  switch (sortMode) {
    case 'name-asc':
      return found.sort((a, b) => compare(getName(a), getName(b)));
    case 'name-desc':
      return found.sort((a, b) => compare(getName(b), getName(a)));
    case 'date-desc':
      return found.sort((a, b) => timeOf(b) - timeOf(a));
    default:
      return found;
  }
}
