import { Directive, ElementRef, inject } from '@angular/core';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { focusSelectedCategory, hasModifier, isInInactivePanel, LIVE_CHANNELS_ID } from './column-focus';

const ROW_BUTTON = 'button.channel-content';
const SCROLL_KEYS = ['ArrowUp', 'ArrowDown', 'PageUp', 'PageDown', 'Home', 'End', ' '];

/** Lets the keyboard scroll a list of channels, also after a click on one, and leave it for the categories. */
@Directive({
  selector: '[appChannelScrollFocus]',
  host: {
    class: 'channel-scroll-focus',
    role: 'region',
    tabindex: '0',
    '(click)': 'onClick($event)',
    '(keydown)': 'onKey($event)',
  },
})
export class ChannelScrollFocusDirective {
  private readonly list = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly tv = inject(TvRuntimeService);

  protected onClick({ detail, target }: MouseEvent): void {
    // Clicks by the keyboard count as none.
    if (detail === 0 || !(target instanceof Element) || !target.closest('.channel-list-item')) return;
    if (!target.closest(`button:not(.channel-content), a, input, select, textarea`)) this.focusList();
  }

  protected onKey(event: KeyboardEvent): void {
    const { key, target } = event;
    const isOnRow = target instanceof Element && target.matches(ROW_BUTTON);
    if (this.tv.tvFocusEnabled() || event.defaultPrevented || hasModifier(event)) return;
    if ((target !== this.list && !isOnRow) || isInInactivePanel(this.list)) return;

    if (key === 'ArrowLeft' && this.list.id === LIVE_CHANNELS_ID) {
      focusSelectedCategory(event);
    } else if (SCROLL_KEYS.includes(key) && !(key === ' ' && isOnRow)) {
      // The browser scrolls; the player must not take the key for seeking or volume.
      event.stopPropagation();
      this.focusList();
    }
  }

  private focusList(): void {
    this.list.focus({ preventScroll: true });
  }
}
