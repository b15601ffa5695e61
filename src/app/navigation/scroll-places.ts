import { afterNextRender, DestroyRef, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { HistoryEntry } from './history-entry';

/** Names a part of a page that comes back to where it was scrolled to. */
const MARK = 'data-scroll-place';
const USER_ACTS = ['wheel', 'pointerdown', 'keydown'];

type Place = [left: number, top: number];

/** Keeps with each page in the browser's history where its marked parts were scrolled to, and leads back there. */
export function keepScrollPlaces(frame: () => HTMLElement): void {
  const entry = inject(HistoryEntry);
  const injector = inject(Injector);
  let returning: AbortController | undefined;

  const parts = (): HTMLElement[] => [frame(), ...frame().querySelectorAll<HTMLElement>(`[${MARK}]`)];
  const save = (): void => {
    const scrolled = parts().filter(({ scrollLeft, scrollTop }) => scrollLeft !== 0 || scrollTop !== 0);
    const places = scrolled.map((part) => [nameOf(part), [part.scrollLeft, part.scrollTop]]);
    entry.replace({ scrollPlaces: Object.fromEntries(places) as Record<string, Place> });
  };
  const restore = (): void => {
    const { scrollPlaces = {} } = entry.state() as { scrollPlaces?: Record<string, Place> };
    const missing = new Map(Object.entries(scrollPlaces));
    // Much of a page comes after it. Whoever does something meanwhile is where he wants to be.
    const step = (): void => {
      for (const part of parts()) {
        const place = missing.get(nameOf(part));
        if (place && scrollTo(part, place)) missing.delete(nameOf(part));
      }
      if (missing.size === 0) returning?.abort();
    };
    returning = new AbortController();
    const { signal } = returning;
    const content = new MutationObserver(step);
    signal.addEventListener('abort', () => content.disconnect());
    for (const act of USER_ACTS)
      window.addEventListener(act, () => returning?.abort(), { capture: true, passive: true, signal });
    // Until then a page that goes on to another title shows the one before.
    afterNextRender(
      () => {
        if (signal.aborted) return;
        content.observe(frame(), { childList: true, subtree: true, attributeFilter: ['style'] });
        step();
      },
      { injector },
    );
  };

  const router = inject(Router);
  router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
    if (event instanceof NavigationStart) {
      returning?.abort();
      save();
    } else if (event instanceof NavigationEnd) {
      const { id, trigger } = router.lastSuccessfulNavigation() ?? {};
      // The first one may be a reload.
      if (id === 1 || trigger === 'popstate') restore();
    }
  });
  window.addEventListener('pagehide', save);
  inject(DestroyRef).onDestroy(() => {
    returning?.abort();
    window.removeEventListener('pagehide', save);
  });
}

function nameOf(part: HTMLElement): string {
  return part.getAttribute(MARK) ?? '';
}

/** Tells whether the part is long enough by now. */
function scrollTo(part: HTMLElement, [left, top]: Place): boolean {
  part.scrollTo({ left, top, behavior: 'instant' });
  return Math.abs(part.scrollLeft - left) <= 1 && Math.abs(part.scrollTop - top) <= 1;
}
