/*
 * Shows films or series as cards, searched and sorted, and tells the parent which one is picked or
 * to be removed. The items pass through the search into the drawn grid, which holds the cards to
 * show and receives the keys pressed on the host. The card focused last is remembered, so that the
 * focus can go to another one when it disappears.
 */
import {
  afterRenderEffect,
  Component,
  computed,
  ElementRef,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import type { CollectionLoadRequest, UnifiedCollectionItem } from '~/library/collections/collection-item';
import { filterAndSortFavorites } from '~/library/collections/favorites-sort';
import { sourcesOfNamesakes } from '~/library/collections/namesakes';
import { ContentCardComponent } from '~/widgets/cards/content-card.component';
import { DrawnGrid } from '~/widgets/grid/drawn-grid';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { COLLECTION_LABELS } from './collection-labels';

/** The films or series of a collection as posters. */
@Component({
  selector: 'app-unified-grid-tab',
  templateUrl: './unified-grid-tab.component.html',
  styleUrl: './unified-grid-tab.component.scss',
  host: { tabindex: '-1', '(keydown)': 'drawnGrid.onKey($event)' },
  imports: [ContentCardComponent, IllustratedMessageComponent, TranslatePipe],
})
export class UnifiedGridTabComponent {
  readonly items = input.required<readonly UnifiedCollectionItem[]>();
  readonly mode = input<CollectionLoadRequest['mode']>('favorites');
  readonly contentType = input<'movie' | 'series'>('movie');
  readonly searchTerm = input('');

  readonly itemSelected = output<UnifiedCollectionItem>();
  readonly removeItem = output<UnifiedCollectionItem>();

  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  protected readonly labels = computed(() => COLLECTION_LABELS[this.mode()]);
  /**
   * Looks at all items and not only at those found, so typing a search doesn't change the result.
   */
  protected readonly sources = computed(() => sourcesOfNamesakes(this.items()));
  protected readonly isSearching = computed(() => this.searchTerm().trim() !== '');
  protected readonly found = computed(() =>
    filterAndSortFavorites(this.items(), {
      searchTerm: this.searchTerm(),
      getName: ({ name }) => name,
      getAddedAt: ({ addedAt }) => addedAt,
    }),
  );
  private readonly grid = viewChild<ElementRef<HTMLElement>>('grid');
  protected readonly drawnGrid = new DrawnGrid<UnifiedCollectionItem>({
    items: this.found,
    grid: this.grid,
    control: 'app-content-card > .card',
  });
  private focusedCard?: Element;

  constructor() {
    // Reading cards() makes the effect run again when they change. It runs after rendering, when a
    // removed card has already left the document.
    afterRenderEffect({ read: () => this.drawnGrid.cards() && this.keepFocus() });
  }

  protected onFocus(event: FocusEvent, place: number): void {
    // currentTarget is the element that the listener is bound to, even if the focus went to
    // something inside it.
    this.focusedCard = event.currentTarget as Element;
    this.drawnGrid.noteFocus(place);
  }

  /** A card that is removed hands the focus to the one that takes its place. */
  private keepFocus(): void {
    if (!this.focusedCard || this.focusedCard.isConnected) return;
    // Forgotten before the next check, so that each loss is dealt with once.
    this.focusedCard = undefined;
    // The focus falls back to the body when its element is removed. If it is elsewhere by now, it
    // is left there.
    if (document.activeElement !== document.body) return;
    // Takes the first card that isn't excluded from the Tab order. Without one, as in an empty
    // list, nothing happens.
    this.host.querySelector<HTMLElement>('.card:not([tabindex="-1"])')?.focus({ preventScroll: true });
  }
}
