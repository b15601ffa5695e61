import type { InputModalityDetector } from '@angular/cdk/a11y';
import { isTextField } from '~/core/dom/page-state';

/** What handles keys itself. */
export const PLAYER_INTERACTIVE_SELECTOR = [
  'a[href], button, input, select, summary, textarea',
  '[contenteditable]:not([contenteditable="false"])',
  ...[
    'button',
    'checkbox',
    'combobox',
    'link',
    'listbox',
    'option',
    'radio',
    'slider',
    'switch',
    'textbox',
  ].map((role) => `[role="${role}"]`),
  '[role^="menuitem"]',
].join(', ');

/** Letters lead to a choice in these. */
const LISTS_OF_CHOICES =
  'select, [role="combobox"], [role="listbox"], [role="option"], [role="textbox"], [role^="menuitem"]';

/** Whether a key belongs to the control that has the focus. Buttons only keep what presses them or leads on from them. */
export function isKeyOfControl({ key, target }: KeyboardEvent): boolean {
  if (isTextField(target) || isWithin(target, LISTS_OF_CHOICES)) return true;
  return /^( |Enter|Arrow\w+)$/.test(key) && isWithin(target, PLAYER_INTERACTIVE_SELECTOR);
}

/** What a click on the picture is not meant for. */
export const PLAYER_CONTROL_TARGETS = 'button, input, [role="slider"]';

const RELEASED = 'button, input[type="range"], [role="slider"]';

export function isWithin(target: EventTarget | null, selector: string): boolean {
  return target instanceof Element && target.closest(selector) !== null;
}

/**
 * Takes the focus from a control that was clicked, else it would keep the player's keys to itself. Tells whether there
 * was one.
 */
export function releasePointerFocus(root: Element, { selector = RELEASED } = {}): boolean {
  const focused = root.ownerDocument.activeElement;
  if (!(focused instanceof HTMLElement) || !root.contains(focused) || !focused.matches(selector))
    return false;
  focused.blur();
  return true;
}

/** A page marks its player while something covers it. */
export function arePlayerKeysSuspended(host: Element | null | undefined): boolean {
  return host?.closest('[inert], [data-player-shortcuts-suspended]') != null;
}

/** Focus and, in some browsers, clicks do not say what caused them. */
export function isTouch(event: Event, input: InputModalityDetector): boolean {
  const { pointerType } = event as Partial<PointerEvent>;
  return (pointerType || input.mostRecentModality) === 'touch';
}
