import { DestroyRef, inject } from '@angular/core';

/** Tells which cards of a rail the user sees, and tells it only when that changes. */
export class VisibleCards {
  private readonly visible = new Set<Element>();
  // Without a root of its own, or each rail far below the window would count as seen. To the sides a little more counts.
  private readonly observer = new IntersectionObserver((entries) => this.onChange(entries), {
    scrollMargin: '0px 160px',
  });
  private cards: readonly Element[] = [];
  private reported: readonly Element[] = [];

  constructor(private readonly report: (places: number[]) => void) {
    inject(DestroyRef).onDestroy(() => this.observer.disconnect());
  }

  /** The cards in their order; the report names them by their places. */
  observe(cards: readonly Element[]): void {
    for (const card of this.cards) {
      if (cards.includes(card)) continue;
      this.observer.unobserve(card);
      this.visible.delete(card);
    }
    for (const card of cards) if (!this.cards.includes(card)) this.observer.observe(card);
    this.cards = cards;
    this.send();
  }

  private onChange(entries: IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting) this.visible.add(target);
      else this.visible.delete(target);
    }
    this.send();
  }

  private send(): void {
    const seen = this.cards.filter((card) => this.visible.has(card));
    if (seen.length === this.reported.length && seen.every((card, at) => card === this.reported[at])) return;
    this.reported = seen;
    this.report(seen.map((card) => this.cards.indexOf(card)));
  }
}
