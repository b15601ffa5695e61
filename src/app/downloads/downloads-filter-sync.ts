import { effect, type Signal, untracked } from '@angular/core';
import type { ActivatedRoute, Router } from '@angular/router';
import type { CollectionCategoryContextService } from '~/navigation/collection-categories.service';
import { type DownloadsFilter, normalizeDownloadsFilter } from './listing/downloads-filter';

/**
 * The address has the filter. What is chosen in the side panel or on the page goes there, and comes back from there:
 * so the later of two quick clicks counts.
 */
export function syncDownloadsFilter(
  context: CollectionCategoryContextService,
  routeFilter: Signal<DownloadsFilter>,
  router: Router,
  route: ActivatedRoute,
): void {
  /** What was sent to the address and is not there yet. */
  let sent: DownloadsFilter | null = null;
  effect(() => {
    const filter = routeFilter();
    if (sent !== null && filter !== sent) return;
    sent = null;
    untracked(() => context.setCategoryId(filter));
  });
  effect(() => {
    const filter = normalizeDownloadsFilter(context.selectedCategoryId());
    if (filter === untracked(routeFilter) && sent === null) return;
    sent = filter;
    void router.navigate([], {
      relativeTo: route,
      queryParams: { filter: filter === 'all' ? null : filter },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  });
}
