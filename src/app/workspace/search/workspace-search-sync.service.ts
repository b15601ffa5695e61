import { DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { PortalStores } from '~/navigation/portal-stores';
import { parseWorkspaceRoute } from '~/navigation/workspace-route';
import { SettingsSearchService } from '~/settings/search/settings-search.service';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { readQueryParam, stripQueryAndHash, syncSearchQueryParam } from './url-query';

const SEARCH_APPLY_DEBOUNCE_MS = 350;

/** Keeps the typed text apart from the query in effect, and that one the same in the address and the catalogues. */
@Injectable()
export class WorkspaceSearchSyncService {
  private readonly router = inject(Router);
  private readonly routeState = inject(WorkspaceRouteStateService);
  private readonly stores = inject(PortalStores);
  private readonly settings = inject(SettingsSearchService);
  private readonly pendingApply = new RestartableTimer();
  private lastSyncedUrl: string | null = null;

  /** As typed. */
  readonly searchQuery = signal('');
  /** In effect; trimmed. */
  readonly appliedSearchQuery = signal('');

  constructor() {
    const destroyRef = inject(DestroyRef);
    destroyRef.onDestroy(() => this.cancelPendingSearchApply());
    destroyRef.onDestroy(this.settings.onReveal(() => this.setSearchState('')));
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) this.syncSearchFromUrl(event.urlAfterRedirects);
    });
    this.syncSearchFromRoute();
    effect(() => this.passToCatalog(this.appliedSearchQuery()));
    effect(() => this.writeToAddress(this.appliedSearchQuery()));
    // Settings are few: they are searched with every letter.
    effect(() => this.settings.query.set(this.routeState.isSettingsRoute() ? this.searchQuery() : ''));
  }

  onSearchInput(text: string): void {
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
    const previousUrl = this.lastSyncedUrl;
    this.lastSyncedUrl = url;
    const query = parseWorkspaceRoute(url).usesQuerySearch ? readQueryParam(this.router, url, 'q') : '';
    // What was typed since the address was written stays.
    const isOwnChange =
      previousUrl !== null &&
      stripQueryAndHash(previousUrl) === stripQueryAndHash(url) &&
      query.trim() === untracked(this.appliedSearchQuery) &&
      this.router.lastSuccessfulNavigation()?.trigger === 'imperative';
    if (!isOwnChange) this.setSearchState(query);
  }

  private writeToAddress(query: string): void {
    const url = this.routeState.currentUrl();
    // While another page is on its way, writing the old address would call it off.
    if (this.router.currentNavigation() || !this.routeState.currentRoute().usesQuerySearch) return;
    untracked(() => syncSearchQueryParam(this.router, url, query));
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
