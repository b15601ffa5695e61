import { effect, inject, untracked } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { HistoryEntry } from '~/navigation/history-entry';
import { followLiveCategory, showLiveCategory } from '~/navigation/live-category-entry';
import { XtreamStore } from '../store/xtream.store';
import { XtreamLiveChannels } from './live-channels';
import { XtreamWatchedChannel } from './watched-channel';

/** Shows the category that the browser's history has, unless the address names one. */
export function keepChosenCategory(): void {
  const [store, entry, live] = [inject(XtreamStore), inject(HistoryEntry), inject(XtreamWatchedChannel)];
  const channels = inject(XtreamLiveChannels);
  const route = inject(ActivatedRoute);
  followLiveCategory((category) => {
    if (route.firstChild?.snapshot.paramMap.has('categoryId')) return;
    if (!category) live.stop();
    store.setSelectedCategory(category);
  });
  effect(() => {
    // It has been locked or hidden meanwhile, or the provider has sorted its channels anew.
    const isGone = store.contentLoadStateByType().live === 'ready' && !store.getSelectedCategory();
    if (!isGone) return;
    untracked(() => {
      const watched = channels.accessible().get(live.channel()?.xtream_id ?? NaN);
      showLiveCategory(entry, store, watched?.category_id);
    });
  });
}
