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
    const playing = this.live.item();
    if (playing && !current.has(playing.uid)) current.set(playing.uid, playing);
    const list = this.chosenFrom() ?? this.sources()?.shown() ?? [];
    return list.flatMap(({ uid }) => current.get(uid) ?? []);
  });
  /** Also one that could not start: the way goes on behind it. */
  private triedUid?: string;

  constructor() {
    connectRemoteControl({
      portal: () => this.live.item()?.sourceType,
      number: () => this.queue().findIndex(({ uid }) => uid === this.live.item()?.uid) + 1,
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
    if (item.uid !== untracked(this.live.selectedUid)) this.chosenFrom.set(list);
    this.start(item, isAskedFor);
  }

  /** Stations and channels with a picture stand among each other, and each follow their own kind. */
  step(direction: ChannelChange['direction']): void {
    const tried = this.queue().find(({ uid }) => uid === this.triedUid);
    const alike = this.queue().filter((item) => tried && isRadioItem(item) === isRadioItem(tried));
    this.start(findAdjacentChannel(alike, this.triedUid, direction, ({ uid }) => uid));
  }

  private start(item: UnifiedCollectionItem | null, isAskedFor = true): void {
    if (!item) return;
    this.triedUid = item.uid;
    void this.live.play(item, isAskedFor);
  }
}
