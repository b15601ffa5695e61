import { computed, DestroyRef, inject, signal } from '@angular/core';
import { hasSameContent } from '~/core/same-content';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import {
  buildCollectionDetailState,
  type CollectionViewState,
  readCollectionDetailState,
  readCollectionViewState,
} from '~/library/links/collection-links';
import { readLiveCollectionItemState } from '~/library/links/history-state';

type State = Record<string, unknown>;

/**
 * The entry of the browser's history on which a collection page stands. It holds what is open there, so Back, Forward
 * and a reload lead to the same tab, scope and title. The router ignores entries that share an address, and other pages
 * and the frame keep values of their own in them.
 */
export class CollectionHistoryEntry {
  private readonly state = signal(readState());

  readonly view = computed(() => readCollectionViewState(this.state()), { equal: hasSameContent });
  /** The film or series that is open. */
  readonly detail = computed(() => readCollectionDetailState(this.state()), { equal: hasSameContent });
  /** The channel to play on arrival. */
  readonly liveItem = computed(() => readLiveCollectionItemState(this.state()), { equal: hasSameContent });

  constructor() {
    const follow = (): void => this.state.set(readState());
    window.addEventListener('popstate', follow);
    inject(DestroyRef).onDestroy(() => window.removeEventListener('popstate', follow));
  }

  changeView(change: CollectionViewState): void {
    this.replace({ collectionViewState: { ...this.view(), ...change } });
  }

  /** As an entry of its own, so that Back closes the title. */
  open(item: UnifiedCollectionItem): void {
    this.changeView({ selectedContentType: item.contentType });
    this.push({ openCollectionDetailItem: buildCollectionDetailState(item) });
  }

  /** Also where Back would lead to another page. */
  showList(): void {
    if (this.detail()) this.push({ openCollectionDetailItem: undefined });
  }

  /** Leads back to where the title was opened: the list, or another page. */
  close(): void {
    if (this.detail()) history.back();
  }

  /** It has been played; the page stays with the channels. */
  forgetLiveItem(): void {
    this.changeView({ selectedContentType: 'live' });
    this.replace({ openLiveCollectionItem: undefined });
  }

  private push(change: State): void {
    const state = { ...readState(), ...change };
    history.pushState(state, '');
    this.state.set(state);
  }

  private replace(change: State): void {
    const state = { ...readState(), ...change };
    history.replaceState(state, '');
    this.state.set(state);
  }
}

function readState(): State {
  const state: unknown = history.state;
  return typeof state === 'object' && state !== null ? (state as State) : {};
}
