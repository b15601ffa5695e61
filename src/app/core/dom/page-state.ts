const EDITABLE = '[contenteditable]:not([contenteditable="false"])';

/** Whether a key belongs to the control it was pressed on: an input of any kind, a choice or editable text. */
export function isTextInputTarget(event: Event): boolean {
  return closestOf(event.target, `input, textarea, select, ${EDITABLE}`) !== null;
}

/** Whether nothing has the focus that a page would take it from. */
export function isFocusFree(page: Element): boolean {
  const focused = document.activeElement;
  const isNowhere = focused === null || focused === document.body || focused === page.closest('main');
  return isNowhere && !page.closest('[inert]');
}

/** Whether letters can be typed here. Checkboxes, radio buttons, sliders and buttons are inputs, but no text fields. */
export function isTextField(target: EventTarget | null): boolean {
  const field = closestOf(target, `input, textarea, ${EDITABLE}`);
  return field instanceof HTMLInputElement
    ? !/^(button|checkbox|color|file|image|radio|range|reset|submit)$/.test(field.type)
    : field !== null;
}

/** Whether the user can see and reach the element; whether it lies within the scrolled part doesn't matter. */
export function isElementShown(element: Element, options?: CheckVisibilityOptions): boolean {
  return (
    element.isConnected &&
    element.closest('[hidden], [inert], [aria-hidden="true"]') === null &&
    (element.checkVisibility?.({ visibilityProperty: true, ...options }) ?? true)
  );
}

/** Whether a dialog, a menu or a list of choices is open anywhere. Keys such as Escape belong to it then. */
export function hasOpenSurface(): boolean {
  return document.querySelector('.cdk-overlay-backdrop') !== null || openSurfaces().length > 0;
}

/** The open dialogs, menus and lists of choices, in the order of the document. */
export function openSurfaces(): HTMLElement[] {
  const surfaces = document.querySelectorAll<HTMLElement>(
    '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"]',
  );
  return Array.from(surfaces).filter((surface) => isElementShown(surface, { opacityProperty: true }));
}

export function isAudioPlaying(): boolean {
  return Array.from(document.querySelectorAll('audio')).some((audio) => !audio.paused && !audio.ended);
}

function closestOf(target: EventTarget | null, selector: string): Element | null {
  return target instanceof Element ? target.closest(selector) : null;
}

/** Such presses are shortcuts of the browser or the program. */
export function hasModifier({ ctrlKey, metaKey, altKey }: KeyboardEvent | MouseEvent): boolean {
  return ctrlKey || metaKey || altKey;
}
