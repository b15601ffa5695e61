/*
 * Prepares the store's channels or stations for the live page: listed picks the source, ofCategory
 * drops what is locked, sets the shown names and sorts, and shown narrows that to the search.
 * Television comes from one full list where the portal gives it, while stations, and categories
 * which that list can't fill, come page by page. Loading, errors and retries therefore depend on
 * which of the two is on show. Revealing a channel switches to its category and keeps the channel
 * in the list until the category changes.
 */
import { computed, inject, Injectable, linkedSignal } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import { firstText } from '~common/text/loose-values';
import { normalizeSearchText } from '~common/text/plain-text';
import { formatNumber } from '~/core/locale/formats';
import { injectTranslator } from '~/core/locale/translator';
import { isLockedLibraryItem, stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import type { LiveChannelLists, LiveChannelPages } from '~/portal/live/live-source';
import { findChannelsByName, prepareChannelSearch } from '~/widgets/channels/channel-search';
import { ChannelSort } from '~/widgets/channels/channel-sort';
import { ALL_CATEGORIES } from '../catalog/stalker-categories';
import { StalkerStore } from '../catalog/stalker.store';
import { stalkerIdString, stalkerItemMatchesId } from '../items/stalker-ids';
import type { StalkerChannel } from '../items/stalker-records';
import { stalkerRefusalText } from '../protocol/stalker-error-texts';

/** A channel or station with the name that is shown of it. */
export interface StalkerLiveChannel extends StalkerChannel {
  name: string;
}

/** The channels or stations that the live page shows and can watch. */
@Injectable()
export class StalkerLiveChannels implements LiveChannelLists<StalkerLiveChannel> {
  private readonly store = inject(StalkerStore);
  private readonly lock = inject(ParentalLockService);
  private readonly entry = inject(HistoryEntry);
  private readonly translate = injectTranslator();

  readonly sort = new ChannelSort('stalker-live-channel-sort-mode', 'WORKSPACE.SORT_SERVER');
  readonly searchTerm = computed(() => this.store.searchPhrase().trim());
  readonly isRadio = computed(() => this.store.selectedContentType() === 'radio');

  /** The channel that plays, while the user wants to see it in its category. */
  private readonly revealed = linkedSignal<string | null | undefined, StalkerLiveChannel | null>({
    source: this.store.selectedCategoryId,
    // Any change of category empties this, so a revealed channel is added only to the list in
    // which it was revealed.
    computation: () => null,
  });
  private readonly listed = computed(() => {
    const category = this.store.selectedCategoryId();
    // Stations rarely name their category, by which the parental lock knows them.
    if (this.isRadio()) return this.store.radioChannels().map((station) => withCategory(station, category));
    return category ? this.store.itvChannels() : this.store.itvFullChannelList();
  });
  readonly ofCategory = computed(() => {
    const channels = this.listed()
      .filter((channel) => !this.isLocked(channel))
      .map(withShownName);
    const revealed = this.revealed();
    // Its page of the list may be a long way off.
    const isMissing = revealed && !channels.some(({ id }) => id === revealed.id);
    // The revealed channel is added before sorting, so its final place is up to the chosen order.
    return this.sort.apply(isMissing ? [revealed, ...channels] : channels);
  });
  readonly shown = computed(() =>
    findChannelsByName(this.ofCategory(), normalizeSearchText(this.searchTerm())),
  );

  /** Whether the list of all channels is what is shown, which comes by itself. */
  private readonly isFullList = computed(
    () => !this.isRadio() && (!this.store.selectedCategoryId() || this.store.itvCategoryChannels() !== null),
  );
  readonly isLoading = computed(() => {
    // Channels that are there already count as loaded, even while more of them come.
    if (this.listed().length > 0) return false;
    if (!this.isFullList()) return this.store.isPaginatedContentLoading();
    const { itvFullListActive, itvFullListFailed, itvFullListUnsupported } = this.store;
    // The full list counts as loading until it is there, has failed or turns out to be
    // unsupported, which includes the time before it is asked for.
    return !itvFullListActive() && !itvFullListFailed() && !itvFullListUnsupported();
  });
  readonly progress = computed(() => {
    const { loaded, total } = (!this.isRadio() && this.store.itvFullListProgress()) || {
      loaded: 0,
      total: 0,
    };
    if (loaded === 0) return '';
    // With 500 of 900 loaded this gives "500 / 900". A total that is no larger than what is
    // loaded, such as 0 or 500, is left out, and "500" remains.
    return (total > loaded ? [loaded, total] : [loaded]).map((count) => formatNumber(count)).join(' / ');
  });

  private readonly refusal = computed(() => {
    const { itvFullListError, contentError, appendError, isCategoryResourceFailed } = this.store;
    // The error of the list itself comes first. A failure of the categories counts only while no
    // channel is listed.
    const errors = [
      this.isFullList() ? itvFullListError() : (contentError() ?? appendError()),
      this.listed().length === 0 && isCategoryResourceFailed(),
    ];
    return errors.map((error) => stalkerRefusalText(error, this.translate)).find((text) => text !== null);
  });

  readonly pages: LiveChannelPages = {
    // Nobody knows how many of them a search would find.
    remaining: computed(() =>
      this.searchTerm() ? 0 : this.store.totalCount() - this.store.getPaginatedContent().length,
    ),
    isLoading: computed(() => !this.isFullList() && this.store.isPaginatedContentLoading()),
    hasFailed: computed(
      () =>
        this.refusal() !== undefined ||
        (this.isFullList()
          ? this.store.itvFullListFailed()
          : Boolean(this.store.contentError() ?? this.store.appendError())),
    ),
    reason: computed(() => this.refusal() ?? null),
    loadMore: () => {
      if (!this.isFullList()) void this.store.nextPage();
    },
    retry: () => {
      void this.store.retryContentPage();
      if (this.isFullList()) void this.store.refreshItvChannels();
    },
  };
  readonly refresh = {
    isOffered: computed(() => !this.isRadio() && this.store.itvFullListActive()),
    isRunning: this.store.itvFullListLoading,
    start: () => void this.store.refreshItvChannels(),
  };

  constructor() {
    // While the list of all channels comes piece by piece, each piece makes another list of it.
    prepareChannelSearch(() => (this.store.itvFullListLoading() ? [] : [this.ofCategory()]));
  }

  /** A live channel that is known by now, whatever category is shown. */
  find(id: string): StalkerLiveChannel | undefined {
    // The full list goes first, so where both hold the channel, its entry there is taken.
    const channels = [...this.store.itvFullChannelList(), ...this.store.itvChannels()];
    const found = channels.find((channel) => stalkerItemMatchesId(channel, id));
    return found && withShownName(found);
  }

  placeOf(channel: StalkerChannel): ContentPlace {
    const category_id = this.isRadio() ? 'radio' : 'itv';
    // The section takes the place of the portal's own category_id, while the genre goes along in
    // tv_genre_id.
    return stalkerItemPlace(this.store.currentPlaylist()?._id ?? '', { ...channel, category_id });
  }

  isLocked(channel: StalkerChannel): boolean {
    return this.lock.active() && isLockedLibraryItem(this.lock, this.placeOf(channel));
  }

  isCategoryLocked(category: string): boolean {
    // Asks with a channel that has nothing but its genre, so categories and channels go by the
    // same rule. The entry for all categories is never locked itself.
    return category !== ALL_CATEGORIES && this.isLocked({ id: '', cmd: '', tv_genre_id: category });
  }

  /** Shows the category of a channel, with the channel in it. */
  reveal(channel: StalkerLiveChannel, isArrival = false): void {
    // A channel without a genre is shown among all channels.
    const category = stalkerIdString(channel['tv_genre_id']) || ALL_CATEGORIES;
    showLiveCategory(this.entry, this.store, category, isArrival);
    // This has to follow the change of category, which would otherwise empty it again.
    this.revealed.set(channel);
  }
}

function withCategory(station: StalkerChannel, category: string | null | undefined): StalkerChannel {
  // A station without a genre that is listed in category 7 gets 7 as its tv_genre_id. Under all
  // categories it stays without one, as that entry doesn't tell where it belongs.
  const isKnown = stalkerIdString(station['tv_genre_id']) !== '';
  return isKnown || !category || category === ALL_CATEGORIES
    ? station
    : { ...station, tv_genre_id: category };
}

function withShownName(channel: StalkerChannel): StalkerLiveChannel {
  // A blank o_name gives way to the name. A channel that already has the shown name is passed on
  // as it is, without a copy.
  const name = firstText(channel.o_name, channel.name);
  return channel.name === name ? (channel as StalkerLiveChannel) : { ...channel, name };
}
