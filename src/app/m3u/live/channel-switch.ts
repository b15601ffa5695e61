import { effect, inject, Injectable, signal } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import type { M3uChannel } from '~common/playlists/playlist';
import { findAdjacentChannel, findChannelByNumber } from '~/navigation/live-channels';
import { connectRemoteControl } from '~/player/remote-control/remote-control-link';
import { isRadioChannel } from '~common/playlists/channel-kind';
import { ListedChannels } from '../channels/listed-channels';
import { M3uLiveProgrammes } from './live-programmes';
import { M3uWatchedChannel } from './watched-channel';

/** Goes from channel to channel for keys, the radio's buttons and the remote control. */
@Injectable()
export class M3uChannelSwitch {
  private readonly live = inject(M3uWatchedChannel);
  private readonly listed = inject(ListedChannels);
  /** Among which the channel that plays was seen last. The user may look at other ones meanwhile. */
  private readonly list = signal<readonly M3uChannel[]>([]);

  constructor() {
    connectRemoteControl({
      portal: () => (this.live.channel() ? 'm3u' : undefined),
      number: () => {
        const channel = this.live.channel();
        return (channel && this.listed.numberOf(channel)) ?? 0;
      },
      programmes: inject(M3uLiveProgrammes),
      playsInPage: this.live.playsInPage,
      step: (direction) => this.step(direction),
      select: (number) => this.select(number),
    });
    effect(() => {
      const channel = this.live.channel();
      const list = channel && this.listed.around(channel);
      if (list) this.list.set(list);
    });
  }

  /** Goes to the next of those that are meant. */
  step(direction: ChannelChange['direction'], isMeant: (channel: M3uChannel) => boolean = () => true): void {
    const all = this.live.channels();
    const active = this.live.channel();
    // Entries may share an address, and a list read again may have given this one another id.
    const current = all.find(({ id }) => id === active?.id) ?? all.find(({ url }) => url === active?.url);
    const isSeen = current !== undefined && this.list().includes(current);
    const offered = new Set(isSeen ? all : this.live.listed());
    const isFullscreen = isLivePlayerFullscreen();
    const candidates = (isSeen ? this.list() : all).filter(
      (one) =>
        one === current ||
        (offered.has(one) &&
          isMeant(one) &&
          this.listed.headingOf(one) === null &&
          (!isFullscreen || this.keepsPicture(one))),
    );
    const next = findAdjacentChannel(candidates, current?.id, direction, ({ id }) => id);
    if (next) void this.live.play(next, true);
  }

  stepStation(direction: ChannelChange['direction']): void {
    this.step(direction, isRadioChannel);
  }

  /** Numbers count the whole list, however it is sorted on screen. */
  select(number: number): void {
    const channel = findChannelByNumber(this.listed.numbered(), number);
    if (!channel || !this.live.isAllowed(channel)) return;
    if (!isLivePlayerFullscreen() || this.keepsPicture(channel)) void this.live.play(channel, true);
  }

  /** Any other place would end a fullscreen picture. */
  private keepsPicture(channel: M3uChannel): boolean {
    return this.live.placeOf(channel) === 'inline';
  }
}

export function isLivePlayerFullscreen(): boolean {
  return document.fullscreenElement?.closest('app-web-player-view') != null;
}
