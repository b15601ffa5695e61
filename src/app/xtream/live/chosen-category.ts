import { effect, inject, untracked } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { HistoryEntry } from '~/navigation/history-entry';
import { followLiveCategory, showLiveCategory } from '~/navigation/live-category-entry';
import { XtreamStore } from '../store/xtream.store';
import { XtreamWatchedChannel } from './watched-channel';

/** Shows the category that the browser's history has, unless the address names one. */
export function keepChosenCategory(): void {
  const [store, entry, live] = [inject(XtreamStore), inject(HistoryEntry), inject(XtreamWatchedChannel)];
  const route = inject(ActivatedRoute);
  followLiveCategory((category) => {
    if (route.firstChild?.snapshot.paramMap.has('categoryId')) return;
    if (!category) live.stop();
    store.setSelectedCategory(category);
  });
  effect(() => {
    // It has been locked or hidden meanwhile.
    const isGone = store.contentLoadStateByType().live === 'ready' && !store.getSelectedCategory();
    if (isGone) untracked(() => showLiveCategory(entry, store, null));
  });
}
