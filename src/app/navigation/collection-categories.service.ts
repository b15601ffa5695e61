import { Injectable, signal } from '@angular/core';

/** A kind of entries to choose from in the side panel, in the form of a portal's category. */
export interface CollectionCategory {
  id: number;
  category_id: string;
  category_name: string;
  count: number;
  parent_id: 0;
}

interface CollectionCategoryOptions {
  /** Translated. */
  labels: Record<'all' | 'movie' | 'live' | 'series', string>;
  counts: Partial<Record<'all' | 'movie' | 'live' | 'series', number>>;
  includeLive?: boolean;
  liveCategoryId?: string;
}

const ALL = 'all';

/** The kinds of entries that the current page shows, and the one chosen in the side panel. */
@Injectable({ providedIn: 'root' })
export class CollectionCategoryContextService {
  private readonly published = signal<CollectionCategory[]>([]);
  private readonly selected = signal(ALL);
  readonly categories = this.published.asReadonly();
  readonly selectedCategoryId = this.selected.asReadonly();

  setCategories(categories: CollectionCategory[]): void {
    this.published.set(categories);
  }

  setCategoryId(id: string): void {
    this.selected.set(id);
  }

  reset(): void {
    this.published.set([]);
    this.selected.set(ALL);
  }
}

export function buildCollectionCategories({
  labels,
  counts,
  includeLive = false,
  liveCategoryId = 'live',
}: CollectionCategoryOptions): CollectionCategory[] {
  const kinds = includeLive
    ? (['all', 'movie', 'live', 'series'] as const)
    : (['all', 'movie', 'series'] as const);
  return kinds.map((kind, at) => ({
    id: at + 1,
    category_id: kind === 'live' ? liveCategoryId : kind,
    category_name: labels[kind],
    count: counts[kind] ?? 0,
    parent_id: 0,
  }));
}
