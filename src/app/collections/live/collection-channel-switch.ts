import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { findAdjacentChannel, findChannelByNumber } from '~/navigation/live-channels';
import { connectRemoteControl } from '~/player/remote-control/remote-control-link';
import { CollectionChannel } from './collection-channel';
import { CollectionProgrammes } from './collection-programmes';

/** Goes from channel to channel as the list shows them, for the radio's buttons and the remote control. */
@Injectable()
export class CollectionChannelSwitch {
  private readonly live = inject(CollectionChannel);
  private readonly list = signal<Signal<readonly UnifiedCollectionItem[]>>(signal([]));
  private readonly channels = computed(() => this.list()());

  constructor() {
    connectRemoteControl({
      portal: () => this.live.item()?.sourceType,
      number: () => this.channels().findIndex(({ uid }) => uid === this.live.item()?.uid) + 1,
      programmes: inject(CollectionProgrammes),
      playsInPage: this.live.playsInPage,
      step: (direction) => this.step(direction),
      select: (number) => this.start(findChannelByNumber(this.channels(), number)),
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
