import { NgComponentOutlet } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  untracked,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { leadingIdPart } from '~common/text/loose-values';
import { CountKeyPipe } from '~/core/locale/count-key';
import type { PortalItem } from '~/core/portals/portal-items';
import { hasSameContent } from '~/core/same-content';
import { isProviderOnlyPresentation, readOpenStalkerItemState } from '~/library/links/history-state';
import { PORTAL_CATALOG_DETAIL_COMPONENT, PORTAL_CATALOG_FACADE } from '~/library/portal-tokens';
import { HistoryEntry } from '~/navigation/history-entry';
import { routeParamSignal, routeQueryParamSignal } from '~/navigation/route-signals';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { InfiniteScrollDirective } from '~/widgets/grid/infinite-scroll.directive';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';
import { CategoryRefineComponent } from './category-refine.component';

/**
 * The films or series of one category, from whatever source the route names with `PORTAL_CATALOG_FACADE`. The chosen
 * title opens on its own page, or here in place of the grid.
 */
@Component({
  selector: 'app-category-content-view',
  templateUrl: './category-content-view.component.html',
  styleUrl: './category-content-view.component.scss',
  imports: [
    CategoryRefineComponent,
    CountKeyPipe,
    GridListComponent,
    InfiniteScrollDirective,
    MatButton,
    MatIcon,
    NgComponentOutlet,
    PlaylistErrorViewComponent,
    TranslatePipe,
  ],
})
export class CategoryContentViewComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  protected readonly catalog = inject(PORTAL_CATALOG_FACADE);
  private readonly detailComponent = inject(PORTAL_CATALOG_DETAIL_COMPONENT);

  protected readonly searchTerm = routeQueryParamSignal(this.route, 'q');
  protected readonly items = computed(() => this.catalog.paginatedContent() ?? []);
  /** Of an Xtream source the whole list comes, maybe behind its first titles. */
  protected readonly isFilling = computed(
    () =>
      this.catalog.provider === 'xtream' &&
      (this.catalog.isPaginatedContentLoading() || this.catalog.isAppending()),
  );
  protected readonly progressOf = (item: object) => this.catalog.getItemProgress(item);
  /** Names the listing: another one begins at its top. */
  protected readonly listing = computed(() => {
    const category = this.catalog.selectedCategory();
    return [
      this.catalog.contentType(),
      category?.category_id ?? category?.id,
      this.searchTerm(),
      this.catalog.contentSortMode(),
      this.catalog.minRating?.(),
    ].join('|');
  });

  private readonly categoryId = routeParamSignal(this.route, 'categoryId', (id) => id);
  /** Titles without an address of their own are in the entry of the browser's history, whoever opened them. */
  private readonly opened = computed(() => readOpenStalkerItemState(this.entry.state()), {
    equal: hasSameContent,
  });
  protected readonly detail = computed(() => (this.catalog.selectedItem() ? this.detailComponent : null));
  protected readonly detailInputs = computed(() =>
    this.catalog.provider === 'stalker'
      ? { providerOnly: isProviderOnlyPresentation(this.entry.state()) }
      : undefined,
  );

  private readonly gridList = viewChild(GridListComponent);
  private readonly grid = viewChild<unknown, ElementRef<HTMLElement>>(GridListComponent, {
    read: ElementRef,
  });
  /** Read off the grid at each step: when the page goes, the grid has gone before it. */
  private scrollTop = 0;
  private shownListing: string | undefined;
  private isRestoreDue = true;

  constructor() {
    effect((onCleanup) => {
      const grid = this.grid()?.nativeElement;
      if (!grid) return;
      const remember = (): void => void (this.scrollTop = grid.scrollTop);
      grid.addEventListener('scroll', remember, { passive: true });
      onCleanup(() => grid.removeEventListener('scroll', remember));
    });
    effect(() => {
      const [categoryId, searchTerm] = [this.categoryId(), this.searchTerm()];
      untracked(() => {
        this.catalog.initialize(categoryId);
        this.catalog.setSearchQuery?.(searchTerm);
      });
    });
    effect(() => {
      const item = this.opened();
      untracked(() => this.showItem(item));
    });
    afterRenderEffect({ write: () => this.beginAtTop() });
    afterRenderEffect({ write: () => this.restorePlace() });
    inject(DestroyRef).onDestroy(() => {
      if (!this.catalog.selectedItem()) this.catalog.saveScrollPosition?.(this.scrollTop);
      this.catalog.showItem?.(null);
    });
  }

  protected open(item: object): void {
    // With the address of the grid, so that every way back finds it. The list may have been read again since.
    const openedCard = this.items().findIndex((one) => identityOf(one) === identityOf(item));
    this.entry.replace({ openedCard });
    const path = this.catalog.pathTo?.(item);
    if (!path) return this.entry.push({ openStalkerItem: item });
    void this.router.navigate([...path], { relativeTo: this.route, queryParamsHandling: 'preserve' });
  }

  private showItem(item: object | null): void {
    if (item && this.grid()) this.catalog.saveScrollPosition?.(this.scrollTop);
    this.catalog.showItem?.(item);
  }

  private beginAtTop(): void {
    const listing = this.listing();
    const isAnother = this.shownListing !== undefined && this.shownListing !== listing;
    this.shownListing = listing;
    if (isAnother) this.grid()?.nativeElement.scrollTo({ top: 0, behavior: 'instant' });
  }

  /** Once for each time that the grid comes back from a title. */
  private restorePlace(): void {
    if (this.catalog.selectedItem()) this.isRestoreDue = true;
    else if (this.isRestoreDue && !this.catalog.isPaginatedContentLoading() && !this.isFilling()) {
      this.isRestoreDue = false;
      const top = this.catalog.consumeSavedScrollPosition?.() ?? 0;
      const { openedCard = null } = untracked(this.entry.state) as { openedCard?: number | null };
      if (openedCard !== null) this.entry.replace({ openedCard: undefined });
      // By then the grid knows how long it is.
      const show = (): void => this.gridList()?.returnTo(top, openedCard);
      if (top > 0 || openedCard !== null) requestAnimationFrame(() => requestAnimationFrame(show));
    }
  }
}

/** Tells the titles of a Stalker portal apart; empty without an id. */
function identityOf(item: PortalItem | null | undefined): string {
  return leadingIdPart(item?.id ?? item?.series_id ?? item?.movie_id ?? item?.stream_id);
}
