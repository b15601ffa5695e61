import { computed, inject, Injectable } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { normalizeSearchText } from '~common/text/plain-text';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import { findChannelsByName, prepareChannelSearch } from '~/widgets/channels/channel-search';
import { ChannelSort } from '~/widgets/channels/channel-sort';
import { CatalogCategories } from '../store/catalog-list';
import type { LiveChannelLists } from '~/portal/live/live-source';
import { XtreamStore } from '../store/xtream.store';

/** The channels that the live page shows and can watch. Locked ones are not in the store. */
@Injectable()
export class XtreamLiveChannels implements LiveChannelLists<XtreamContentRow> {
  private readonly store = inject(XtreamStore);

  readonly sort = new ChannelSort('xtream-live-channel-sort-mode', 'WORKSPACE.SORT_SERVER');
  readonly searchTerm = routeQueryParamSignal(inject(ActivatedRoute), 'q', (text) => text?.trim() ?? '');

  /** Of the chosen category, or all. */
  readonly ofCategory = computed(() => this.sort.apply(this.store.selectItemsFromSelectedCategory()));
  /** The same as far as the search finds them. */
  readonly shown = computed(() =>
    findChannelsByName(this.ofCategory(), normalizeSearchText(this.searchTerm())),
  );
  readonly isLoading = computed(() => ['idle', 'loading'].includes(this.store.contentLoadStateByType().live));
  /** By the provider's id, without those of hidden categories. */
  readonly accessible = computed(() => {
    const categories = new CatalogCategories(this.store.liveCategories());
    const channels = categories.shownOf(this.store.liveStreams());
    return new Map(channels.map((channel) => [channel.xtream_id, channel]));
  });

  constructor() {
    prepareChannelSearch(() => [this.ofCategory()]);
  }
}
