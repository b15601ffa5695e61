import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';

/** Lists that the arrow keys lead through: rows, and cards in a grid. */
const LISTS = '[data-rows], :scope [tabindex="-1"] :is(a[href], button):not([tabindex="-1"])';

/**
 * Two ways into the page with the keyboard. After a change of pages Tab begins in the new one, not at the next link of
 * the navigation that led there, nor at the edge of the window where nothing has the focus. And arrow down leads from a
 * search field to what it has found. On a TV the arrows have their own way.
 */
export function leadKeysIntoPage(page: () => HTMLElement): void {
  const isOnTv = inject(TvRuntimeService).tvFocusEnabled;
  let isNew = false;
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
    } else if (key === 'ArrowDown' && !isOnTv() && target.matches('[type="search"]')) {
      const results = target.closest('[role="dialog"], aside') ?? page();
      if (moveFocusTo(results.querySelector<HTMLElement>(LISTS))) event.preventDefault();
    }
  };
  document.addEventListener('focusin', () => (isNew = false), { signal: listening.signal });
  document.addEventListener('keydown', onKey, { signal: listening.signal });
}
