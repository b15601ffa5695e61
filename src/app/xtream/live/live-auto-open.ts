/*
 * Tells the shared arrival logic how to find and open a channel of this account, and shows its
 * category before it plays.
 */
import { inject } from '@angular/core';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import { openOnArrival } from '~/player/live/open-on-arrival';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelSwitch } from './channel-switch';
import { XtreamLiveChannels } from './live-channels';

/** Of the open account. */
export function openArrivingChannel(): void {
  const [store, entry] = [inject(XtreamStore), inject(HistoryEntry)];
  const [channels, switcher] = [inject(XtreamLiveChannels), inject(XtreamChannelSwitch)];
  openOnArrival({
    // Null while another type of content is selected, so no live channel is looked up for that
    // page.
    sourceId: () => (store.selectedContentType() === 'live' ? store.playlistId() : null),
    // The id arrives as text, while the map has numbers for keys: "3" finds channel 3.
    find: (id) => channels.accessible().get(Number(id)),
    // During an import the list can be ready and still lack channels.
    isComplete: () => store.contentLoadStateByType().live === 'ready' && !store.isImporting(),
    place: () => `${store.selectedCategoryId()} ${channels.searchTerm()}`,
    open: (channel) => {
      showLiveCategory(entry, store, channel.category_id, true);
      switcher.play(channel, undefined, true);
    },
  });
}
