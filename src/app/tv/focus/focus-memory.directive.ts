/*
 * Keeps the entry of a region that had the focus last, and hands the focus back to it when it
 * comes in from outside. Both focus events update the memory, and restore lets a caller ask for
 * the same directly.
 */
import { Directive, ElementRef, inject } from '@angular/core';
import { TvRuntimeService } from '../tv-runtime.service';
import { moveFocusTo } from './focus.service';

/** On a TV, a list that gets the focus back gives it to the entry that had it last. */
@Directive({ selector: '[tivoxFocusMemory]' })
export class FocusMemoryDirective {
  private readonly region = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private remembered: HTMLElement | null = null;
  /** Long lists use the elements of rows that are gone for others. */
  private text: string | null = null;

  constructor() {
    if (!inject(TvRuntimeService).isTvPlatform()) return;
    this.region.addEventListener('focusin', (event) => this.onEnter(event));
    this.region.addEventListener('focusout', (event) => this.onLeave(event));
  }

  restore(): boolean {
    const { remembered } = this;
    // An entry that was removed or moved out of the region can't be used; false tells the caller
    // that the focus has not moved.
    if (!remembered?.isConnected || !this.region.contains(remembered)) return false;
    moveFocusTo(remembered);
    return true;
  }

  private onEnter({ target, relatedTarget }: FocusEvent): void {
    if (target === this.region) {
      this.restore();
      return;
    }
    // Both have to be read before remember overwrites them with the new target.
    const previous = this.remembered;
    const isSame = previous?.textContent === this.text;
    this.remember(target as HTMLElement);
    // Steps within the region are left alone. This also ends the handing back: the focus event it
    // causes comes from an element inside.
    if (!previous || !isSame || previous === target || this.holds(relatedTarget)) return;
    queueMicrotask(() => {
      // If the focus has moved on by the time this runs, it is not pulled back.
      const isStillHere = this.region.ownerDocument.activeElement === target;
      if (isStillHere && previous.isConnected) moveFocusTo(previous);
    });
  }

  private onLeave({ target, relatedTarget }: FocusEvent): void {
    // Takes the text afresh, as it may have changed while the entry had the focus.
    if (target !== this.region && !this.holds(relatedTarget)) this.remember(target as HTMLElement);
  }

  private remember(entry: HTMLElement): void {
    this.remembered = entry;
    this.text = entry.textContent;
  }

  private holds(target: EventTarget | null): boolean {
    return target instanceof Node && this.region.contains(target);
  }
}
