import { computed, inject } from '@angular/core';
import { hasSameContent } from '~/core/same-content';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import {
  buildCollectionDetailState,
  type CollectionViewState,
  readCollectionDetailState,
  readCollectionViewState,
} from '~/library/links/collection-links';
import { readLiveCollectionItemState } from '~/library/links/history-state';
import { HistoryEntry } from '~/navigation/history-entry';

/** What a collection page keeps in its entry of the browser's history: tab, scope and what is open. */
export class CollectionHistoryEntry {
  private readonly entry = inject(HistoryEntry);

  readonly view = computed(() => readCollectionViewState(this.entry.state()), { equal: hasSameContent });
  /** The film or series that is open. */
  readonly detail = computed(() => readCollectionDetailState(this.entry.state()), { equal: hasSameContent });
  /** The channel to play on arrival. */
  readonly liveItem = computed(() => readLiveCollectionItemState(this.entry.state()), {
    equal: hasSameContent,
  });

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
    this.entry.replace({ openLiveCollectionItem: undefined });
  }
}
