import { Component, input, output } from '@angular/core';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { DEFAULT_FAVORITES_SORT_MODE, type FavoritesSortMode } from '~/library/collections/favorites-sort';
import type { LiveCollectionItemState } from '~/library/links/history-state';

/** The channels of a collection, with their player and guide. */
@Component({
  selector: 'app-unified-live-tab',
  template: `
    <ul>
      @for (item of items(); track item.uid) {
        <li dir="auto">{{ item.name }}</li>
      }
    </ul>
  `,
})
export class UnifiedLiveTabComponent {
  readonly items = input.required<readonly UnifiedCollectionItem[]>();
  readonly mode = input<CollectionLoadRequest['mode']>('favorites');
  readonly searchTerm = input('');
  /** Played on arrival. */
  readonly autoOpenItem = input<LiveCollectionItemState | null>(null);
  readonly favoriteUids = input<ReadonlySet<string>>(new Set());
  /** Of favourites alone. */
  readonly sortMode = input<FavoritesSortMode>(DEFAULT_FAVORITES_SORT_MODE);
  readonly isSidebarCollapsed = input(false);
  readonly reloading = input(false);

  readonly removeItem = output<UnifiedCollectionItem>();
  readonly favoriteToggled = output<UnifiedCollectionItem>();
  /** All channels in their new order. */
  readonly reorderItems = output<UnifiedCollectionItem[]>();
  /** As it stands in the history now. */
  readonly itemPlayed = output<UnifiedCollectionItem>();
  readonly autoOpenHandled = output();
  readonly restoreSidebarRequested = output();
}
