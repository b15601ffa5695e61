import { computed, inject, Injectable, type Signal, signal, untracked } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { findAdjacentChannel, findChannelByNumber } from '~/navigation/live-channels';
import { connectRemoteControl } from '~/player/remote-control/remote-control-link';
import { isRadioItem } from '../resolver/channel-resolver';
import { CollectionChannel } from './collection-channel';
import { CollectionProgrammes } from './collection-programmes';

type Items = readonly UnifiedCollectionItem[];

/** Starts channels from lists, and goes from one to the next for the radio's buttons and the remote control. */
@Injectable()
export class CollectionChannelSwitch {
  private readonly live = inject(CollectionChannel);
  private readonly sources = signal<{ items: Signal<Items>; shown: Signal<Items> } | null>(null);
  /** As it was when the user chose from it: a history puts on top what has played. */
  private readonly chosenFrom = signal<Items | null>(null);
  private readonly queue = computed(() => {
    const current = new Map(
      this.sources()
        ?.items()
        .map((item) => [item.uid, item]),
    );
    // What plays keeps its place when the user removes it from the list.
    const playing = this.live.channel();
    if (playing && !current.has(playing.uid)) current.set(playing.uid, playing);
    const list = this.chosenFrom() ?? this.sources()?.shown() ?? [];
    return list.flatMap(({ uid }) => current.get(uid) ?? []);
  });

  constructor() {
    connectRemoteControl({
      portal: () => this.live.channel()?.sourceType,
      number: () => this.queue().findIndex(({ uid }) => uid === this.live.channel()?.uid) + 1,
      programmes: inject(CollectionProgrammes),
      playsInPage: this.live.playsInPage,
      step: (direction) => this.step(direction),
      select: (number) => this.start(findChannelByNumber(this.queue(), number)),
    });
  }

  /** All channels that there are, and those that the page shows. */
  follow(items: Signal<Items>, shown: Signal<Items>): void {
    this.sources.set({ items, shown });
  }

  /** The user chooses from a list. The channel that plays already keeps the one that it was started from. */
  choose(item: UnifiedCollectionItem, list: Items, isAskedFor = false): void {
    if (item.uid !== untracked(this.live.uid)) this.chosenFrom.set(list);
    this.start(item, isAskedFor);
  }

  /** Stations and channels with a picture stand among each other, and each follow their own kind. */
  step(direction: ChannelChange['direction']): void {
    const watched = this.live.channel();
    const alike = this.queue().filter((item) => watched && isRadioItem(item) === isRadioItem(watched));
    this.start(findAdjacentChannel(alike, watched?.uid, direction, ({ uid }) => uid));
  }

  private start(item: UnifiedCollectionItem | null, isAskedFor = true): void {
    if (item) void this.live.play(item, isAskedFor);
  }
}
