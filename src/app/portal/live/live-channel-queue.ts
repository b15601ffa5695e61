import { computed, type Signal } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import type { ChannelProgrammes } from '~/epg/live-panel/channel-programmes';
import { findAdjacentChannel, findChannelByNumber } from '~/navigation/live-channels';
import { PlaybackQueueSnapshot } from '~/player/playback/playback-queue-snapshot';
import { connectRemoteControl } from '~/player/remote-control/remote-control-link';
import { withoutHeadings } from '~/widgets/channels/channel-heading';

interface QueuedChannels<Channel> {
  portal: 'xtream' | 'stalker';
  /** Names the source and the kind of its channels. */
  owner: () => string;
  /** Names the list that is shown. */
  scope: () => string;
  watched: Signal<Channel | null>;
  programmes: ChannelProgrammes;
  playsInPage: Signal<boolean>;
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

  constructor(private readonly channels: QueuedChannels<Channel>) {
    const { portal, watched, programmes, playsInPage, idOf } = channels;
    connectRemoteControl({
      portal: () => (watched() ? portal : undefined),
      number: () => {
        const channel = watched();
        return this.queued().findIndex((one) => channel && idOf(one) === idOf(channel)) + 1;
      },
      programmes,
      playsInPage,
      step: (direction) => this.step(direction),
      select: (number) => this.start(findChannelByNumber(this.queued(), number)),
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

  /** Goes to the next of those that are meant. */
  step(direction: ChannelChange['direction'], isMeant: (channel: Channel) => boolean = () => true): void {
    const { watched, idOf } = this.channels;
    const channel = watched();
    this.start(findAdjacentChannel(this.queued().filter(isMeant), channel && idOf(channel), direction, idOf));
  }

  private start(channel: Channel | null): void {
    if (channel) this.channels.start(channel);
  }
}
