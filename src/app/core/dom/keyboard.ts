import { DestroyRef, ElementRef, inject } from '@angular/core';
import { isTextInputTarget } from './page-state';

const SURFACES = '.cdk-overlay-pane, [role="menu"], [role="dialog"]';

type PressedKey = Pick<KeyboardEvent, 'key' | 'code'>;

/**
 * What a shortcut calls the key: "K" or "7", and all others as the browser does. Where the keyboard writes another
 * alphabet or other digits, the place of the key counts.
 */
export function keyName({ key, code }: PressedKey): string {
  const place = /^(?:Key|Digit)(.)$/.exec(code)?.[1];
  if (place && /(?![\p{Script=Latin}\d])[\p{L}\p{Nd}]/u.test(key)) return place;
  return key.length === 1 ? key.toUpperCase() : key;
}

/** The key that is pressed with Ctrl or Command. */
export function commandKey(event: KeyboardEvent): string | null {
  const { ctrlKey, metaKey, altKey } = event;
  return (ctrlKey || metaKey) && !altKey ? keyName(event) : null;
}

/** Where arrow right leads in what is written there: 1 onwards, and -1 back where lines run from right to left. */
export function stepToRight(element: Element): 1 | -1 {
  return getComputedStyle(element).direction === 'rtl' ? -1 : 1;
}

/**
 * While a word is being converted, as Japanese and Chinese are typed, its keys belong to the input method, and nothing of
 * the program hears them. To be called before anything else listens.
 */
export function leaveKeysToInputMethods(): void {
  const onKey = (event: KeyboardEvent): void => {
    // Safari tells of the last one only by this code.
    if (event.isComposing || event.keyCode === 229) event.stopImmediatePropagation();
  };
  addEventListener('keydown', onKey, { capture: true });
}

/**
 * Hears keys anywhere on a page, where no field, menu or dialog needs them. `act` answers whether it did something. To be
 * called where the page may inject.
 */
export function followPageKeys(act: (event: KeyboardEvent) => boolean): void {
  const page = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const onKey = (event: KeyboardEvent): void => {
    const { target } = event;
    if (event.defaultPrevented || isTextInputTarget(event) || page.closest('[inert]')) return;
    if (target instanceof Element && target.closest(SURFACES)) return;
    if (act(event)) event.preventDefault();
  };
  document.addEventListener('keydown', onKey);
  inject(DestroyRef).onDestroy(() => document.removeEventListener('keydown', onKey));
}
