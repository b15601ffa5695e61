import { effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';
import { HistoryEntry } from '~/navigation/history-entry';
import { enteredLiveCategory } from '~/navigation/live-category-entry';
import { XtreamStore } from '../store/xtream.store';

/** Keeps the category of the live page in the browser's history, since its address does not name one. */
export function keepChosenCategory(): void {
  const store = inject(XtreamStore);
  const entry = inject(HistoryEntry);
  const router = inject(Router);
  effect(() => {
    // Until a navigation has ended, the entry may be that of another page.
    if (store.selectedContentType() !== 'live' || router.currentNavigation()) return;
    const liveCategory = store.selectedCategoryId()?.toString();
    if (enteredLiveCategory(entry) !== (liveCategory ?? null))
      untracked(() => entry.replace({ liveCategory }));
  });
  effect(() => {
    // It has been locked or hidden meanwhile.
    const isGone = store.contentLoadStateByType().live === 'ready' && !store.getSelectedCategory();
    if (isGone) untracked(() => store.setSelectedCategory(null));
  });
  // The link to the page leads to all channels, though the router sees the same address.
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationSkipped && router.currentNavigation()?.trigger === 'imperative')
      store.setSelectedCategory(null);
  });
}
