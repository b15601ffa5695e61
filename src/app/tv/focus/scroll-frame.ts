import type { FocusDirection, FocusRect } from './spatial-target';

const SCROLL_STEP = 120;

/** The nearest frame around an element that hides something in a direction, and how many pixels of it. */
export function scrollFrameAround(
  element: Element,
  direction: FocusDirection,
): { frame: Element; hidden: number } | null {
  for (let frame = element.parentElement; frame; frame = frame.parentElement) {
    const hidden = hiddenPart(frame, direction);
    // Positions are fractions on some displays.
    if (hidden > 1) return { frame, hidden };
  }
  return null;
}

/**
 * Where an element stands for whoever has the focus. What stays in sight while its frame is scrolled lies over other
 * controls there; within the frame its place is the one that it had before.
 */
export function placeFor(element: Element, current: Element): FocusRect {
  const { left, top, right, bottom } = boxOf(element).getBoundingClientRect();
  const frame = element.closest('[data-tv-pinned]')?.parentElement;
  const scrolled = frame?.contains(current) ? frame.scrollTop : 0;
  return { left, right, top: top - scrolled, bottom: bottom - scrolled };
}

/** A title that opens its whole card counts as large as the card. */
function boxOf(element: Element): Element {
  return (
    (element instanceof HTMLElement && element.dataset['tvCard'] !== undefined && element.offsetParent) ||
    element
  );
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

function hiddenPart(frame: Element, direction: FocusDirection): number {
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
