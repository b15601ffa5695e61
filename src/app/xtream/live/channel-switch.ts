import { computed, inject, Injectable } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ChannelChange } from '~common/bridge/bridge-records';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { HistoryEntry } from '~/navigation/history-entry';
import { showLiveCategory } from '~/navigation/live-category-entry';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { LiveChannelQueue } from '~/portal/live/live-channel-queue';
import type { LiveChannelSwitch } from '~/portal/live/live-source';
import { isRadioStation } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import { XtreamWatchedChannel } from './watched-channel';
import { XtreamLiveChannels } from './live-channels';
import { XtreamLiveProgrammes } from './live-programmes';

/** Starts channels from lists, and goes from one to the next for the remote control. */
@Injectable()
export class XtreamChannelSwitch implements LiveChannelSwitch<XtreamContentRow> {
  private readonly store = inject(XtreamStore);
  private readonly live = inject(XtreamWatchedChannel);
  private readonly channels = inject(XtreamLiveChannels);
  private readonly sidebar = inject(LiveSidebarStateService);
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  private readonly route = inject(ActivatedRoute);
  private readonly queue = new LiveChannelQueue<XtreamContentRow>({
    portal: 'xtream',
    owner: () => this.store.playlistId() ?? '',
    scope: () => JSON.stringify([this.store.selectedCategoryId(), this.channels.searchTerm()]),
    watched: this.live.channel,
    programmes: inject(XtreamLiveProgrammes),
    playsInPage: this.live.playsInPage,
    idOf: ({ xtream_id }) => xtream_id,
    current: ({ xtream_id }) => this.channels.accessible().get(xtream_id),
    start: (channel) => void this.live.play(channel, true),
  });

  readonly canReveal = computed(() => {
    const id = this.live.channel()?.xtream_id;
    return (
      id !== undefined &&
      this.channels.accessible().has(id) &&
      !this.channels.shown().some(({ xtream_id }) => xtream_id === id)
    );
  });

  play(channel: XtreamContentRow, list?: readonly XtreamContentRow[], opensWindow?: boolean): void {
    // The results of a search stay as they are.
    if (!this.store.selectedCategoryId() && !this.channels.searchTerm())
      showLiveCategory(this.entry, this.store, channel.category_id);
    // From the grid of all, next leads on in the list that has come beside the player.
    this.queue.capture(channel, list ?? this.channels.shown());
    void this.live.play(channel, opensWindow);
  }

  step(direction: ChannelChange['direction']): void {
    this.queue.step(direction, isRadioStation);
  }

  /** Shows the category of the playing channel, where the list then scrolls to it. */
  async reveal(): Promise<void> {
    const channel = this.live.channel();
    if (!channel || !this.canReveal()) return;
    const categoryId = Number(channel.category_id) || null;
    // The address may name a category, or leave it to the store.
    const isNamed = this.route.firstChild?.snapshot.paramMap.has('categoryId');
    const target = this.router.createUrlTree(isNamed && categoryId ? [categoryId] : [], {
      relativeTo: this.route,
      queryParams: { q: null },
      queryParamsHandling: 'merge',
    });
    await this.router.navigateByUrl(target);
    // The router also answers `false` when the address was this one already.
    const isThere = this.router.url === this.router.serializeUrl(target);
    if (!isThere || this.live.channel() !== channel) return;
    if (isNamed) this.store.setSelectedCategory(categoryId);
    else showLiveCategory(this.entry, this.store, categoryId);
    this.store.setCategorySearchTerm('');
    this.sidebar.expand('portal');
  }
}
