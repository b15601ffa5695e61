/*
 * Puts together the live page of an Xtream account: the general layout does the drawing, and the
 * providers here fill it with Xtream data. The services are provided by the component, so each
 * page has its own set, which ends with it. The general tokens are aliases of the Xtream services
 * through useExisting, so the layout and the Xtream code share one instance and its state.
 */
import { Component, computed, inject } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { WatchedChannel } from '~/player/live/watched-channel';
import { LIVE_SOURCE, type LiveSource } from '~/portal/live/live-source';
import { LiveStreamLayoutComponent } from '~/portal/live/live-stream-layout.component';
import { XtreamStore } from '../store/xtream.store';
import { XtreamChannelPreviews } from './channel-previews';
import { XtreamChannelRows } from './channel-rows';
import { XtreamChannelSwitch } from './channel-switch';
import { keepChosenCategory } from './chosen-category';
import { XtreamFavoriteChannels } from './favorite-channels';
import { XtreamArchive } from './live-archive';
import { openArrivingChannel } from './live-auto-open';
import { XtreamWatchedChannel } from './watched-channel';
import { XtreamLiveChannels } from './live-channels';
import { XtreamLiveProgrammes } from './live-programmes';

/** The live page of an Xtream source. */
@Component({
  selector: 'app-xtream-live-page',
  template: `<app-live-stream-layout />`,
  providers: [
    XtreamArchive,
    XtreamChannelPreviews,
    XtreamChannelRows,
    XtreamChannelSwitch,
    XtreamFavoriteChannels,
    XtreamWatchedChannel,
    XtreamLiveChannels,
    XtreamLiveProgrammes,
    { provide: WatchedChannel, useExisting: XtreamWatchedChannel },
    { provide: ChannelProgrammes, useExisting: XtreamLiveProgrammes },
    { provide: LIVE_SOURCE, useFactory: xtreamLiveSource },
  ],
  styles: `
    :host {
      display: contents;
    }
  `,
  imports: [LiveStreamLayoutComponent],
})
export class XtreamLivePageComponent {
  /**
   * Both calls stand in the constructor, where inject and effects are allowed.
   */
  constructor() {
    keepChosenCategory();
    openArrivingChannel();
  }
}

/**
 * Runs as a provider factory, so inject works here; called from elsewhere it would throw.
 */
function xtreamLiveSource(): LiveSource<XtreamContentRow> {
  const store = inject(XtreamStore);
  // A category name of null means that none is chosen, while an empty one means that the chosen
  // category was not found. The list key joins both ids, as in "p 5", and so changes with either.
  return {
    title: computed(() => store.currentPlaylist()?.name ?? ''),
    categoryName: computed(() =>
      store.selectedCategoryId() === null ? null : (store.getSelectedCategory()?.name ?? ''),
    ),
    listKey: computed(() => `${store.playlistId()} ${store.selectedCategoryId()}`),
    lists: inject(XtreamLiveChannels),
    switcher: inject(XtreamChannelSwitch),
    rows: inject(XtreamChannelRows),
  };
}
