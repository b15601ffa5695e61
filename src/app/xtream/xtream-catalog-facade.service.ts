/*
 * Adapts the Xtream store to the interface of the shared category grid. It keeps no state of its
 * own: its signals are those of the store or are computed from them, and its setters write to the
 * store, so a new search term comes back to the grid through `paginatedContent`. The store holds
 * the whole list, so the paging members of the interface are constants and empty methods.
 */
import { computed, inject, Injectable, type Provider } from '@angular/core';
import type { CatalogSortMode, XtreamContentRow } from '~common/portals/xtream-records';
import { injectTranslator } from '~/core/locale/translator';
import { PORTAL_CATALOG_FACADE } from '~/library/portal-tokens';
import { seriesWatchState, watchStateFromPercent } from '~/library/positions/watch-state';
import type { CatalogItemProgress, PortalCatalogFacade } from '~/portal/category/portal-catalog-facade';
import { XtreamStore } from './store/xtream.store';

/** The films and series of the open Xtream source, for the grid that all portals share. */
@Injectable()
class XtreamCatalogFacadeService implements PortalCatalogFacade {
  private readonly store = inject(XtreamStore);
  private readonly translate = injectTranslator();

  readonly provider = 'xtream';
  /**
   * The grid does not show live channels, so `live` reads as null; other values pass unchanged.
   */
  readonly contentType = computed(() => {
    const section = this.store.selectedContentType();
    return section === 'live' ? null : section;
  });
  readonly selectedCategory = this.store.getSelectedCategory;
  /**
   * `||` and not `??`, so that a category with an empty name gets the general title too.
   */
  readonly selectedCategoryTitle = computed(
    () => this.selectedCategory()?.name || this.translate('PORTALS.ALL_CATEGORIES'),
  );
  readonly categoryItemCount = computed(() => this.store.selectItemsFromSelectedCategory().length);
  readonly paginatedContent = this.store.selectItemsFromSelectedCategory;
  private readonly isComing = computed(() => this.store.selectedTypeContentState() === 'loading');
  /**
   * Loading counts as the first load while there is nothing to show, and as appending once there
   * is. With 0 titles this is true and `isAppending` false; with 60 it is the other way round.
   */
  readonly isPaginatedContentLoading = computed(() => this.isComing() && this.categoryItemCount() === 0);
  // Behind the first titles the whole list comes by itself, and the grid draws what is in sight.
  readonly hasMore = computed(() => false);
  readonly isAppending = computed(() => this.isComing() && this.categoryItemCount() > 0);
  readonly appendError = computed(() => null);
  /** Titles have pages of their own. */
  readonly selectedItem = computed(() => null);
  readonly contentSortMode = this.store.contentSortMode;
  readonly supportsRatingSort = true;
  readonly minRating = this.store.minRating;

  initialize(categoryId: string | null): void {
    this.store.setSelectedItem(null);
    this.store.setSelectedCategory(categoryId);
  }

  setSearchQuery(query: string): void {
    this.store.setCategorySearchTerm(query);
  }

  setContentSortMode(mode: CatalogSortMode): void {
    this.store.setContentSortMode(mode);
  }

  setMinRating(value: number | null): void {
    this.store.setMinRating(value);
  }

  loadMore(): void {
    // There is never more.
  }

  retryAppend(): void {
    // Nothing is appended that could fail.
  }

  /** Below the category that is open, else below the title's own. */
  pathTo(item: object): readonly string[] {
    const { xtream_id, category_id } = item as XtreamContentRow;
    // The result is relative to the page that is open. Title 7 of category 3 gives `7` inside a
    // category and `3`, `7` in the list of all titles. A category id that is missing or no number
    // becomes `0`, so the path keeps its two parts.
    return this.store.selectedCategoryId()
      ? [`${xtream_id}`]
      : [`${Number(category_id) || 0}`, `${xtream_id}`];
  }

  getItemProgress(item: object): CatalogItemProgress {
    const { xtream_id, type } = item as XtreamContentRow;
    // A series has no percentage of its own; its state depends on whether the store knows progress
    // for it.
    if (type === 'series') return { watchState: seriesWatchState(this.store.hasSeriesProgress(xtream_id)) };
    const progress = this.store.getProgressPercent(xtream_id, 'vod');
    return { progress, watchState: watchStateFromPercent(progress) };
  }

  saveScrollPosition(pixels: number): void {
    this.store.saveCatalogScrollState(pixels);
  }

  consumeSavedScrollPosition(): number | null {
    // The store forgets the position as it hands it over, so a second call gives null.
    return this.store.consumeCatalogScrollState();
  }
}

export function provideXtreamCatalogFacade(): Provider[] {
  // `useExisting` makes the token and the class yield the same instance.
  return [
    XtreamCatalogFacadeService,
    { provide: PORTAL_CATALOG_FACADE, useExisting: XtreamCatalogFacadeService },
  ];
}
