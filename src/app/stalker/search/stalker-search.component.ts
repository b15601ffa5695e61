import {
  afterNextRender,
  Component,
  computed,
  DestroyRef,
  effect,
  inject,
  Injector,
  untracked,
  viewChild,
} from '@angular/core';
import { MatRadioModule } from '@angular/material/radio';
import { ActivatedRoute } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import type { PortalItemEntry } from '~common/playlists/playlist';
import { firstText } from '~common/text/loose-values';
import { isSearchable } from '~common/text/plain-text';
import { injectTranslator } from '~/core/locale/translator';
import { hasSameContent } from '~/core/same-content';
import { readOpenStalkerItemState } from '~/library/links/history-state';
import { stalkerItemPlace } from '~/library/parental-lock/item-lock';
import { whenLocked } from '~/library/parental-lock/when-locked';
import { HistoryEntry } from '~/navigation/history-entry';
import { routeQueryParamSignal } from '~/navigation/route-signals';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { ResultsGridDirective } from '~/widgets/search/results-grid.directive';
import { RESULTS_START, SearchLayoutComponent } from '~/widgets/search/search-layout.component';
import { ALL_CATEGORIES } from '../catalog/stalker-categories';
import { StalkerStore } from '../catalog/stalker.store';
import { StalkerInlineDetailComponent } from '../detail/stalker-inline-detail.component';
import { toStalkerCatalogItem, toStalkerEntry } from '../items/stalker-catalog-items';
import type { StalkerVodItem } from '../items/stalker-records';
import { stalkerFailureTexts } from '../protocol/stalker-error-texts';

const MIN_TERM_LENGTH = 3;

/** Searches the films or the series of the open portal. What is found opens in place of the results. */
@Component({
  selector: 'app-stalker-search',
  templateUrl: './stalker-search.component.html',
  styleUrl: './stalker-search.component.scss',
  imports: [
    ContentCardComponent,
    MatRadioModule,
    ResultsGridDirective,
    SearchLayoutComponent,
    StalkerInlineDetailComponent,
    TranslatePipe,
  ],
})
export class StalkerSearchComponent {
  private readonly store = inject(StalkerStore);
  protected readonly entry = inject(HistoryEntry);
  private readonly injector = inject(Injector);
  private readonly translate = injectTranslator();
  private readonly layout = viewChild.required(SearchLayoutComponent);

  protected readonly types = [
    { type: 'vod', labelKey: 'PORTALS.SIDEBAR.MOVIES' },
    { type: 'series', labelKey: 'PORTALS.SIDEBAR.SERIES' },
  ] as const;
  /** Kept with the entry of the browser's history, as is the title that is open. */
  protected readonly type = computed((): 'vod' | 'series' =>
    this.entry.state()['searchedType'] === 'series' ? 'series' : 'vod',
  );
  private readonly opened = computed(() => readOpenStalkerItemState(this.entry.state()), {
    equal: hasSameContent,
  });
  /** Where the header's search field writes. */
  protected readonly term = routeQueryParamSignal(inject(ActivatedRoute), 'q', (text) => text?.trim() ?? '');
  protected readonly searchKey = computed(() => [this.store.portalKey(), this.type(), this.term()].join('|'));

  /** Null while there is nothing to search for. */
  private readonly search = computed(() => (isSearchable(this.term(), MIN_TERM_LENGTH) ? this.store : null));
  protected readonly results = computed(() => this.search()?.getPaginatedContent() ?? []);
  protected readonly hasMore = computed(() => this.search()?.hasMoreContent() ?? false);
  protected readonly isLoading = computed(
    () => this.results().length === 0 && (this.search()?.isPaginatedContentLoading() ?? false),
  );
  protected readonly failure = computed(() => {
    const error = this.search()?.contentError();
    return error ? stalkerFailureTexts(error, this.translate) : null;
  });
  protected readonly moreResults = computed(() => {
    if (this.search()?.appendError()) return 'failed';
    return this.search()?.isPaginatedContentLoading() ? 'loading' : null;
  });
  protected readonly isOpen = computed(() => this.store.selectedItem() !== undefined);
  /** Where the results were left. */
  private place = RESULTS_START;

  constructor() {
    effect(() => {
      const [type, category] = [this.type(), this.search() && ALL_CATEGORIES];
      const term = this.term();
      untracked(() => {
        this.store.setSearchPhrase(term);
        this.store.selectSection(type, category);
      });
    });
    effect(() => {
      const item = this.opened();
      untracked(() => this.showItem(item));
    });
    inject(DestroyRef).onDestroy(() => this.store.clearSelectedItem());
    whenLocked(
      () => {
        const [item, playlistId] = [this.store.selectedItem(), this.store.playlistId()];
        return item && playlistId
          ? stalkerItemPlace(playlistId, toStalkerEntry(item, this.type()))
          : undefined;
      },
      () => this.entry.forgetTitle(),
    );
  }

  protected titleOf({ o_name, name }: StalkerVodItem): string {
    return firstText(o_name, name);
  }

  protected loadMore(): void {
    void this.store.nextPage();
  }

  protected retry(): void {
    void this.store.retryContentPage();
  }

  protected choose(searchedType: 'vod' | 'series'): void {
    this.entry.replace({ searchedType });
  }

  protected open(result: StalkerVodItem): void {
    this.place = this.layout().getResultsPlace();
    this.entry.push({ openStalkerItem: result });
  }

  protected goBack(): void {
    this.entry.goBackOr(`/workspace/stalker/${this.store.playlistId()}`);
  }

  private showItem(item: PortalItemEntry | null): void {
    if (item) {
      this.store.setSelectedItem(toStalkerCatalogItem(item));
    } else if (this.store.selectedItem()) {
      this.store.clearSelectedItem();
      const restore = (): void => this.layout().restoreResultsPlace(this.place);
      afterNextRender(restore, { injector: this.injector });
    }
  }
}
