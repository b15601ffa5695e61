import {
  afterNextRender,
  afterRenderEffect,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Injector,
  type Signal,
  signal,
  untracked,
} from '@angular/core';
import { observeElementSize } from '~/core/dom/element-size';
import { isFocusFree } from '~/core/dom/page-state';
import { hasSameContent } from '~/core/same-content';
import { RestartableTimer } from '~/core/timing/restartable-timer';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { neighbourControl } from '~/tv/focus/neighbour-control';
import { drawnCards, type GridLayout, readGridLayout } from './drawn-cards';

/** Who flies past whole screens sees only some of them: their pictures would be asked for and dropped at once. */
const FLIGHT_MS = 100;

interface Options<Item> {
  items: () => readonly Item[];
  /** The element with `display: grid`, whose rows have one height. It keeps room for what is not drawn. */
  grid: Signal<ElementRef<HTMLElement> | undefined>;
  /** Selects the control of each card that takes the focus. */
  control: string;
}

/**
 * A grid of any length inside a component that scrolls: only the cards around the visible part exist. It is one tab
 * stop, and the arrow keys lead from card to card. The component hands over its `keydown` and each card's `focusin`.
 */
export class DrawnGrid<Item> {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);

  private readonly layout = signal<GridLayout | null>(null, { equal: hasSameContent });
  private readonly topRow = signal(0);
  private readonly flight = new RestartableTimer();
  private readonly focusedPlace = signal(0);
  /**
   * Counts the ways back to a card, until the user points elsewhere. Meanwhile the focus comes again with the cards: a list
   * that is just being read anew takes it along.
   */
  private readonly returns = signal(0);

  /** With the room to keep before and after the cards. */
  readonly drawn = computed(() => drawnCards(this.options.items().length, this.layout(), this.topRow()));
  readonly cards = computed(() => {
    const { from, to } = this.drawn();
    return this.options
      .items()
      .slice(from, to)
      .map((item, index) => ({ item, place: from + index }));
  });
  /** The card that had the focus last, else the first one in view. */
  private readonly tabStop = computed(() => {
    const { from, to } = this.drawn();
    const focused = this.focusedPlace();
    if (focused >= from && focused < to) return focused;
    return Math.min(this.topRow() * (this.layout()?.columns ?? 1), to - 1);
  });

  constructor(private readonly options: Options<Item>) {
    // At once after the first cards: a page that comes back scrolls to its old place then.
    afterRenderEffect({ read: () => this.measure() });
    afterRenderEffect({ read: () => this.takeFocus() });
    // Not a host listener, which would check the page at each step.
    this.host.addEventListener('scroll', () => this.followScrolling(), { passive: true });
    const destroyRef = inject(DestroyRef);
    const letGo = (): void => this.returns.set(0);
    document.addEventListener('pointerdown', letGo, { passive: true });
    destroyRef.onDestroy(() => document.removeEventListener('pointerdown', letGo));
    destroyRef.onDestroy(() => this.flight.stop());
    destroyRef.onDestroy(observeElementSize(this.host, () => this.measure()));
    afterRenderEffect({
      read: (onCleanup) => {
        const grid = options.grid()?.nativeElement;
        if (grid) onCleanup(observeElementSize(grid, () => this.measure()));
      },
    });
  }

  /** Null leaves a control as it is. */
  tabIndexOf(place: number): number | null {
    return place === this.tabStop() ? null : -1;
  }

  noteFocus(place: number): void {
    this.focusedPlace.set(place);
  }

  onKey(event: KeyboardEvent): void {
    const controls = Array.from(this.host.querySelectorAll<HTMLElement>(this.options.control));
    if (moveFocusTo(neighbourControl(event, controls))) event.preventDefault();
  }

  /** Gives the focus to the card of this place, as far as nobody else has it. */
  returnTo(scrollTop: number, place: number | null): void {
    this.host.scrollTo({ top: scrollTop, behavior: 'instant' });
    this.followScrolling();
    if (place === null) return;
    this.focusedPlace.set(place);
    this.returns.update((count) => count + 1);
  }

  private takeFocus(): void {
    if (this.returns() === 0 || this.cards().length === 0 || !isFocusFree(this.host)) return;
    const controls = this.host.querySelectorAll<HTMLElement>(this.options.control);
    moveFocusTo(controls[untracked(this.focusedPlace) - this.drawn().from]);
  }

  private measure(): void {
    const grid = this.options.grid()?.nativeElement;
    // While the page is hidden, it stays as it was.
    if (!grid || this.options.items().length === 0 || this.host.clientHeight === 0) return;
    this.layout.set(readGridLayout(grid, this.host.clientHeight));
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
