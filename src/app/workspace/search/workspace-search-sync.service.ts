import { DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { HistoryEntry } from '~/navigation/history-entry';
import { PortalStores } from '~/navigation/portal-stores';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import { SettingsSearchService } from '~/settings/search/settings-search.service';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';

const SEARCH_APPLY_DEBOUNCE_MS = 350;

/** Keeps the typed text apart from the query in effect, and that one the same in the address and the catalogues. */
@Injectable()
export class WorkspaceSearchSyncService {
  private readonly router = inject(Router);
  private readonly routeState = inject(WorkspaceRouteStateService);
  private readonly stores = inject(PortalStores);
  private readonly settings = inject(SettingsSearchService);
  private readonly entry = inject(HistoryEntry);
  private readonly pendingApply = new RestartableTimer();
  /** The navigation during which something was typed last. */
  private typedDuring: number | undefined;

  /** As typed. */
  readonly searchQuery = signal('');
  /** In effect; trimmed. */
  readonly appliedSearchQuery = signal('');

  constructor() {
    const destroyRef = inject(DestroyRef);
    destroyRef.onDestroy(() => this.cancelPendingSearchApply());
    destroyRef.onDestroy(this.settings.onReveal(() => this.setSearchState('')));
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.followNavigation(event);
    });
    this.syncSearchFromRoute();
    effect(() => this.passToCatalog(this.appliedSearchQuery()));
    // Whoever opens a title has found it: what is still to take effect would close it.
    effect(() => this.entry.hasTitle() && untracked(() => this.syncSearchFromRoute()));
    effect(() => {
      const isWritten = this.appliedSearchQuery() === this.queryOf(this.routeState.currentUrl());
      // While another page is on its way, writing the old address would call it off.
      if (!isWritten && !this.router.currentNavigation()) untracked(() => this.showHits());
    });
    // Settings are few: they are searched with every letter.
    effect(() => this.settings.query.set(this.routeState.isSettingsRoute() ? this.searchQuery() : ''));
  }

  onSearchInput(text: string): void {
    this.typedDuring = this.router.currentNavigation()?.id;
    this.searchQuery.set(text);
    this.pendingApply.start(SEARCH_APPLY_DEBOUNCE_MS, () => this.applySearchQuery(text));
  }

  applySearchQuery(text: string): void {
    this.cancelPendingSearchApply();
    this.appliedSearchQuery.set(text.trim());
  }

  setSearchState(text: string): void {
    this.applySearchQuery(text);
    this.searchQuery.set(text.trim());
  }

  cancelPendingSearchApply(): void {
    this.pendingApply.stop();
  }

  syncSearchFromRoute(): void {
    this.syncSearchFromUrl(this.routeState.currentUrl());
  }

  syncSearchFromUrl(url: string): void {
    this.setSearchState(parseWorkspaceRoute(url).usesQuerySearch ? this.queryOf(url) : '');
  }

  /** Writes the query in effect into the address, and closes a title that is open. Back leads to it again. */
  showHits(): void {
    const { usesQuerySearch, titleSection } = this.routeState.currentRoute();
    if (!usesQuerySearch) return;
    const q = this.appliedSearchQuery() || undefined;
    if (q && titleSection) {
      void this.router.navigate([titleSection], { queryParams: { q }, info: this });
      return;
    }
    if (q) this.entry.showList();
    this.entry.changeQuery({ q }, this);
  }

  private followNavigation({ id, urlAfterRedirects: url }: NavigationEnd): void {
    // What was typed since the address was written stays.
    if (this.router.lastSuccessfulNavigation()?.extras.info === this) return;
    // So does what was typed while the page was being opened.
    const isForThisPage = id === this.typedDuring && parseWorkspaceRoute(url).usesQuerySearch;
    if (isForThisPage) this.applySearchQuery(untracked(this.searchQuery));
    else this.syncSearchFromUrl(url);
  }

  /** Empty also when it is there more than once. */
  private queryOf(url: string): string {
    const query: unknown = this.router.parseUrl(url).queryParams['q'];
    return typeof query === 'string' ? query : '';
  }

  private passToCatalog(query: string): void {
    const provider = this.routeState.currentContext()?.provider;
    const section = this.routeState.currentSection();
    const [xtream, stalker] = [this.stores.xtream(), this.stores.stalker()];
    untracked(() => {
      switch (`${provider}/${section}`) {
        case 'xtreams/vod':
        case 'xtreams/series':
        case 'xtreams/live':
          return xtream?.setCategorySearchTerm(query);
        case 'stalker/vod':
        case 'stalker/series':
        case 'stalker/itv':
        case 'stalker/radio':
          return stalker?.setSearchPhrase(query);
      }
    });
  }
}
