import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { moveFocusTo } from '~/tv/focus/focus.service';

/** Lists that the arrow keys lead through: rows, and cards in a grid. */
const LISTS = '[data-rows], :scope [tabindex="-1"] :is(a[href], button):not([tabindex="-1"])';

/** Where an element stands: in what, and behind what. */
interface Place {
  parent: Element;
  before: Element | null;
}

/**
 * Ways into the page with the keyboard. After a change of pages Tab begins in the new one, not at the next link of the
 * navigation that led there, nor at the edge of the window where nothing has the focus. After a press of a button that
 * goes away, such as one that tries again, Tab leads to what has taken its place. And arrow down leads from a search field
 * to what it has found.
 */
export function leadKeysIntoPage(page: () => HTMLElement): void {
  let isNew = false;
  let pressed: { button: Element; places: Place[] } | null = null;
  inject(Router)
    .events.pipe(takeUntilDestroyed())
    .subscribe((event) => (isNew ||= event instanceof NavigationEnd));

  const listening = new AbortController();
  inject(DestroyRef).onDestroy(() => listening.abort());
  const onKey = (event: KeyboardEvent): void => {
    const { key, target } = event;
    if (event.defaultPrevented || event.shiftKey || !(target instanceof Element)) return;
    if (key === 'Tab' && isNew && target.matches('body, [role="navigation"] *')) {
      // The browser goes on from here.
      page().focus({ preventScroll: true });
    } else if (key === 'Tab' && pressed?.button.isConnected === false && target.matches('body')) {
      const place = pressed.places.find(({ parent }) => parent.isConnected);
      // What stood beside the page has covered it.
      if (!place || place.parent.contains(page())) page().focus({ preventScroll: true });
      else focusPlace(place);
    } else if (key === 'ArrowDown' && target.matches('[type="search"]')) {
      const results = target.closest('[role="dialog"], aside') ?? page();
      if (moveFocusTo(results.querySelector<HTMLElement>(LISTS))) event.preventDefault();
    }
  };
  const onFocus = (): void => {
    isNew = false;
    pressed = null;
  };
  const onClick = ({ target }: Event): void => {
    pressed = target instanceof Element ? { button: target, places: placesAround(target) } : null;
  };
  document.addEventListener('focusin', onFocus, { signal: listening.signal });
  document.addEventListener('click', onClick, { capture: true, signal: listening.signal });
  document.addEventListener('keydown', onKey, { signal: listening.signal });
}

/** Of an element and all that it stands in, from the inside out. */
function placesAround(element: Element): Place[] {
  const places: Place[] = [];
  for (let one = element; one.parentElement; one = one.parentElement)
    places.push({ parent: one.parentElement, before: one.previousElementSibling });
  return places;
}

/** The browser goes on from there. */
function focusPlace({ parent, before }: Place): void {
  const mark = document.createElement('span');
  mark.tabIndex = -1;
  if (before?.parentElement === parent) before.after(mark);
  else parent.prepend(mark);
  mark.addEventListener('blur', () => mark.remove(), { once: true });
  mark.focus({ preventScroll: true });
}
