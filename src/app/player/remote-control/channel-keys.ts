import { DestroyRef, inject } from '@angular/core';
import type { ChannelChange } from '~common/bridge/bridge-records';
import { hasModifier, hasOpenSurface, isTextField, isTextInputTarget } from '~/core/dom/page-state';
import { TvRuntimeService } from '~/tv/tv-runtime.service';

const DIRECTIONS: Readonly<Partial<Record<string, ChannelChange['direction']>>> = {
  ChannelUp: 'up',
  ChannelDown: 'down',
  PageUp: 'up',
  PageDown: 'down',
};

/**
 * PageUp and PageDown change the channel, and some remotes of TVs send them for their channel keys. To be called where a
 * live page may inject.
 */
export function followChannelKeys(step: (direction: ChannelChange['direction']) => void): void {
  const isOnTv = inject(TvRuntimeService).isTvPlatform();
  const isTaken = (event: KeyboardEvent): boolean =>
    isOnTv
      ? isTextField(event.target)
      : isTextInputTarget(event) || hasModifier(event) || isInScroller(event);
  const onKey = (event: KeyboardEvent): void => {
    const direction = DIRECTIONS[event.key];
    if (!direction || event.defaultPrevented || isTaken(event) || hasOpenSurface()) return;
    event.preventDefault();
    step(direction);
  };
  // After everything on the page: the full guide turns its days with them.
  window.addEventListener('keydown', onKey);
  inject(DestroyRef).onDestroy(() => window.removeEventListener('keydown', onKey));
}

/** There the keys scroll. */
function isInScroller({ target }: KeyboardEvent): boolean {
  const { fullscreenElement: stage } = document;
  let element = target instanceof Element && (!stage || stage.contains(target)) ? target : null;
  while (element && element !== document.body) {
    const scrolls = /auto|scroll/.test(getComputedStyle(element).overflowY);
    if (scrolls && element.scrollHeight > element.clientHeight) return true;
    element = element.parentElement;
  }
  return false;
}
