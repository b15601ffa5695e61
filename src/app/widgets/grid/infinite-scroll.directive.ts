import { DestroyRef, Directive, effect, ElementRef, inject, input, output } from '@angular/core';
import { observeElementSize } from '~/core/dom/element-size';

/** So near to its end a list asks for more. */
const INFINITE_SCROLL_THRESHOLD_PX = 240;
/** So many requests may bring nothing to see before the list stops asking by itself. */
const INFINITE_SCROLL_MAX_STALLS = 3;

/**
 * Asks for the next page near the end of a scrolling element, and for as long as its content is too short to scroll.
 * The page that owns the list loads it.
 */
@Directive({ selector: '[appInfiniteScroll]' })
export class InfiniteScrollDirective {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  readonly infiniteHasMore = input(false);
  readonly infiniteAppending = input(false);
  readonly infiniteItemCount = input(0);
  /** Tells lists apart: a change starts a new one. */
  readonly infiniteResetKey = input('');
  readonly infiniteLoadMore = output();

  private isWithinNearEndThreshold = false;
  private autoFillStalls = 0;
  private lastAutoFillScrollHeight = 0;
  private lastAutoFillItemCount = 0;
  private pendingCheckFrame = 0;

  constructor() {
    effect(() => {
      this.infiniteResetKey();
      this.isWithinNearEndThreshold = false;
      this.autoFillStalls = 0;
      this.lastAutoFillScrollHeight = 0;
      this.lastAutoFillItemCount = 0;
      this.scheduleFillCheck();
    });
    effect(() => {
      this.infiniteItemCount();
      this.infiniteHasMore();
      if (!this.infiniteAppending()) this.scheduleFillCheck();
    });
    // Not a host listener, which would check the page at each step.
    this.host.addEventListener('scroll', () => this.onScroll(), { passive: true });
    const stopObserving = observeElementSize(this.host, () => this.scheduleFillCheck());
    inject(DestroyRef).onDestroy(() => {
      stopObserving();
      cancelAnimationFrame(this.pendingCheckFrame);
    });
  }

  private onScroll(): void {
    const wasNearEnd = this.isWithinNearEndThreshold;
    this.isWithinNearEndThreshold = this.isNearEnd();
    if (!wasNearEnd && this.isWithinNearEndThreshold && this.mayLoad()) this.infiniteLoadMore.emit();
  }

  private scheduleFillCheck(): void {
    this.pendingCheckFrame ||= requestAnimationFrame(() => {
      this.pendingCheckFrame = 0;
      this.fill();
    });
  }

  private fill(): void {
    // A hidden list has no height, and would load everything.
    if (this.host.clientHeight === 0) return;
    this.isWithinNearEndThreshold = this.isNearEnd();
    if (!this.isWithinNearEndThreshold || !this.mayLoad()) return;

    const { scrollHeight } = this.host;
    const itemCount = this.infiniteItemCount();
    // Small pages may fit into a large screen without making the list higher.
    const hasGrown = scrollHeight > this.lastAutoFillScrollHeight || itemCount > this.lastAutoFillItemCount;
    this.autoFillStalls = hasGrown ? 0 : this.autoFillStalls + 1;
    if (this.autoFillStalls >= INFINITE_SCROLL_MAX_STALLS) return;
    this.lastAutoFillScrollHeight = scrollHeight;
    this.lastAutoFillItemCount = itemCount;
    this.infiniteLoadMore.emit();
  }

  private isNearEnd(): boolean {
    const { scrollHeight, scrollTop, clientHeight } = this.host;
    return scrollHeight - scrollTop - clientHeight <= INFINITE_SCROLL_THRESHOLD_PX;
  }

  private mayLoad(): boolean {
    return this.infiniteHasMore() && !this.infiniteAppending();
  }
}
