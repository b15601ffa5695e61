import { computed, inject, Injectable } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { normalizeSearchText } from '~common/text/plain-text';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import { findChannelsByName } from '~/widgets/channels/channel-search';
import { ChannelSort } from '~/widgets/channels/channel-sort';
import { CatalogCategories } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';

/** The channels that the live page shows and can watch. Locked ones are not in the store. */
@Injectable()
export class XtreamLiveChannels {
  private readonly store = inject(XtreamStore);

  readonly sort = new ChannelSort('xtream-live-channel-sort-mode', 'Server Order');
  readonly searchTerm = routeQueryParamSignal(inject(ActivatedRoute), 'q', (text) => text?.trim() ?? '');

  /** Of the chosen category, or all. */
  readonly ofCategory = computed(() => this.sort.apply(this.store.selectItemsFromSelectedCategory()));
  /** The same as far as the search finds them. */
  readonly shown = computed(() =>
    findChannelsByName(this.ofCategory(), normalizeSearchText(this.searchTerm())),
  );
  /** By the provider's id, without those of hidden categories. */
  readonly accessible = computed(() => {
    const categories = new CatalogCategories(this.store.liveCategories());
    const channels = this.store.liveStreams().filter((channel) => !categories.isHidden(channel));
    return new Map(channels.map((channel) => [channel.xtream_id, channel]));
  });
}
