import { Injectable, signal } from '@angular/core';
import { nameOrder } from '~/core/locale/formats';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

/** `server` is the order in which the provider lists them. */
export type CategorySortMode = 'server' | 'name-asc' | 'name-desc';

const KEY = 'workspace-category-sort-mode';
const MODES: CategorySortMode[] = ['server', 'name-asc', 'name-desc'];

/** The order of categories, one for all sources. */
@Injectable({ providedIn: 'root' })
export class CategorySortService {
  private readonly chosen = signal(readSortMode(KEY));
  readonly mode = this.chosen.asReadonly();

  setMode(mode: CategorySortMode): void {
    this.chosen.set(mode);
    writeLocalText(KEY, mode);
  }
}

/** The order stored under the key. */
export function readSortMode(key: string): CategorySortMode {
  return MODES.find((mode) => mode === readLocalText(key)) ?? 'server';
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
