/*
 * Holds the state of a title search and pages through its answers. The base class owns query,
 * results and state; its subclasses supply `find` and the signals that describe where they search,
 * one for the open source and one for all of them. A search, a further page and a retry all go
 * through `load`, which numbers its requests so that only the latest may change anything. Both
 * subclasses are root services, so their results last from one visit of the page to the next.
 */
import { computed, inject, Injectable, type Signal, signal } from '@angular/core';
import type {
  ContentType,
  GlobalSearchResult,
  ResultPage,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { measurePhase, PERFORMANCE_PHASES } from '~/core/logging/performance-phase';
import { readLocalJson, writeLocalJson } from '~/core/storage/local-storage';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { channelHeading } from '~/widgets/channels/channel-heading';
import { RESULTS_START } from '~/widgets/search/search-layout.component';
import { XtreamStore } from '../store/xtream.store';

/**
 * Queries are compared as JSON, so a difference in any field, the order of `types` included, makes
 * a new search.
 */
export interface TitleQuery {
  term: string;
  types: ContentType[];
  /** Leaves out what is in hidden categories. */
  excludeHidden: boolean;
  /** Null for all sources. */
  playlistId: string | null;
  /** Of the parental lock: what was found under another one may be withheld now. */
  lockVersion: number;
}

export type SearchResult = XtreamContentRow | GlobalSearchResult;
export type TypeFilters = Readonly<Record<ContentType, boolean>>;

const SEARCH_PAGE_SIZE = 100;

/** Pages through what a search finds, and keeps it while the user looks at one of the results. */
export abstract class TitleSearch {
  private readonly logger = createLogger('XtreamSearchResults');
  private readonly requests = createLatestRequestTracker();
  private query: TitleQuery | null = null;
  /**
   * What retry asks for again; set at the start of each load.
   */
  private lastPage: ResultPage = { offset: 0, limit: SEARCH_PAGE_SIZE };

  abstract readonly minTermLength: number;
  abstract readonly playlistId: Signal<string | null>;
  /** Changes with the titles that can be found. */
  abstract readonly catalogue: Signal<unknown>;
  abstract readonly isCatalogueLoading: Signal<boolean>;
  readonly filters = signal<TypeFilters>({ live: true, movie: true, series: true });

  /** Pages go by these. */
  private readonly found = signal<readonly SearchResult[]>([]);
  /** The headings among channels play nothing. */
  readonly results = computed(() =>
    this.found().filter(({ type, title }) => type !== 'live' || channelHeading(title) === null),
  );
  readonly hasMore = signal(false);
  /**
   * 'searching' loads from the start of the list, 'appending' loads a page behind what is there.
   * 'failed' stays until a retry or another search.
   */
  readonly state = signal<'idle' | 'searching' | 'appending' | 'failed'>('idle');
  /** Where the results were left. */
  place = RESULTS_START;

  /**
   * Has to answer from `offset` on with up to `limit` titles, in an order that is the same from
   * call to call; otherwise pages would overlap or leave gaps.
   */
  protected abstract find(query: TitleQuery, page: ResultPage): Promise<readonly SearchResult[]>;

  setFilter(type: ContentType, isOn: boolean): void {
    this.filters.update((filters) => ({ ...filters, [type]: isOn }));
  }

  /** Null finds nothing. The same query once more brings the shown results up to date. */
  async search(query: TitleQuery | null): Promise<void> {
    if (!query || JSON.stringify(query) !== JSON.stringify(this.query)) {
      // Makes a running request outdated. With a null query this is the only thing that does so,
      // as load then returns before it starts a request.
      this.requests.start();
      this.found.set([]);
      this.hasMore.set(false);
      this.state.set('idle');
      this.place = RESULTS_START;
    }
    this.query = query;
    // A repeated query asks for as many titles as are there: with 200 found it loads 200 from the
    // start, so the list doesn't shrink to one page. After a reset this is the plain page size.
    await this.load({ offset: 0, limit: Math.max(this.found().length, SEARCH_PAGE_SIZE) });
  }

  async loadMore(): Promise<void> {
    // Scrolling may call this many times. A running load and a failed one both hold it off, and
    // after a failure only retry goes on.
    if (!this.hasMore() || this.state() !== 'idle') return;
    // Counts the found titles and not the shown ones: headings left out of `results` still take up
    // places in the source's order.
    await this.load({ offset: this.found().length, limit: SEARCH_PAGE_SIZE });
  }

  async retry(): Promise<void> {
    await this.load(this.lastPage);
  }

  private async load(page: ResultPage): Promise<void> {
    if (!this.query) return;
    const { offset, limit } = page;
    const request = this.requests.start();
    this.lastPage = page;
    this.state.set(offset > 0 ? 'appending' : 'searching');
    try {
      // One more tells whether there is another page.
      const found = await this.find(this.query, { offset, limit: limit + 1 });
      // A newer request owns the state by now, so a late answer leaves without touching it.
      if (!this.requests.isLatest(request)) return;
      // Everything from `offset` on is replaced: offset 0 exchanges the whole list, offset 100
      // keeps the first 100 titles. The extra title is cut off and comes again with the next page.
      measurePhase(
        PERFORMANCE_PHASES.XTREAM_SEARCH_RESULTS,
        () => this.found.update((before) => [...before.slice(0, offset), ...found.slice(0, limit)]),
        () => found.length,
      );
      // With a limit of 100, 101 titles mean that there is more, while exactly 100 mean the end.
      this.hasMore.set(found.length > limit);
      this.state.set('idle');
    } catch (error) {
      if (!this.requests.isLatest(request)) return;
      this.logger.error('Error searching titles', error);
      // What was found before stays, and so does `hasMore`.
      this.state.set('failed');
    }
  }
}

/** The search in the open Xtream source. */
@Injectable({ providedIn: 'root' })
export class XtreamSourceSearch extends TitleSearch {
  private readonly dataSource = inject(XtreamDataSource);
  private readonly store = inject(XtreamStore);
  override readonly minTermLength = 3;
  override readonly playlistId = this.store.playlistId;
  /**
   * The array is new at each computation, so the lists in it are compared by identity. Dependents
   * hear of a change only when one of the three lists has been replaced.
   */
  override readonly catalogue = computed(
    () => [this.store.liveStreams(), this.store.vodStreams(), this.store.serialStreams()],
    { equal: (lists, others) => lists.every((list, at) => list === others[at]) },
  );
  /**
   * A type whose loading hasn't begun counts as loading too, so an empty list isn't taken for a
   * final answer too early.
   */
  override readonly isCatalogueLoading = computed(() =>
    Object.values(this.store.contentLoadStateByType()).some(
      (state) => state === 'idle' || state === 'loading',
    ),
  );

  protected override async find(query: TitleQuery, page: ResultPage): Promise<readonly SearchResult[]> {
    const { playlistId, term, types, excludeHidden } = query;
    return playlistId ? this.dataSource.searchContent(playlistId, term, types, excludeHidden, page) : [];
  }
}

const FILTERS_KEY = 'global-search-type-filters';

/** The search over all Xtream and M3U sources, which only the desktop version has. */
@Injectable({ providedIn: 'root' })
export class XtreamGlobalSearch extends TitleSearch {
  private readonly lock = inject(ParentalLockService);
  override readonly minTermLength = 2;
  /**
   * No single source is open here, so a result has to bring its own playlist id to be linked.
   */
  override readonly playlistId = signal(null);
  /**
   * Constant: a change in some source doesn't repeat this search.
   */
  override readonly catalogue = signal(null);
  override readonly isCatalogueLoading = signal(false);

  constructor() {
    super();
    const stored = (readLocalJson(FILTERS_KEY) ?? {}) as Partial<Record<ContentType, unknown>>;
    // A type that was never stored is on: `{ movie: false }` switches off films and leaves the
    // other two on.
    const isOn = (type: ContentType): boolean => stored[type] !== false;
    // Sets the signal directly, because setFilter would write the values just read back to
    // storage.
    this.filters.set({ live: isOn('live'), movie: isOn('movie'), series: isOn('series') });
  }

  override setFilter(type: ContentType, isOn: boolean): void {
    super.setFilter(type, isOn);
    writeLocalJson(FILTERS_KEY, this.filters());
  }

  protected override async find(query: TitleQuery, page: ResultPage): Promise<readonly SearchResult[]> {
    // Comes before both the check of the lock and the question to the host, so that neither runs
    // ahead of it.
    await this.lock.hostFollows();
    // Answers with nothing and doesn't ask the host at all.
    if (this.lock.withholdsEverything()) return [];
    const { term, types, excludeHidden } = query;
    return askDesktopHost('dbGlobalSearch', term, types, excludeHidden, undefined, page);
  }
}
