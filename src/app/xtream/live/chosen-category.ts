import { effect, inject, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationSkipped, Router } from '@angular/router';
import { HistoryEntry } from '~/navigation/history-entry';
import { enteredLiveCategory, followLiveCategory } from '~/navigation/live-category-entry';
import { XtreamStore } from '../store/xtream.store';
import { XtreamWatchedChannel } from './watched-channel';

/** Keeps the category of the live page in the browser's history, since its address does not name one. */
export function keepChosenCategory(): void {
  const store = inject(XtreamStore);
  const entry = inject(HistoryEntry);
  const router = inject(Router);
  const live = inject(XtreamWatchedChannel);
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
  followLiveCategory((category) => {
    if (!category) live.stop();
    store.setSelectedCategory(category);
  });
  // The link to the page leads to all channels, though the router sees the same address.
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationSkipped && router.currentNavigation()?.trigger === 'imperative')
      store.setSelectedCategory(null);
  });
}
