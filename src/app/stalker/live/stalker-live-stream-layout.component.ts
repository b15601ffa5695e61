import { Component, computed, effect, inject, untracked } from '@angular/core';
import { HistoryEntry } from '~/navigation/history-entry';
import { followLiveCategory, showLiveCategory } from '~/navigation/live-category-entry';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { WatchedChannel } from '~/player/live/watched-channel';
import { LIVE_SOURCE, type LiveSource } from '~/portal/live/live-source';
import { LiveStreamLayoutComponent } from '~/portal/live/live-stream-layout.component';
import { ALL_CATEGORIES } from '../catalog/stalker-categories';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerChannelPreviews } from './channel-previews';
import { StalkerChannelRows } from './channel-rows';
import { StalkerChannelSwitch } from './channel-switch';
import { openArrivingChannel } from './live-auto-open';
import { StalkerWatchedChannel } from './watched-channel';
import { type StalkerLiveChannel, StalkerLiveChannels } from './live-channels';
import { StalkerLiveProgrammes } from './live-programmes';

/** The live page of a Stalker portal, for its channels and for its radio stations. */
@Component({
  selector: 'app-stalker-live-stream-layout',
  template: `<app-live-stream-layout />`,
  providers: [
    StalkerChannelPreviews,
    StalkerChannelRows,
    StalkerChannelSwitch,
    StalkerLiveChannels,
    StalkerLiveProgrammes,
    StalkerWatchedChannel,
    { provide: LIVE_SOURCE, useFactory: stalkerLiveSource },
    { provide: WatchedChannel, useExisting: StalkerWatchedChannel },
    { provide: ChannelProgrammes, useExisting: StalkerLiveProgrammes },
  ],
  styles: `
    :host {
      display: contents;
    }
  `,
  imports: [LiveStreamLayoutComponent],
})
export class StalkerLiveStreamLayoutComponent {
  constructor() {
    const store = inject(StalkerStore);
    effect(() => {
      if (store.selectedContentType() === 'itv' && store.portalKey())
        untracked(() => void store.preloadItvChannels());
    });
    effect(() => {
      if (store.selectedContentType() === 'itv' && store.selectedCategoryId() && store.itvFullListActive())
        untracked(() => void store.completeItvCategory());
    });
    effect(() => {
      // Portals have few stations: all of them come first.
      if (store.selectedContentType() === 'radio' && store.selectedCategoryId() === null)
        untracked(() => store.setSelectedCategory(ALL_CATEGORIES));
    });
    const [lists, entry] = [inject(StalkerLiveChannels), inject(HistoryEntry)];
    effect(() => {
      const category = store.selectedCategoryId();
      // The lock may close while its channels are shown.
      if (category && lists.isCategoryLocked(category)) untracked(() => showLiveCategory(entry, store, null));
    });
    openArrivingChannel();
    const watched = inject(StalkerWatchedChannel);
    followLiveCategory((category) => {
      if (store.selectedContentType() !== 'itv') return;
      if (!category) watched.stop();
      store.setSelectedCategory(category);
    });
  }
}

function stalkerLiveSource(): LiveSource<StalkerLiveChannel> {
  const store = inject(StalkerStore);
  const lists = inject(StalkerLiveChannels);
  return {
    title: computed(() => store.currentPlaylist()?.title ?? ''),
    categoryName: computed(() => (store.selectedCategoryId() ? store.getSelectedCategoryName() : null)),
    listKey: computed(() => `${store.portalKey()} ${store.selectedCategoryId()}`),
    lists,
    switcher: inject(StalkerChannelSwitch),
    rows: inject(StalkerChannelRows),
  };
}
