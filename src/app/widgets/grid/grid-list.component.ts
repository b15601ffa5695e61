import {
  afterNextRender,
  afterRenderEffect,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { observeElementSize } from '~/core/dom/element-size';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { FocusableDirective } from '~/tv/focus/focusable.directive';
import { neighbourControl } from '~/tv/focus/neighbour-control';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { CoverTitlesService } from '../cover-titles.service';
import { IllustratedMessageComponent } from '../states/illustrated-message.component';
import { drawnCards, type GridLayout, readGridLayout } from './drawn-cards';
import { GridCardComponent } from './grid-card.component';
import type { GridItem } from './grid-item';

const LIVE_TYPES = ['live', 'itv', 'radio'];

/** Who flies past whole screens sees only some of them: their pictures would be asked for and dropped at once. */
const FLIGHT_MS = 100;

/**
 * Catalogue records as a grid of covers or logos. The element itself scrolls, and only the cards around the visible
 * part exist. It is one tab stop, and the arrow keys lead from card to card. The page loads the records, with `appInfiniteScroll` on the same element.
 */
@Component({
  selector: 'app-grid-list',
  templateUrl: './grid-list.component.html',
  styleUrl: './grid-list.component.scss',
  host: {
    tabindex: '-1',
    '(keydown)': 'onKey($event)',
    '[class.grid-list--posters-only]': 'postersOnly()',
    '[class.logos]': "variant() === 'logo'",
  },
  imports: [
    FocusableDirective,
    GridCardComponent,
    IllustratedMessageComponent,
    MatButton,
    MatProgressSpinner,
    TranslatePipe,
  ],
})
export class GridListComponent<T extends GridItem> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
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
  private readonly layout = signal<GridLayout | null>(null, { equal: isSameLayout });
  private readonly topRow = signal(0);
  private readonly flight = new RestartableTimer();
  protected readonly hasCards = computed(() => !this.isLoading() && this.items().length > 0);
  protected readonly drawn = computed(() => drawnCards(this.items().length, this.layout(), this.topRow()));
  protected readonly cards = computed(() => {
    const { from, to } = this.drawn();
    const progressOf = this.progressOf();
    return this.items()
      .slice(from, to)
      .map((item, index) => ({
        item,
        shown: progressOf ? { ...item, ...progressOf(item) } : item,
        place: from + index,
      }));
  });

  protected readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  protected readonly focusedPlace = signal(0);
  /** The card that had the focus last, else the first one in view. */
  protected readonly tabStop = computed(() => {
    const { from, to } = this.drawn();
    const focused = this.focusedPlace();
    if (focused >= from && focused < to) return focused;
    return Math.min(this.topRow() * (this.layout()?.columns ?? 1), to - 1);
  });

  constructor() {
    // At once after the first cards: a page that comes back scrolls to its old place then.
    afterRenderEffect({ read: () => this.hasCards() && this.measure() });
    // Not a host listener, which would check the page at each step.
    this.host.addEventListener('scroll', () => this.followScrolling(), { passive: true });
    const destroyRef = inject(DestroyRef);
    destroyRef.onDestroy(() => this.flight.stop());
    afterNextRender(() => {
      for (const element of [this.host, this.grid().nativeElement]) {
        destroyRef.onDestroy(observeElementSize(element, () => this.measure()));
      }
    });
  }

  protected onArtworkFailed(url: string): void {
    this.failedArtworkUrls.update((urls) => new Set(urls).add(url));
  }

  protected onKey(event: KeyboardEvent): void {
    if (this.isOnTv) return;
    const cards = Array.from(this.host.querySelectorAll<HTMLElement>('app-grid-card > button'));
    if (moveFocusTo(neighbourControl(event, cards))) event.preventDefault();
  }

  private measure(): void {
    if (!this.hasCards()) return;
    this.layout.set(readGridLayout(this.grid().nativeElement, this.host.clientHeight));
    this.followScrolling();
  }

  private followScrolling(): void {
    const layout = this.layout();
    const topRow = layout ? Math.floor(this.host.scrollTop / layout.rowHeight) : 0;
    const rowsMoved = Math.abs(topRow - this.topRow());
    if (!layout || rowsMoved === 0) return;
    if (rowsMoved * layout.rowHeight > layout.viewHeight) {
      if (this.flight.isPending) return;
      this.flight.start(FLIGHT_MS, () => this.followScrolling());
    }
    this.topRow.set(topRow);

    const focused = this.host.querySelector(':focus');
    if (!focused) return;
    // The focus goes with its card, and the keys that scroll would go with it.
    const keepFocus = (): unknown => focused.isConnected || this.host.focus({ preventScroll: true });
    afterNextRender(keepFocus, { injector: this.injector });
  }
}

function isSameLayout(a: GridLayout | null, b: GridLayout | null): boolean {
  return a?.columns === b?.columns && a?.rowHeight === b?.rowHeight && a?.viewHeight === b?.viewHeight;
}
