import { computed, inject, Injectable } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ChannelChange, RemoteControlStatus } from '~common/bridge/bridge-records';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import {
  findAdjacentChannel,
  findChannelByNumber,
  IDLE_REMOTE_CONTROL_STATUS,
} from '~/navigation/live-channels';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { connectRemoteControl } from '~/navigation/remote-control-link';
import { PlaybackQueueSnapshot } from '~/player/playback/playback-queue-snapshot';
import { XtreamStore } from '../store/xtream.store';
import { XtreamLiveChannel } from './live-channel';
import { XtreamLiveChannels } from './live-channels';
import { XtreamLiveProgrammes } from './live-programmes';

/**
 * Starts channels from lists, and goes from one to the next for the remote control: through the list from which the user
 * started the last one, whatever is shown meanwhile.
 */
@Injectable()
export class XtreamChannelSwitch {
  private readonly store = inject(XtreamStore);
  private readonly live = inject(XtreamLiveChannel);
  private readonly channels = inject(XtreamLiveChannels);
  private readonly programmes = inject(XtreamLiveProgrammes);
  private readonly sidebar = inject(LiveSidebarStateService);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly queue = new PlaybackQueueSnapshot<XtreamContentRow>(({ xtream_id }) => xtream_id);

  /** Without those that were hidden or locked since. */
  private readonly queued = computed(() => {
    const accessible = this.channels.accessible();
    return this.queue
      .items(this.store.playlistId() ?? '')
      .flatMap(({ xtream_id }) => accessible.get(xtream_id) ?? []);
  });
  private readonly status = computed<RemoteControlStatus>(() => {
    const channel = this.live.channel();
    if (!channel) return { ...IDLE_REMOTE_CONTROL_STATUS, portal: 'xtream' };
    const program = this.programmes.playing();
    const number = this.queued().findIndex(({ xtream_id }) => xtream_id === channel.xtream_id) + 1;
    return {
      portal: 'xtream',
      isLiveView: true,
      channelName: channel.title,
      ...(number > 0 && { channelNumber: number }),
      ...(program && { epgTitle: program.title, epgStart: program.start, epgEnd: program.stop }),
      supportsVolume: false,
    };
  });

  /** Whether the list could show the playing channel, but shows others. */
  readonly canReveal = computed(() => {
    const id = this.live.channel()?.xtream_id;
    return (
      id !== undefined &&
      this.channels.accessible().has(id) &&
      !this.channels.shown().some(({ xtream_id }) => xtream_id === id)
    );
  });

  constructor() {
    connectRemoteControl({
      status: this.status,
      step: (direction) => this.step(direction),
      run: (command) => {
        if (command.type === 'channel-select-number')
          this.start(findChannelByNumber(this.queued(), command.number));
      },
    });
  }

  /** Plays a channel that the user has chosen from a list. */
  play(channel: XtreamContentRow, list = this.channels.shown(), opensWindow?: boolean): void {
    if (channel.xtream_id !== this.live.channel()?.xtream_id) {
      const scope = JSON.stringify([this.store.selectedCategoryId(), this.channels.searchTerm()]);
      this.queue.capture(this.store.playlistId() ?? '', scope, list, channel);
    }
    if (!this.store.selectedCategoryId()) this.store.setSelectedCategory(channel.category_id);
    void this.live.play(channel, opensWindow);
  }

  /** Shows the category of the playing channel, where the list then scrolls to it. */
  async reveal(): Promise<void> {
    const channel = this.live.channel();
    if (!channel || !this.canReveal()) return;
    const categoryId = Number(channel.category_id) || null;
    // The address may name a category, or leave it to the store.
    const isNamed = this.route.firstChild?.snapshot.paramMap.has('categoryId');
    const isThere = await this.router.navigate(isNamed && categoryId ? [categoryId] : [], {
      relativeTo: this.route,
      queryParams: { q: null },
      queryParamsHandling: 'merge',
    });
    // Null when the address was this one already.
    if (isThere === false || this.live.channel() !== channel) return;
    this.store.setSelectedCategory(categoryId);
    this.store.setCategorySearchTerm('');
    this.sidebar.expand('portal');
  }

  private step(direction: ChannelChange['direction']): void {
    const id = this.live.channel()?.xtream_id;
    this.start(findAdjacentChannel(this.queued(), id, direction, ({ xtream_id }) => xtream_id));
  }

  private start(channel: XtreamContentRow | null): void {
    if (channel) void this.live.play(channel, true);
  }
}
