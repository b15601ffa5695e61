import { Injectable } from '@angular/core';
import { nameOrder } from '~/core/locale/formats';
import { BY_NAME, SortChoice } from '~/core/sort-choice';

/** `server` is the order in which the provider lists them. */
export type CategorySortMode = 'server' | 'name-asc' | 'name-desc';

/** The order of categories, one for all sources. */
@Injectable({ providedIn: 'root' })
export class CategorySortService extends SortChoice<CategorySortMode> {
  constructor() {
    super('workspace-category-sort-mode', [
      { mode: 'server', labelKey: 'WORKSPACE.SORT_SERVER', icon: 'dns' },
      ...BY_NAME,
    ]);
  }
}

/** Pinned entries stay in front, in their own order. */
export function sortByWorkspaceCategoryMode<T>(
  list: readonly T[],
  mode: CategorySortMode,
  label: (entry: T) => string,
  pinned: (entry: T) => boolean = () => false,
): readonly T[] {
  if (mode === 'server') return list;
  const direction = mode === 'name-asc' ? 1 : -1;
  const compare = nameOrder();
  const named = list.map((entry) => ({ entry, name: label(entry).trim(), isPinned: pinned(entry) }));
  return named
    .sort((a, b) =>
      a.isPinned || b.isPinned
        ? Number(b.isPinned) - Number(a.isPinned)
        : direction * compare(a.name, b.name),
    )
    .map(({ entry }) => entry);
}
