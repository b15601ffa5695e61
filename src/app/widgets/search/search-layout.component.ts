import {
  Component,
  computed,
  type ElementRef,
  input,
  output,
  viewChild,
  ViewEncapsulation,
} from '@angular/core';
import { MatButton, MatIconButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { isSearchable } from '~common/text/plain-text';
import { isFocusFree } from '~/core/dom/page-state';
import { CountKeyPipe } from '~/core/locale/count-key';
import { formatNumber } from '~/core/locale/formats';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { InfiniteScrollDirective } from '../grid/infinite-scroll.directive';
import { IllustratedMessageComponent } from '../states/illustrated-message.component';
import type { MessageTexts } from '../states/message-texts';
import { RESULT_CARD } from './results-grid.directive';

/** How far down the results were, and which card had the focus. */
export interface ResultsPlace {
  top: number;
  card: number;
}

export const RESULTS_START: ResultsPlace = { top: 0, card: -1 };

/**
 * The frame of a search page, which owns the query and its results. It fills `details`, `filters`, `header-actions`,
 * `subheader`, `results` and `empty`; cards in an element with `appResultsGrid` lie as in a grid of covers.
 */
@Component({
  selector: 'app-search-layout',
  templateUrl: './search-layout.component.html',
  styleUrl: './search-layout.component.scss',
  // Also styles the results grid of the page.
  encapsulation: ViewEncapsulation.None,
  imports: [
    CountKeyPipe,
    IllustratedMessageComponent,
    InfiniteScrollDirective,
    MatButton,
    MatIcon,
    MatIconButton,
    MatProgressSpinner,
    TranslatePipe,
  ],
})
export class SearchLayoutComponent {
  readonly searchTerm = input('');
  readonly resultsCount = input(0);
  readonly isLoading = input(false);
  /** Without results: offers to search again. */
  readonly hasFailed = input(false);
  /** Why, as far as that is known. */
  readonly failure = input<MessageTexts | null>(null);
  readonly showBackButton = input(false);
  readonly showResultsCount = input(true);
  /** Shows only what the page has put into `details`. */
  readonly showDetails = input(false);
  /** From so many letters on a search without results says so. */
  readonly minSearchLength = input(3);
  /** A translation key. */
  readonly initialDescriptionKey = input('PORTALS.SEARCH_VIEW.INITIAL_DESCRIPTION');

  /** What is said below the results of the next ones. */
  readonly moreResults = input<'loading' | 'failed' | null>(null);
  readonly nearEndHasMore = input(true);
  readonly nearEndAppending = input(false);
  /** Tells result lists apart, where the search term doesn't. */
  readonly nearEndResetKey = input<string>();

  readonly backClick = output();
  /** The page is to load more results. */
  readonly nearEnd = output();
  readonly retry = output();

  protected readonly state = computed(() => {
    if (this.isLoading()) return 'loading';
    if (this.resultsCount() > 0) return 'results';
    if (this.hasFailed()) return 'failed';
    return isSearchable(this.searchTerm(), this.minSearchLength()) ? 'no-results' : 'initial';
  });

  /** How many there are is only known at their end. */
  readonly countText = computed(() => formatNumber(this.resultsCount()) + (this.nearEndHasMore() ? '+' : ''));

  private readonly results = viewChild<ElementRef<HTMLElement>>('results');

  /** The results are drawn anew after `showDetails`; a page that wants their old place notes it before. */
  getResultsPlace(): ResultsPlace {
    const top = this.results()?.nativeElement.scrollTop ?? 0;
    return { top, card: this.cards().findIndex((card) => card === document.activeElement) };
  }

  restoreResultsPlace({ top, card }: ResultsPlace): void {
    const results = this.results()?.nativeElement;
    results?.scrollTo({ top });
    if (results && isFocusFree(results)) moveFocusTo(this.cards()[card]);
  }

  private cards(): HTMLElement[] {
    return Array.from(this.results()?.nativeElement.querySelectorAll(RESULT_CARD) ?? []);
  }
}
