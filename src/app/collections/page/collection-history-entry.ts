import { computed, effect, inject, linkedSignal, untracked } from '@angular/core';
import { hasSameContent } from '~/core/same-content';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import {
  buildCollectionDetailState,
  type CollectionDetailState,
  type CollectionViewState,
  readCollectionDetailState,
  readCollectionViewState,
} from '~/library/links/collection-links';
import { readArrivingChannel } from '~/library/links/history-state';
import { HistoryEntry } from '~/navigation/history-entry';

/** What a collection page keeps in its entry of the browser's history: tab, scope and what is open. */
export class CollectionHistoryEntry {
  private readonly entry = inject(HistoryEntry);

  readonly view = computed(() => readCollectionViewState(this.entry.state()), { equal: hasSameContent });
  private readonly stored = computed(() => readCollectionDetailState(this.entry.state()));
  /** The film or series that is open, as it was opened. */
  readonly detail = linkedSignal<CollectionDetailState | undefined, CollectionDetailState | undefined>({
    source: this.stored,
    computation: (stored, previous) => {
      const isOpen = stored && !stored.resume && hasSameContent(stored.item, previous?.value?.item);
      return isOpen ? previous?.value : stored;
    },
    equal: hasSameContent,
  }).asReadonly();
  /** The channel to play on arrival. */
  readonly liveItem = computed(() => readArrivingChannel(this.entry.state()), {
    equal: hasSameContent,
  });

  constructor() {
    // What plays at once does so only when it is opened, not after a reload or Forward.
    effect(() => {
      const item = this.detail()?.item;
      if (item && this.stored()?.resume)
        untracked(() => this.entry.replace({ openCollectionDetailItem: { item } }));
    });
  }

  changeView(change: CollectionViewState): void {
    this.entry.replace({ collectionViewState: { ...this.view(), ...change } });
  }

  open(item: UnifiedCollectionItem): void {
    this.changeView({ selectedContentType: item.contentType });
    this.entry.push({ openCollectionDetailItem: buildCollectionDetailState(item) });
  }

  close(): void {
    this.entry.closeTitle();
  }

  /** It has been played; the page stays with the channels. */
  forgetLiveItem(): void {
    this.changeView({ selectedContentType: 'live' });
    this.entry.replace({ openChannel: undefined });
  }
}
