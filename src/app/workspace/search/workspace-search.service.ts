/*
 * Describes the search field for the page on screen and carries out what is entered in it. Signals
 * from the route, the stores and the runtime are gathered into one capability, from which the
 * placeholder, the labels and the enabled state are read. Typing is handed to the sync service,
 * which owns both the typed text and the query in effect. Enter applies the text at once and then
 * reveals a setting, opens a search page or shows the hits on the current one.
 */
import { computed, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { PortalStores } from '~/navigation/portal-stores';
import { WorkspaceHeaderContextService } from '~/navigation/workspace-header-context.service';
import { SettingsSearchService } from '~/settings/search/settings-search.service';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';
import { buildSearchCapability, isGloballySearchable } from './search-capability';
import { WorkspaceSearchSyncService } from './workspace-search-sync.service';

/** The search field of the page on screen. */
@Injectable()
export class WorkspaceSearchService {
  private readonly router = inject(Router);
  private readonly runtime = inject(RuntimeService);
  private readonly routeState = inject(WorkspaceRouteStateService);
  private readonly searchSync = inject(WorkspaceSearchSyncService);
  private readonly settingsSearch = inject(SettingsSearchService);
  private readonly stores = inject(PortalStores);
  private readonly headerContext = inject(WorkspaceHeaderContextService);

  readonly searchQuery = this.searchSync.searchQuery.asReadonly();
  readonly canSearchGlobally = computed(
    () => this.runtime.isDesktopShell && this.routeState.playlists().some(isGloballySearchable),
  );
  /**
   * A selected category without a name is shown as "all categories"; with no selection the result
   * is empty.
   */
  private readonly searchCategoryName = computed(() => {
    switch (this.routeState.currentContext()?.provider) {
      case 'xtreams': {
        const category = this.stores.xtream()?.getSelectedCategory();
        return category ? category.name || this.routeState.translateText('PORTALS.ALL_CATEGORIES') : '';
      }
      case 'stalker':
        return this.stores.stalker()?.getSelectedCategoryName().trim() ?? '';
      default:
        return '';
    }
  });
  /**
   * Away from the dashboard, or when its source is no Xtream one, the id is undefined, no playlist
   * matches and the name is empty.
   */
  private readonly dashboardSourceName = computed(() => {
    const id = this.routeState.dashboardXtreamContext()?.playlistId;
    const source = this.routeState.playlists().find(({ _id }) => _id === id);
    return source?.title || source?.filename || '';
  });
  /** A portal that searches by itself doesn't for live channels; these are filtered here, as far as they are loaded. */
  private readonly isLoadedOnly = computed(() => {
    if (this.routeState.currentContext()?.provider !== 'stalker') return false;
    if (!this.searchSync.appliedSearchQuery()) return false;
    const section = this.routeState.currentSection();
    // Radio counts as soon as there is a query, `itv` until its full list is active. A store that
    // isn't there yet counts as not fully loaded.
    return section === 'radio' || (section === 'itv' && !this.stores.stalker()?.itvFullListActive());
  });

  /**
   * The single place where these inputs meet; the signals below only pick parts of the result, so
   * they can't contradict each other.
   */
  readonly searchCapability = computed(() =>
    buildSearchCapability(
      {
        route: this.routeState.currentRoute(),
        dashboardXtreamContext: this.routeState.dashboardXtreamContext(),
        dashboardSourceName: this.dashboardSourceName(),
        canSearchGlobally: this.canSearchGlobally(),
        categoryName: this.searchCategoryName(),
        isLoadedOnly: this.isLoadedOnly(),
      },
      this.routeState.translateText,
    ),
  );
  /** The full guide hides the list that would be filtered, and has fields of its own. */
  private readonly isListHidden = computed(() => this.headerContext.action()?.active?.() ?? false);
  readonly canUseSearch = computed(
    () => this.searchCapability().behavior !== 'disabled' && !this.isListHidden(),
  );
  readonly searchPlaceholder = computed(() => this.searchCapability().placeholderKey);
  readonly searchScopeLabel = computed(() => this.searchCapability().scopeLabel);
  readonly searchStatusLabel = computed(() => this.searchCapability().statusLabel);

  onSearchInput(text: string): void {
    this.searchSync.onSearchInput(text);
  }

  onSearchEnter(text: string): void {
    const query = text.trim();
    // The field shows the trimmed text even if the method returns early for a setting.
    this.searchSync.searchQuery.set(query);
    if (this.routeState.isSettingsRoute()) {
      const [hit] = this.settingsSearch.search(query, 1);
      // Returns before the query is applied. The sync service listens for a reveal and empties the
      // search itself.
      if (hit) return this.settingsSearch.reveal(hit.entry);
    }
    // Also stops the running debounce, so the same text isn't applied a second time. It has to
    // come before `showHits`, which reads the query in effect.
    this.searchSync.applySearchQuery(query);
    const { advancedRouteTarget } = this.searchCapability();
    if (advancedRouteTarget) this.openSearchPage(advancedRouteTarget, query);
    // Also for the query that a title was found by.
    else if (query) this.searchSync.showHits();
  }

  /** Opens the full search of the source on screen. Only portals have one. */
  openPlaylistSearchFromPalette(query: string): void {
    // The dashboard's address names no source, so the Xtream source shown there is taken first.
    const source = this.routeState.dashboardXtreamContext() ?? this.routeState.currentContext();
    if (!source) return;
    // Set before navigating, so field and address agree. For a `playlists` source this is all that
    // happens, as the query then applies to the page on screen.
    this.searchSync.setSearchState(query);
    if (source.provider === 'playlists') return;
    this.openSearchPage(['/workspace', source.provider, source.playlistId, 'search'], query);
  }

  private openSearchPage(path: string[], q: string): void {
    // An empty query leaves the parameter out instead of writing a bare `q=`.
    void this.router.navigate(path, { queryParams: q ? { q } : {} });
  }
}
