import {
  Component,
  computed,
  type ElementRef,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { CoverTitlesService } from '../cover-titles.service';
import { IllustratedMessageComponent } from '../states/illustrated-message.component';
import { DrawnGrid } from './drawn-grid';
import { GridCardComponent } from './grid-card.component';
import type { GridItem } from './grid-item';

const LIVE_TYPES = ['live', 'itv', 'radio'];

/**
 * Catalogue records as a grid of covers or logos. The element itself scrolls. The page loads the records, with
 * `appInfiniteScroll` on the same element.
 */
@Component({
  selector: 'app-grid-list',
  templateUrl: './grid-list.component.html',
  styleUrl: './grid-list.component.scss',
  host: {
    tabindex: '-1',
    'data-tv-start': '',
    '(keydown)': 'drawnGrid.onKey($event)',
    '[class.grid-list--posters-only]': 'postersOnly()',
    '[class.logos]': "variant() === 'logo'",
  },
  imports: [GridCardComponent, IllustratedMessageComponent, MatButton, MatProgressSpinner, TranslatePipe],
})
export class GridListComponent<T extends GridItem> {
  private readonly coverTitles = inject(CoverTitlesService);

  readonly items = input<readonly T[]>([]);
  /** The first page is on its way. */
  readonly isLoading = input(false);
  /** A further page is on its way. */
  readonly isAppending = input(false);
  readonly appendError = input(false);
  readonly searchTerm = input('');
  /** `logo` shows whole channel logos in wide frames. */
  readonly variant = input<'poster' | 'logo'>('poster');
  /** What the user has seen of a record. It is asked for those that are drawn alone. */
  readonly progressOf = input<(item: T) => Pick<GridItem, 'progress' | 'watchState'>>();
  /** `live`, `itv`, `radio`, `vod`, `series` or empty. */
  readonly type = input('');

  readonly itemClicked = output<T>();
  readonly retryLoadMore = output();

  protected readonly hasActiveSearch = computed(() => this.searchTerm().trim() !== '');
  protected readonly isLiveGrid = computed(() => LIVE_TYPES.includes(this.type()));
  protected readonly postersOnly = computed(
    () =>
      this.coverTitles.postersOnly() &&
      !this.isLiveGrid() &&
      this.variant() !== 'logo' &&
      !this.hasActiveSearch(),
  );
  protected readonly failedArtworkUrls = signal<ReadonlySet<string>>(new Set());
  protected readonly skeletons = Array.from({ length: 12 });

  private readonly grid = viewChild.required<ElementRef<HTMLElement>>('grid');
  protected readonly hasCards = computed(() => !this.isLoading() && this.items().length > 0);
  protected readonly drawnGrid = new DrawnGrid<T>({
    items: () => (this.hasCards() ? this.items() : []),
    grid: this.grid,
    control: 'app-grid-card > button',
  });
  protected readonly cards = computed(() => {
    const progressOf = this.progressOf();
    return this.drawnGrid.cards().map(({ item, place }) => ({
      item,
      place,
      shown: progressOf ? { ...item, ...progressOf(item) } : item,
    }));
  });

  /** Shows the place where the grid was left, and gives the focus back to the card that led away. */
  returnTo(scrollTop: number, card: number | null): void {
    this.drawnGrid.returnTo(scrollTop, card);
  }

  protected onArtworkFailed(url: string): void {
    this.failedArtworkUrls.update((urls) => new Set(urls).add(url));
  }
}
