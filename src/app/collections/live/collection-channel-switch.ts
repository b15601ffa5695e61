import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import type { ChannelChange, RemoteControlStatus } from '~common/bridge/bridge-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import {
  findAdjacentChannel,
  findChannelByNumber,
  IDLE_REMOTE_CONTROL_STATUS,
} from '~/navigation/live-channels';
import { connectRemoteControl } from '~/navigation/remote-control-link';
import { CollectionChannel } from './collection-channel';
import { CollectionProgrammes } from './collection-programmes';

/** Goes from channel to channel as the list shows them, for the radio's buttons and the remote control. */
@Injectable()
export class CollectionChannelSwitch {
  private readonly live = inject(CollectionChannel);
  private readonly programmes = inject(CollectionProgrammes);
  private readonly list = signal<Signal<readonly UnifiedCollectionItem[]>>(signal([]));
  private readonly channels = computed(() => this.list()());

  private readonly status = computed<RemoteControlStatus>(() => {
    const item = this.live.item();
    if (!item) return IDLE_REMOTE_CONTROL_STATUS;
    const { title, start, stop } = this.programmes.playing() ?? {};
    const number = this.channels().findIndex(({ uid }) => uid === item.uid) + 1;
    return {
      portal: item.sourceType,
      isLiveView: true,
      channelName: item.name,
      ...(number > 0 && { channelNumber: number }),
      ...(title && { epgTitle: title, epgStart: start, epgEnd: stop }),
      supportsVolume: false,
    };
  });

  constructor() {
    connectRemoteControl({
      status: this.status,
      step: (direction) => this.step(direction),
      run: (command) => {
        if (command.type === 'channel-select-number')
          this.start(findChannelByNumber(this.channels(), command.number));
      },
    });
  }

  /** Numbers count from the first one of this list. */
  follow(channels: Signal<readonly UnifiedCollectionItem[]>): void {
    this.list.set(channels);
  }

  step(direction: ChannelChange['direction']): void {
    this.start(findAdjacentChannel(this.channels(), this.live.selectedUid(), direction, ({ uid }) => uid));
  }

  private start(item: UnifiedCollectionItem | null): void {
    if (item) void this.live.play(item, true);
  }
}
