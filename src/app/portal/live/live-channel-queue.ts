import { computed, type Signal } from '@angular/core';
import type { ChannelChange, RemoteControlStatus } from '~common/bridge/bridge-records';
import type { EpgPanelSummary } from '~/epg/panel/epg-panel';
import {
  findAdjacentChannel,
  findChannelByNumber,
  IDLE_REMOTE_CONTROL_STATUS,
} from '~/navigation/live-channels';
import { connectRemoteControl } from '~/navigation/remote-control-link';
import { PlaybackQueueSnapshot } from '~/player/playback/playback-queue-snapshot';
import { withoutHeadings } from '~/widgets/channels/channel-heading';

interface QueuedChannels<Channel> {
  portal: 'xtream' | 'stalker';
  /** Names the source and the kind of its channels. */
  owner: () => string;
  /** Names the list that is shown. */
  scope: () => string;
  watched: Signal<Channel | null>;
  program: Signal<EpgPanelSummary | null>;
  idOf: (channel: Channel) => string | number;
  /** The channel as it is now; undefined where it was hidden or locked since. */
  current: (channel: Channel) => Channel | undefined;
  start: (channel: Channel) => void;
}

/**
 * The list from which the user started the channel that plays. The remote control goes through it, whatever is shown
 * meanwhile. To be made where the page may inject.
 */
export class LiveChannelQueue<Channel extends { readonly name: string }> {
  private readonly snapshot = new PlaybackQueueSnapshot<Channel>((channel) => this.channels.idOf(channel));
  private readonly queued = computed(() =>
    this.snapshot.items(this.channels.owner()).flatMap((channel) => this.channels.current(channel) ?? []),
  );
  private readonly status = computed<RemoteControlStatus>(() => {
    const { portal, watched, program, idOf } = this.channels;
    const channel = watched();
    if (!channel) return { ...IDLE_REMOTE_CONTROL_STATUS, portal };
    const { title, start, stop } = program() ?? {};
    const number = this.queued().findIndex((one) => idOf(one) === idOf(channel)) + 1;
    return {
      portal,
      isLiveView: true,
      channelName: channel.name,
      ...(number > 0 && { channelNumber: number }),
      ...(title && start && stop && { epgTitle: title, epgStart: start, epgEnd: stop }),
      supportsVolume: false,
    };
  });

  constructor(private readonly channels: QueuedChannels<Channel>) {
    connectRemoteControl({
      status: this.status,
      step: (direction) => this.step(direction),
      run: (command) => {
        if (command.type === 'channel-select-number')
          this.start(findChannelByNumber(this.queued(), command.number));
      },
    });
  }

  /** The user starts a channel of the list. The one that plays already keeps its own. */
  capture(channel: Channel, list: readonly Channel[]): void {
    const { owner, scope, watched, idOf } = this.channels;
    const current = watched();
    if (current && idOf(current) === idOf(channel)) return;
    this.snapshot.capture(owner(), scope(), withoutHeadings(list), channel);
  }

  /** More of the list that is shown has come. */
  extend(list: readonly Channel[]): void {
    this.snapshot.extend(this.channels.owner(), this.channels.scope(), withoutHeadings(list));
  }

  step(direction: ChannelChange['direction']): void {
    const { watched, idOf } = this.channels;
    const channel = watched();
    this.start(findAdjacentChannel(this.queued(), channel && idOf(channel), direction, idOf));
  }

  private start(channel: Channel | null): void {
    if (channel) this.channels.start(channel);
  }
}
