import { NgComponentOutlet } from '@angular/common';
import {
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  effect,
  ElementRef,
  inject,
  type OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatButton } from '@angular/material/button';
import { ActivatedRoute, NavigationSkipped, Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { leadingIdPart } from '~common/text/loose-values';
import { CountKeyPipe } from '~/core/locale/count-key';
import type { PortalItem } from '~/core/portals/portal-items';
import {
  isProviderOnlyPresentation,
  readOpenStalkerItemState,
  removeHistoryStateKeys,
} from '~/library/links/history-state';
import { PORTAL_CATALOG_DETAIL_COMPONENT, PORTAL_CATALOG_FACADE } from '~/library/portal-tokens';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { GridListComponent } from '~/widgets/grid/grid-list.component';
import { InfiniteScrollDirective } from '~/widgets/grid/infinite-scroll.directive';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { PlaylistErrorViewComponent } from '~/widgets/states/playlist-error-view.component';
import { CategoryRefineComponent } from './category-refine.component';

/** What the entry of the browser's history has of a title that is open, and of the card that it was opened by. */
const OPENED = [
  'openStalkerItem',
  'openFavoriteItem',
  'openRecentItem',
  'detailPresentation',
  'stalkerReturnByHistory',
  'stalkerReturnTo',
  'openedCard',
];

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
    FocusableDirective,
    GridListComponent,
    IllustratedMessageComponent,
    InfiniteScrollDirective,
    MatButton,
    NgComponentOutlet,
    PlaylistErrorViewComponent,
    TranslatePipe,
  ],
})
export class CategoryContentViewComponent implements OnInit {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly destroyRef = inject(DestroyRef);
  protected readonly catalog = inject(PORTAL_CATALOG_FACADE);
  private readonly detailComponent = inject(PORTAL_CATALOG_DETAIL_COMPONENT);

  protected readonly searchTerm = routeQueryParamSignal(this.route, 'q');
  protected readonly items = computed(() => this.catalog.paginatedContent() ?? []);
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

  /** The title that was handed over to be shown without its download. */
  private readonly providerOnlyId = signal('');
  protected readonly detail = computed(() => (this.catalog.selectedItem() ? this.detailComponent : null));
  protected readonly detailInputs = computed(() => {
    if (this.catalog.provider !== 'stalker') return undefined;
    const id = this.providerOnlyId();
    return { providerOnly: id !== '' && id === identityOf(this.catalog.selectedItem()) };
  });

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
    const path = location.pathname;
    const followHere = (): void => {
      if (location.pathname === path) this.followHistory();
    };
    window.addEventListener('popstate', followHere);
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // Links to the grid do nothing else while a title stands in its place.
      const isLink = this.router.currentNavigation()?.trigger === 'imperative';
      if (event instanceof NavigationSkipped && isLink) this.catalog.closeItem?.();
    });
    this.destroyRef.onDestroy(() => window.removeEventListener('popstate', followHere));
    afterRenderEffect({ write: () => this.beginAtTop() });
    afterRenderEffect({ write: () => this.restorePlace() });
    this.destroyRef.onDestroy(() => {
      if (!this.catalog.selectedItem()) this.catalog.saveScrollPosition?.(this.scrollTop);
    });
  }

  /** Not earlier: the source has to be the one of this address. */
  ngOnInit(): void {
    this.route.paramMap.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((params) => {
      this.providerOnlyId.set('');
      this.catalog.initialize(params.get('categoryId'));
      this.followHistory();
    });
    this.route.queryParamMap.pipe(takeUntilDestroyed(this.destroyRef)).subscribe((params) => {
      this.catalog.setSearchQuery?.(params.get('q') ?? '');
      if (params.has('page')) this.dropPageParameter();
    });
  }

  protected open(item: object): void {
    this.catalog.saveScrollPosition?.(this.scrollTop);
    this.providerOnlyId.set('');
    // With the address of the grid, so that every way back finds it. The list may have been read again since.
    const openedCard = this.items().findIndex((one) => identityOf(one) === identityOf(item));
    history.replaceState({ ...history.state, openedCard }, '');
    const commands = this.catalog.selectItem(item);
    if (!commands) {
      // As an entry of its own, so that Back leads to the grid. The router has values of its own in it.
      const opened = { openStalkerItem: item, stalkerReturnByHistory: identityOf(item) };
      history.pushState({ ...history.state, ...opened }, '');
      return;
    }
    void this.router.navigate([...commands], { relativeTo: this.route, queryParamsHandling: 'preserve' });
  }

  /**
   * Titles that are shown in place of the grid have no address. The entry of the browser's history has them, be they
   * opened here or by another page.
   */
  private followHistory(): void {
    if (!this.catalog.closeItem) return;
    const item = readOpenStalkerItemState(history.state);
    if (!item) {
      this.catalog.closeItem();
      return;
    }
    if (this.grid()) this.catalog.saveScrollPosition?.(this.scrollTop);
    this.catalog.selectItem(item);
    this.catalog.refreshSnapshotSelection?.();
    this.providerOnlyId.set(isProviderOnlyPresentation(history.state) ? identityOf(item) : '');
  }

  /** From addresses of a time when the grid had pages. */
  private dropPageParameter(): void {
    void this.router.navigate([], {
      relativeTo: this.route,
      queryParams: { page: null },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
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
    else if (this.isRestoreDue && !this.catalog.isPaginatedContentLoading()) {
      this.isRestoreDue = false;
      const top = this.catalog.consumeSavedScrollPosition?.() ?? 0;
      const { openedCard = null } = (history.state ?? {}) as { openedCard?: number | null };
      removeHistoryStateKeys(OPENED);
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
