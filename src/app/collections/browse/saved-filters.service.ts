/*
 * Keeps the facet selections that the user has saved in a signal that mirrors one entry of local
 * storage. Saving and removing build a new array and hand it to one private step, which sets the
 * signal and writes the entry. At the start, and when a storage event names the same key, the
 * signal is filled from the entry again, without the rows that don't have the expected shape.
 */
import { DestroyRef, inject, Injectable, signal } from '@angular/core';
import { FACET_KINDS, type FacetSelection } from '~common/channel-facets';
import { readLocalJson, writeLocalJson } from '~/core/storage/local-storage';

/** A choice of facets that the start page offers. */
export interface SavedFilter {
  id: string;
  /** Its values, as "English · Sports". */
  label: string;
  selection: FacetSelection;
  /** In milliseconds. */
  createdAt: number;
}

const KEY = 'tivox-saved-filters-v1';

@Injectable({ providedIn: 'root' })
export class SavedFiltersService {
  private readonly filters = signal(readFilters());
  /** Newest first. */
  readonly all = this.filters.asReadonly();

  constructor() {
    // Another window has saved or removed a row.
    const onStorage = ({ key }: StorageEvent): void => {
      if (key === KEY) this.filters.set(readFilters());
    };
    addEventListener('storage', onStorage);
    inject(DestroyRef).onDestroy(() => removeEventListener('storage', onStorage));
  }

  get(id: string): SavedFilter | undefined {
    return this.filters().find((filter) => filter.id === id);
  }

  find(selection: FacetSelection): SavedFilter | undefined {
    // Goes through all kinds, not just those that are set: a filter for English and Sports is not
    // found by English alone. A kind that is missing on both sides counts as equal.
    return this.filters().find((filter) =>
      FACET_KINDS.every((kind) => filter.selection[kind] === selection[kind]),
    );
  }

  save(selection: FacetSelection): SavedFilter {
    const createdAt = Date.now();
    const filter: SavedFilter = {
      // Pages served over plain http have no random ids.
      id: crypto.randomUUID?.() ?? `sf-${createdAt}-${Math.random().toString(36).slice(2, 10)}`,
      label: FACET_KINDS.flatMap((kind) => selection[kind] ?? []).join(' · '),
      selection: { ...selection },
      createdAt,
    };
    this.store([filter, ...this.filters()]);
    return filter;
  }

  remove(id: string): void {
    this.store(this.filters().filter((filter) => filter.id !== id));
  }

  private store(filters: SavedFilter[]): void {
    // Browsers send no storage event to the window that writes, so the signal is set here as well.
    this.filters.set(filters);
    writeLocalJson(KEY, filters);
  }
}

function readFilters(): SavedFilter[] {
  const stored = readLocalJson(KEY);
  return Array.isArray(stored) ? stored.filter(isSavedFilter) : [];
}

function isSavedFilter(value: unknown): value is SavedFilter {
  // Null and undefined become an empty object, which then fails the checks instead of throwing
  // here.
  const { id, label, selection, createdAt } = (value ?? {}) as Partial<Record<keyof SavedFilter, unknown>>;
  return (
    typeof id === 'string' &&
    typeof label === 'string' &&
    typeof selection === 'object' &&
    selection !== null &&
    typeof createdAt === 'number'
  );
}
