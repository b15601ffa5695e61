import { computed, inject, Injectable, InjectionToken, type Provider } from '@angular/core';
import { injectTranslator } from '~/core/locale/translator';
import { isSeriesItem } from '~/core/portals/portal-items';
import { PORTAL_CATALOG_DETAIL_COMPONENT, PORTAL_CATALOG_FACADE } from '~/library/portal-tokens';
import { seriesWatchState, watchStateFromPercent } from '~/library/positions/watch-state';
import type { CatalogItemProgress, PortalCatalogFacade } from '~/portal/category/portal-catalog-facade';
import { ALL_CATEGORIES } from '../catalog/stalker-categories';
import { StalkerStore } from '../catalog/stalker.store';
import { stalkerFailureTexts } from '../protocol/stalker-error-texts';
import { StalkerCatalogDetailComponent } from '../detail/stalker-catalog-detail.component';
import { toStalkerCatalogItem } from '../items/stalker-catalog-items';
import { stalkerNumericId } from '../items/stalker-ids';
import type { StalkerVodItem } from '../items/stalker-records';

const MOST_SAVED_SCROLLS = 8;

/** The section whose grid the route shows. */
const SECTION = new InjectionToken<'vod' | 'series'>('Stalker section');

/** Lets the grid of films or series browse the open portal, which searches, sorts and pages itself. */
@Injectable()
class StalkerCatalogFacadeService implements PortalCatalogFacade {
  private readonly store = inject(StalkerStore);
  private readonly section = inject(SECTION);
  private readonly translate = injectTranslator();
  /** By listing; the one saved last is the newest. */
  private readonly savedScrolls = new Map<string, number>();

  readonly provider = 'stalker';
  readonly contentType = computed(() => this.section);
  readonly selectedCategory = this.store.getSelectedCategory;
  readonly selectedCategoryTitle = this.store.getSelectedCategoryName;
  readonly categoryItemCount = this.store.totalCount;
  readonly paginatedContent = this.store.getPaginatedContent;
  readonly isPaginatedContentLoading = computed(
    () => this.store.isPaginatedContentLoading() && this.paginatedContent().length === 0,
  );
  readonly isAppending = computed(
    () => this.store.isPaginatedContentLoading() && this.paginatedContent().length > 0,
  );
  readonly hasMore = this.store.hasMoreContent;
  readonly contentError = computed(() => {
    const error = this.store.contentError();
    return error ? stalkerFailureTexts(error, this.translate) : null;
  });
  readonly appendError = this.store.appendError;
  readonly selectedItem = this.store.selectedItem;
  readonly contentSortMode = computed(() => null);

  initialize(categoryId: string | null): void {
    // Links to stored titles name the section where the category is not known.
    const isCategory = categoryId !== null && categoryId !== 'vod' && categoryId !== 'series';
    this.store.selectSection(this.section, isCategory ? categoryId : ALL_CATEGORIES);
  }

  setSearchQuery(query: string): void {
    this.store.setSearchPhrase(query);
  }

  setContentSortMode(): void {
    // The portal's order is the only one.
  }

  loadMore(): void {
    void this.store.nextPage();
  }

  retry(): void {
    void this.store.retryContentPage();
  }

  retryAppend(): void {
    void this.store.retryContentPage();
  }

  showItem(item: StalkerVodItem | null): void {
    if (!item) return this.store.clearSelectedItem();
    this.store.setSelectedItem(toStalkerCatalogItem(item));
    // What another page hands over may have been stored long ago.
    if (!this.paginatedContent().some(({ id }) => id === item.id))
      void this.store.refreshEmbeddedSeriesSelection();
  }

  getItemProgress(item: object): CatalogItemProgress {
    const id = stalkerNumericId((item as StalkerVodItem).id);
    if (id === null) return {};
    if (this.section === 'series' || isSeriesItem(item)) {
      return { watchState: seriesWatchState(this.store.hasSeriesProgress(id)) };
    }
    const progress = this.store.getProgressPercent(id, 'vod');
    return { progress, watchState: watchStateFromPercent(progress) };
  }

  saveScrollPosition(pixels: number): void {
    const listing = this.listing();
    this.savedScrolls.delete(listing);
    this.savedScrolls.set(listing, pixels);
    const [oldest] = this.savedScrolls.keys();
    if (this.savedScrolls.size > MOST_SAVED_SCROLLS) this.savedScrolls.delete(oldest);
  }

  consumeSavedScrollPosition(): number | null {
    const listing = this.listing();
    const pixels = this.savedScrolls.get(listing) ?? null;
    this.savedScrolls.delete(listing);
    return pixels;
  }

  private listing(): string {
    return [this.store.portalKey(), this.store.selectedCategoryId(), this.store.searchPhrase()].join('|');
  }
}

export function provideStalkerCatalogFacade(section: 'vod' | 'series'): Provider[] {
  return [
    { provide: SECTION, useValue: section },
    StalkerCatalogFacadeService,
    { provide: PORTAL_CATALOG_FACADE, useExisting: StalkerCatalogFacadeService },
    { provide: PORTAL_CATALOG_DETAIL_COMPONENT, useValue: StalkerCatalogDetailComponent },
  ];
}
