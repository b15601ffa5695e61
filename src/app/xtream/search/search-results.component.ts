/*
 * Shows the title search for one Xtream source or for all sources; the route data decide which
 * when the component is created. The term in the URL, the type filters, the hidden-category switch
 * and the lock version are combined into one query signal, and an effect hands each new query to
 * the search service. That service is provided in root and outlives the component, so results and
 * scroll place are still there when the user comes back from a title. Opening a result stores the
 * place first and then navigates.
 */
import {
  afterNextRender,
  Component,
  computed,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatCheckbox } from '@angular/material/checkbox';
import { MatIcon } from '@angular/material/icon';
import { ActivatedRoute, Router } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { ContentType } from '~common/portals/xtream-records';
import { isSearchable } from '~common/text/plain-text';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { CountKeyPipe } from '~/core/locale/count-key';
import { readLocalText, writeLocalText } from '~/core/storage/local-storage';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { HistoryEntry } from '~/navigation/history-entry';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { ResultsGridDirective } from '~/widgets/search/results-grid.directive';
import { SearchLayoutComponent } from '~/widgets/search/search-layout.component';
import { XtreamStore } from '../store/xtream.store';
import { groupSearchResultsByPlaylist, searchResultLink, searchResultType } from './search-result';
import {
  type SearchResult,
  type TitleQuery,
  type TitleSearch,
  XtreamGlobalSearch,
  XtreamSourceSearch,
} from './title-search';

const GROUPING_KEY = 'global-search-group-by-playlist';
const EXCLUDE_HIDDEN_KEY = 'xtream-search-exclude-hidden';

const TYPES: readonly { type: ContentType; labelKey: string }[] = [
  { type: 'live', labelKey: 'PORTALS.SIDEBAR.LIVE_TV' },
  { type: 'movie', labelKey: 'PORTALS.SIDEBAR.MOVIES' },
  { type: 'series', labelKey: 'PORTALS.SIDEBAR.SERIES' },
];

/** Finds titles in the open Xtream source or, on a route with `isGlobalSearch`, in all sources. */
@Component({
  selector: 'app-search-results',
  templateUrl: './search-results.component.html',
  styleUrl: './search-results.component.scss',
  imports: [
    AmountPipe,
    ContentCardComponent,
    CountKeyPipe,
    MatCheckbox,
    MatIcon,
    ResultsGridDirective,
    SearchLayoutComponent,
    TranslatePipe,
  ],
})
export class SearchResultsComponent {
  private readonly route = inject(ActivatedRoute);
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  private readonly lock = inject(ParentalLockService);
  private readonly layout = viewChild.required(SearchLayoutComponent);

  /**
   * Taken from the snapshot once, because the service injected below can't be exchanged later.
   */
  protected readonly isGlobalSearch = this.route.snapshot.data['isGlobalSearch'] === true;
  protected readonly search = inject<TitleSearch>(
    this.isGlobalSearch ? XtreamGlobalSearch : XtreamSourceSearch,
  );
  protected readonly types = TYPES;
  protected readonly typeOf = searchResultType;
  /** The web version hides no categories. */
  protected readonly canExcludeHidden = inject(RuntimeService).supportsXtreamSqliteDataSource;
  /**
   * On unless 'false' was stored, so a user who has never chosen gets it switched on.
   */
  protected readonly excludeHidden = signal(readLocalText(EXCLUDE_HIDDEN_KEY) !== 'false');
  /**
   * Grouping is for the global search; within one source it starts off whatever is stored.
   */
  protected readonly isGrouped = signal(this.isGlobalSearch && readLocalText(GROUPING_KEY) !== 'false');

  protected readonly term = routeQueryParamSignal(this.route, 'q', (text) => text?.trim() ?? '');
  /**
   * Null stands for "nothing to search": the term is too short or all types are switched off. The
   * lock version is part of the query so that a change of the lock makes it a different one.
   */
  private readonly query = computed((): TitleQuery | null => {
    const filters = this.search.filters();
    // Goes by the order of TYPES, not by the order of clicks, so the same choice gives the same
    // query.
    const types = TYPES.map(({ type }) => type).filter((type) => filters[type]);
    if (!isSearchable(this.term(), this.search.minTermLength) || types.length === 0) return null;
    return {
      term: this.term(),
      types,
      excludeHidden: this.excludeHidden(),
      playlistId: this.search.playlistId(),
      lockVersion: this.lock.version(),
    };
  });
  /** Tells lists of results apart. */
  protected readonly queryKey = computed(() => JSON.stringify(this.query()));
  /**
   * True only while there is nothing to show yet. A repeated search over existing results doesn't
   * count, while a catalogue that is still loading does.
   */
  protected readonly isLoading = computed(
    () =>
      this.query() !== null &&
      this.search.results().length === 0 &&
      (this.search.state() === 'searching' || this.search.isCatalogueLoading()),
  );
  /**
   * 'searching' gives null here, since it concerns the list from its start and not a further page.
   */
  protected readonly moreResults = computed(() => {
    const state = this.search.state();
    return state === 'appending' ? 'loading' : state === 'failed' ? state : null;
  });
  protected readonly groups = computed(() => {
    const items = this.search.results();
    // Ungrouped results take the shape of a single nameless group, so both cases can be read the
    // same way.
    return this.isGrouped()
      ? groupSearchResultsByPlaylist(items)
      : [{ playlistId: '', playlistName: '', items }];
  });

  constructor() {
    // The global search leaves the selected type of the store alone.
    if (!this.isGlobalSearch) inject(XtreamStore).setSelectedContentType('vod');
    effect(() => {
      // Read just to make the effect depend on it: when the catalogue changes, the same query runs
      // again and refreshes the results.
      this.search.catalogue();
      const query = this.query();
      // The search reads the found titles before its first await. Tracked, they would become a
      // dependency, and each answer would start the search anew.
      untracked(() => void this.search.search(query));
    });
    // The layout is a view child and can be read only once the view exists.
    afterNextRender(() => this.layout().restoreResultsPlace(this.search.place));
  }

  protected setExcludeHidden(isOn: boolean): void {
    this.excludeHidden.set(isOn);
    writeLocalText(EXCLUDE_HIDDEN_KEY, String(isOn));
  }

  protected setGrouped(isOn: boolean): void {
    this.isGrouped.set(isOn);
    writeLocalText(GROUPING_KEY, String(isOn));
  }

  protected open(result: SearchResult): void {
    const target = searchResultLink(result, this.search.playlistId());
    if (!target) return;
    // Must come before the navigation, while the layout still shows the results.
    this.search.place = this.layout().getResultsPlace();
    void this.router.navigate(target.link, { state: target.state });
  }

  protected goBack(): void {
    this.entry.goBackOr(`/workspace/xtreams/${this.search.playlistId()}`);
  }
}
