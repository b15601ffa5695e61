import { computed, effect, inject, Injectable } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ChannelChange } from '~common/bridge/bridge-records';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { LiveChannelQueue } from '~/portal/live/live-channel-queue';
import type { LiveChannelSwitch } from '~/portal/live/live-source';
import { StalkerStore } from '../catalog/stalker.store';
import { type StalkerLiveChannel, StalkerLiveChannels } from './live-channels';
import { StalkerLiveProgrammes } from './live-programmes';
import { StalkerWatchedChannel } from './watched-channel';

/** Starts channels and stations from lists, and goes from one to the next for the radio and the remote control. */
@Injectable()
export class StalkerChannelSwitch implements LiveChannelSwitch<StalkerLiveChannel> {
  private readonly store = inject(StalkerStore);
  private readonly watched = inject(StalkerWatchedChannel);
  private readonly channels = inject(StalkerLiveChannels);
  private readonly sidebar = inject(LiveSidebarStateService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly queue = new LiveChannelQueue<StalkerLiveChannel>({
    portal: 'stalker',
    owner: () => JSON.stringify([this.store.portalKey(), this.store.selectedContentType()]),
    scope: () => JSON.stringify([this.store.selectedCategoryId(), this.channels.searchTerm()]),
    watched: this.watched.channel,
    programmes: inject(StalkerLiveProgrammes),
    playsInPage: this.watched.playsInPage,
    idOf: ({ id }) => id,
    current: (channel) => (this.channels.isLocked(channel) ? undefined : channel),
    start: (channel) => void this.watched.play(channel, true),
  });

  readonly canReveal = computed(() => {
    const id = this.watched.channel()?.id;
    return id !== undefined && !this.channels.shown().some((channel) => channel.id === id);
  });

  constructor() {
    // Lists that come page by page go on growing.
    effect(() => this.queue.extend(this.channels.shown()));
  }

  /** Plays a channel of any category, and shows it there. */
  open(channel: StalkerLiveChannel): void {
    this.channels.reveal(channel);
    this.sidebar.expand('portal');
    this.play(channel);
  }

  play(channel: StalkerLiveChannel, list = this.channels.shown(), opensWindow?: boolean): void {
    this.queue.capture(channel, list);
    if (!this.store.selectedCategoryId()) this.channels.reveal(channel);
    void this.watched.play(channel, opensWindow);
  }

  step(direction: ChannelChange['direction']): void {
    this.queue.step(direction);
  }

  /** Shows the category of the channel that plays, where the list then scrolls to it. */
  async reveal(): Promise<void> {
    const channel = this.watched.channel();
    if (!channel) return;
    const isThere = await this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { q: null },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
    // Null when the address was this one already.
    if (isThere === false || this.watched.channel() !== channel) return;
    this.store.setSearchPhrase('');
    this.channels.reveal(channel);
    this.sidebar.expand('portal');
  }
}
