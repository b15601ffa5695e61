import type { ListRange } from '@angular/cdk/collections';
import type { CdkVirtualScrollViewport } from '@angular/cdk/scrolling';
import { afterRenderEffect, computed, effect, type Signal, untracked } from '@angular/core';
import { toObservable, toSignal } from '@angular/core/rxjs-interop';
import { switchMap } from 'rxjs';
import { observeElementSize } from '~/core/dom/element-size';

const NO_ROWS: ListRange = { start: 0, end: 0 };

interface ScrolledList {
  /** Absent while there is no list to show. */
  viewport: Signal<CdkVirtualScrollViewport | undefined>;
  /** The height of a row. */
  itemSize: Signal<number>;
  /** Another value says that this is another list now. It is shown where the channel being watched is. */
  listKey: () => unknown;
  /** Whether the channels were found by a text: the first ones are shown then. */
  isSearched: () => boolean;
  activeId: () => unknown;
  /** Where the channel being watched is; below 0 when it isn't in the list. */
  findActive: () => number;
}

/** Keeps the channel being watched in sight, in a list that draws only some of its rows. To be made where the list is. */
export class ChannelScroller {
  /** From the first one to before the last one. */
  readonly drawnRows: Signal<ListRange>;

  constructor(private readonly list: ScrolledList) {
    this.drawnRows = toSignal(
      toObservable(list.viewport).pipe(switchMap((viewport) => viewport?.renderedRangeStream ?? [NO_ROWS])),
      { initialValue: NO_ROWS },
    );
    const isDrawn = computed(() => this.drawnRows().end > 0);
    effect((onCleanup) => {
      const viewport = list.viewport();
      if (viewport)
        onCleanup(observeElementSize(viewport.elementRef.nativeElement, () => this.onResize(viewport)));
    });
    afterRenderEffect(() => {
      list.listKey();
      const isSearched = list.isSearched();
      if (isDrawn()) untracked(() => this.showRow(isSearched ? 0 : list.findActive()));
    });
    afterRenderEffect(() => {
      if (list.activeId()) untracked(() => this.followActive());
    });
  }

  /** On telephones the player takes its place above the list only when a channel was chosen there. */
  private onResize(viewport: CdkVirtualScrollViewport): void {
    const wasInSight = this.isInSight(this.list.findActive());
    viewport.checkViewportSize();
    if (wasInSight) this.followActive();
  }

  /** Keys, the guide and a remote control also choose channels that are out of sight. */
  private followActive(): void {
    const index = this.list.findActive();
    if (index >= 0 && !this.isInSight(index)) this.showRow(index);
  }

  private isInSight(index: number): boolean {
    const viewport = this.list.viewport();
    if (!viewport) return false;
    const firstInSight = viewport.measureScrollOffset() / this.list.itemSize();
    const lastInSight = firstInSight + viewport.getViewportSize() / this.list.itemSize() - 1;
    return index >= firstInSight && index <= lastInSight;
  }

  /** With some of the rows before it. */
  private showRow(index: number): void {
    this.list.viewport()?.scrollToIndex(Math.max(0, index - 3));
  }
}
