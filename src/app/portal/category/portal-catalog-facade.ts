import type { Signal } from '@angular/core';
import type { CatalogSortMode } from '~common/portals/xtream-records';
import type { WatchState } from '~/library/positions/watch-state';
import type { MessageTexts } from '~/widgets/states/message-texts';

export interface CatalogItemProgress {
  /** In whole percent. */
  progress?: number;
  watchState?: WatchState;
}

/** One category of films or series, as the grid sees it. Searching, sorting and paging are the source's. */
export interface PortalCatalogFacade {
  readonly provider: 'xtream' | 'stalker';
  readonly contentType: Signal<'vod' | 'series' | null | undefined>;
  /** Without a category in the address, the listing of all items. */
  readonly selectedCategory: Signal<
    { category_id?: string | number; id?: string | number } | null | undefined
  >;
  readonly selectedCategoryTitle: Signal<string>;
  /** Counts what matches search and filter, loaded or not. */
  readonly categoryItemCount: Signal<number>;
  /** The items loaded so far, in the order shown. */
  readonly paginatedContent: Signal<readonly object[] | null | undefined>;
  readonly isPaginatedContentLoading: Signal<boolean>;
  readonly hasMore: Signal<boolean>;
  readonly isAppending: Signal<boolean>;
  readonly appendError: Signal<unknown>;
  /** Why nothing is there. Absent where the frame says it. */
  readonly contentError?: Signal<MessageTexts | null>;
  /** The title whose details stand in place of the grid. */
  readonly selectedItem: Signal<object | null | undefined>;
  /** Nothing where the source can't sort. */
  readonly contentSortMode: Signal<CatalogSortMode | null | undefined>;
  readonly supportsRatingSort?: boolean;
  readonly minRating?: Signal<number | null>;

  initialize(categoryId: string | null): void;
  setSearchQuery?(query: string): void;
  setContentSortMode(mode: CatalogSortMode): void;
  /** Absent where titles can't be filtered by rating. */
  setMinRating?(value: number | null): void;
  loadMore(): void;
  retryAppend(): void;
  /** After `contentError`. */
  retry?(): void;
  /** Where the page of a title is. Absent where titles open in place of the grid. */
  pathTo?(item: object): readonly unknown[];
  /** Shows a title in place of the grid; null shows the grid. */
  showItem?(item: object | null): void;
  getItemProgress(item: object): CatalogItemProgress;
  saveScrollPosition?(pixels: number): void;
  /** Answers the remembered place once. */
  consumeSavedScrollPosition?(): number | null | undefined;
}
