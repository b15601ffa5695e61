import { DestroyRef, Directive, ElementRef, inject } from '@angular/core';
import { observeElementSize } from '~/core/dom/element-size';
import { hasModifier } from '~/core/dom/page-state';
import { RowFocusDirective } from '~/tv/focus/row-focus.directive';
import { focusSelectedCategory, isInInactivePanel, LIVE_CHANNELS_ID } from './column-focus';

/** A list of channels: one tab stop, with the arrow keys from row to row, and from there to the categories. */
@Directive({
  selector: '[appChannelScrollFocus]',
  hostDirectives: [RowFocusDirective],
  host: {
    class: 'channel-scroll-focus',
    role: 'region',
    '(click)': 'onClick($event)',
    '(keydown)': 'onKey($event)',
  },
})
export class ChannelScrollFocusDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly rows = inject(RowFocusDirective);

  constructor() {
    // A player above the list grows when it explains a failure. The next channel stays where the finger is.
    let before = this.list.getBoundingClientRect();
    const stopObserving = observeElementSize(this.list, () => {
      const now = this.list.getBoundingClientRect();
      const isInUse = this.list.contains(document.activeElement);
      if (isInUse && now.bottom === before.bottom) this.list.scrollTop += now.top - before.top;
      before = now;
    });
    inject(DestroyRef).onDestroy(stopObserving);
  }

  /** The keys of the player work after a click on a channel, and the arrow keys go on from there. */
  protected onClick({ detail, target }: MouseEvent): void {
    // Clicks by the keyboard count as none.
    if (detail > 0 && target instanceof Element && target.closest('.channel-content')) this.rows.takeFocus();
  }

  protected onKey(event: KeyboardEvent): void {
    if (event.defaultPrevented || hasModifier(event)) return;
    if (isInInactivePanel(this.list)) return;
    if (this.list.id === LIVE_CHANNELS_ID) focusSelectedCategory(event, this.list);
    // It scrolls the list, and is not to pause the player too.
    if (event.key === ' ' && event.target === this.list) event.stopPropagation();
  }
}
