import { stepToRight } from '~/core/dom/keyboard';
import { hasModifier, isElementShown } from '~/core/dom/page-state';

const INACTIVE_PANEL = '[inert], .sidebar-collapsed, .context-panel--collapsed';

/** The channel list of a live page; with this id the keyboard gets there from the categories. */
export const LIVE_CHANNELS_ID = 'live-channels';
/** The list of categories beside it. */
export const PORTAL_CATEGORIES_ID = 'portal-categories';

export function isInInactivePanel(element: Element): boolean {
  return element.closest(INACTIVE_PANEL) !== null;
}

/** Gives the element the focus, unless the user has it elsewhere. */
export function restoreFocusIfLost(element: HTMLElement | null | undefined): void {
  const focused = document.activeElement;
  const isLost = !focused || focused === document.body || focused.closest('[inert]') !== null;
  if (element?.isConnected && isLost) element.focus();
}

/** The arrow key towards the channel list leads there from the selected category. */
export function focusLiveChannelsFromCategory(event: KeyboardEvent): void {
  const item = event.currentTarget;
  if (event.defaultPrevented || hasModifier(event) || !(item instanceof Element)) return;
  const key = stepToRight(item) > 0 ? 'ArrowRight' : 'ArrowLeft';
  if (event.key === key && item.ariaCurrent === 'true') moveFocus(event, `#${LIVE_CHANNELS_ID}`);
}

/** The way back from the channel list. */
export function focusSelectedCategory(event: KeyboardEvent, list: Element): void {
  if (event.key !== (stepToRight(list) > 0 ? 'ArrowLeft' : 'ArrowRight')) return;
  // Out of sight it is not drawn; the list then leads to one that is.
  moveFocus(event, `#${PORTAL_CATEGORIES_ID} [aria-current="true"]`, `#${PORTAL_CATEGORIES_ID}`);
}

/** To the first of these that there is. */
function moveFocus(event: KeyboardEvent, ...selectors: string[]): void {
  const target = selectors
    .map((selector) => document.querySelector<HTMLElement>(selector))
    .find((element) => element !== null);
  if (!target || isInInactivePanel(target) || !isElementShown(target)) return;
  target.focus({ preventScroll: true });
  event.preventDefault();
  event.stopPropagation();
}
