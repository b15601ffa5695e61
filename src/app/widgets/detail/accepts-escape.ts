import { hasModifier, hasOpenSurface, isElementShown, isTextField } from '~/core/dom/page-state';

const SURFACE = '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]';

/**
 * Whether a press of Escape is meant for the detail page `host`. While it plays, and on a TV, Escape counts wherever the
 * focus is, else only inside the page.
 */
export function acceptsEscape(event: KeyboardEvent, host: HTMLElement, isFromAnywhere: boolean): boolean {
  if (event.defaultPrevented || event.repeat || event.shiftKey || hasModifier(event)) return false;
  const { target } = event;
  if (!(target instanceof Node) || !(isFromAnywhere || host.contains(target))) return false;
  // The browser leaves fullscreen by itself.
  if (document.fullscreenElement || !isElementShown(host) || isTextField(target)) return false;
  return !comesFromSurface(event) && !hasOpenSurface();
}

/** Also from one that closed itself on this very press. */
function comesFromSurface(event: Event): boolean {
  return event.composedPath().some((node) => node instanceof Element && node.matches(SURFACE));
}
