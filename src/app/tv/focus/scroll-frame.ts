import type { FocusDirection, FocusRect } from './spatial-target';

const SCROLL_STEP = 120;

/**
 * Where an element stands for whoever has the focus. What stays in sight while its frame is scrolled lies over other
 * controls there; within the frame its place is the one that it had before.
 */
export function placeFor(element: Element, current: Element): FocusRect {
  const { left, top, right, bottom } = (cardOf(element) ?? element).getBoundingClientRect();
  const frame = element.closest('[data-tv-pinned]')?.parentElement;
  const scrolled = frame?.contains(current) ? frame.scrollTop : 0;
  return { left, right, top: top - scrolled, bottom: bottom - scrolled };
}

/** The card that a title opens as a whole. It counts as large as that. */
export function cardOf(element: Element): Element | null {
  return element instanceof HTMLElement && element.dataset['tvCard'] !== undefined
    ? element.offsetParent
    : null;
}

/** Whether a frame hides the element from whoever is outside of that frame. */
export function isScrolledAway(element: Element, outsider: Element): boolean {
  const box = element.getBoundingClientRect();
  for (let frame = element.parentElement; frame && !frame.contains(outsider); frame = frame.parentElement) {
    const view = frame.getBoundingClientRect();
    const isOutside =
      box.bottom <= view.top || box.top >= view.bottom || box.right <= view.left || box.left >= view.right;
    if (isOutside && getComputedStyle(frame).overflow !== 'visible') return true;
  }
  return false;
}

/** How many pixels of its content a frame hides in a direction, as far as it can be scrolled. */
export function hiddenPart(frame: Element, direction: FocusDirection): number {
  const isSideways = direction === 'left' || direction === 'right';
  const range = isSideways ? frame.scrollWidth - frame.clientWidth : frame.scrollHeight - frame.clientHeight;
  if (range <= 0) return 0;
  const style = getComputedStyle(frame);
  if (!/auto|scroll/.test(isSideways ? style.overflowX : style.overflowY)) return 0;
  const startsRight = isSideways && style.direction === 'rtl';
  const before = isSideways ? frame.scrollLeft + (startsRight ? range : 0) : frame.scrollTop;
  return direction === 'left' || direction === 'up' ? before : range - before;
}

export function scrollTowards(frame: Element, direction: FocusDirection): void {
  const distance = direction === 'left' || direction === 'up' ? -SCROLL_STEP : SCROLL_STEP;
  frame.scrollBy(direction === 'up' || direction === 'down' ? { top: distance } : { left: distance });
}
