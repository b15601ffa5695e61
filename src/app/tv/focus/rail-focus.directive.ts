import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier } from '~/core/dom/page-state';
import { moveFocusTo } from './focus.service';

/**
 * Makes one tab stop of a row of cards, which are its children: the arrow keys lead from card to card, and Tab through the
 * controls of one.
 */
@Directive({ selector: '[appRailFocus]' })
export class RailFocusDirective {
  private readonly rail = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  /** The card that Tab leads to. */
  private current?: Element;

  constructor() {
    this.rail.addEventListener('focusin', ({ target }) => this.choose(target as Node));
    this.rail.addEventListener('keydown', (event) => this.onKey(event));
    const observer = new MutationObserver(() => this.mark());
    observer.observe(this.rail, { childList: true, subtree: true });
    inject(DestroyRef).onDestroy(() => observer.disconnect());
  }

  private choose(control: Node): void {
    if (this.current?.contains(control)) return;
    this.current = Array.from(this.rail.children).find((card) => card.contains(control));
    this.mark();
  }

  private mark(): void {
    if (this.current?.parentNode !== this.rail) this.current = this.rail.children[0];
    for (const card of this.rail.children) {
      for (const control of controlsOf(card)) control.tabIndex = card === this.current ? 0 : -1;
    }
  }

  private onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || hasModifier(event)) return;
    const cards = Array.from(this.rail.children);
    const place = cards.findIndex((card) => card.contains(event.target as Node | null));
    const forth = stepToRight(this.rail);
    const next = {
      ArrowRight: place + forth,
      ArrowLeft: place - forth,
      Home: 0,
      End: cards.length - 1,
    }[event.key];
    if (next === undefined) return;
    // At its ends the rail keeps the key, or the page would scroll or switch something.
    event.preventDefault();
    event.stopPropagation();
    if (cards[next]) moveFocusTo(controlsOf(cards[next])[0]);
  }
}

function controlsOf(card: Element): HTMLElement[] {
  return Array.from(card.querySelectorAll<HTMLElement>('a[href], button'));
}
