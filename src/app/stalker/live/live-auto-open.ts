/*
 * Opens the channel that another page hands over or that was watched last, as soon as the
 * television lists of the open portal hold it, and shows its category instead if the channel is
 * missing.
 */
import { inject } from '@angular/core';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import { openOnArrival } from '~/player/live/open-on-arrival';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerChannelSwitch } from './channel-switch';
import { StalkerLiveChannels } from './live-channels';

/** Of the open portal, whose list may take minutes to come. */
export function openArrivingChannel(): void {
  const [store, entry] = [inject(StalkerStore), inject(HistoryEntry)];
  const [channels, switcher] = [inject(StalkerLiveChannels), inject(StalkerChannelSwitch)];
  openOnArrival({
    sourceId: () => (store.selectedContentType() === 'itv' ? store.currentPlaylist()?._id : null),
    find: (id) => channels.find(id),
    // A portal that can't send the full list counts as complete too, so that a missing channel can
    // be given up there as well.
    isComplete: () => store.itvFullListActive() || store.itvFullListUnsupported(),
    place: () => `${store.selectedCategoryId()} ${channels.searchTerm()}`,
    open: (channel) => switcher.open(channel),
    onMissing: ({ categoryId }) => {
      if (categoryId) showLiveCategory(entry, store, categoryId, true);
    },
  });
}
