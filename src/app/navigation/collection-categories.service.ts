import { computed, inject, Injectable, signal } from '@angular/core';
import { Router } from '@angular/router';

/** A kind of entries to choose from, in the form of a portal's category. */
export interface CollectionCategory {
  category_id: string;
  category_name: string;
  count: number;
}

const ALL = 'all';

/** The kinds of entries that a page lists. Page and side panel choose one of them in the address. */
@Injectable({ providedIn: 'root' })
export class CollectionCategories {
  private readonly router = inject(Router);
  /** Empty while there is no such page. */
  readonly shown = signal<readonly CollectionCategory[]>([]);
  readonly chosenId = computed(() => {
    this.router.lastSuccessfulNavigation();
    return this.router.parseUrl(this.router.url).queryParamMap.get('filter') ?? ALL;
  });

  choose(id: string): void {
    void this.router.navigate([], {
      queryParams: { filter: id === ALL ? null : id },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }
}
