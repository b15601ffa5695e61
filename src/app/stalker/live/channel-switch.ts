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

  /** Plays a channel of any category, in mpv and VLC too, and shows it there. */
  open(channel: StalkerLiveChannel): void {
    this.channels.reveal(channel, true);
    this.sidebar.expand('portal');
    this.play(channel, undefined, true);
  }

  play(channel: StalkerLiveChannel, list = this.channels.shown(), opensWindow?: boolean): void {
    this.queue.capture(channel, list);
    // The results of a search stay as they are.
    if (!this.store.selectedCategoryId() && !this.channels.searchTerm()) this.channels.reveal(channel);
    void this.watched.play(channel, opensWindow);
  }

  step(direction: ChannelChange['direction']): void {
    this.queue.step(direction);
  }

  /** Shows the category of the channel that plays, where the list then scrolls to it. */
  async reveal(): Promise<void> {
    const channel = this.watched.channel();
    if (!channel) return;
    const target = this.router.createUrlTree([], {
      relativeTo: this.route,
      queryParams: { q: null },
      queryParamsHandling: 'merge',
    });
    await this.router.navigateByUrl(target, { replaceUrl: true });
    // The router also answers `false` when the address was this one already.
    const isThere = this.router.url === this.router.serializeUrl(target);
    if (!isThere || this.watched.channel() !== channel) return;
    this.store.setSearchPhrase('');
    this.channels.reveal(channel);
    this.sidebar.expand('portal');
  }
}
