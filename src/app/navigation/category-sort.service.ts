import { Injectable, signal } from '@angular/core';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';

/** `server` is the order in which the provider lists them. */
export type CategorySortMode = 'server' | 'name-asc' | 'name-desc';

const KEY = 'workspace-category-sort-mode';
const MODES: CategorySortMode[] = ['server', 'name-asc', 'name-desc'];
const COLLATOR = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' });

/** The order of categories, one for all sources. */
@Injectable({ providedIn: 'root' })
export class CategorySortService {
  private readonly chosen = signal(MODES.find((mode) => mode === readLocalText(KEY)) ?? 'server');
  readonly mode = this.chosen.asReadonly();

  setMode(mode: CategorySortMode): void {
    this.chosen.set(mode);
    writeLocalText(KEY, mode);
  }
}

/** Pinned entries stay in front, in their own order. */
export function sortByWorkspaceCategoryMode<T>(
  list: T[],
  mode: CategorySortMode,
  label: (entry: T) => string,
  pinned: (entry: T) => boolean = () => false,
): T[] {
  if (mode === 'server') return list;
  const direction = mode === 'name-asc' ? 1 : -1;
  const named = list.map((entry) => ({ entry, name: label(entry).trim(), isPinned: pinned(entry) }));
  return named
    .sort((a, b) =>
      a.isPinned || b.isPinned
        ? Number(b.isPinned) - Number(a.isPinned)
        : direction * COLLATOR.compare(a.name, b.name),
    )
    .map(({ entry }) => entry);
}
