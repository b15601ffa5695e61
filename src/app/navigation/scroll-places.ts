import { afterNextRender, DestroyRef, inject, Injector } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, NavigationStart, Router } from '@angular/router';
import { moveFocusTo } from '~/tv/focus/focus.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { HistoryEntry } from './history-entry';

/** Names a part of a page that comes back to where it was scrolled to. */
const MARK = 'data-scroll-place';
const USER_ACTS = ['wheel', 'pointerdown', 'keydown'];
const CONTROLS = 'a[href], button';

type Place = [left: number, top: number];

interface Places {
  scrollPlaces?: Record<string, Place>;
  /** On a TV: the control that had the focus, by its name. */
  focusPlace?: string;
}

/**
 * Keeps with each page in the browser's history where its marked parts were scrolled to, and on a TV what had the focus.
 * Leads back there.
 */
export function keepScrollPlaces(frame: () => HTMLElement): void {
  const entry = inject(HistoryEntry);
  const isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  const injector = inject(Injector);
  let returning: AbortController | undefined;

  const parts = (): HTMLElement[] => [frame(), ...frame().querySelectorAll<HTMLElement>(`[${MARK}]`)];
  const save = (): void => {
    const scrolled = parts().filter(({ scrollLeft, scrollTop }) => scrollLeft !== 0 || scrollTop !== 0);
    const places = scrolled.map((part) => [nameOf(part), [part.scrollLeft, part.scrollTop]]);
    const focused = isOnTv ? frame().querySelector(`:is(${CONTROLS}):focus`) : null;
    entry.replace({
      scrollPlaces: Object.fromEntries(places) as Record<string, Place>,
      focusPlace: focused ? labelOf(focused) : undefined,
    } satisfies Places);
  };
  const restore = (): void => {
    const { scrollPlaces = {}, focusPlace } = entry.state() as Places;
    const missing = new Map(Object.entries(scrollPlaces));
    let awaited = focusPlace;
    // Much of a page comes after it. Whoever does something meanwhile is where he wants to be.
    const step = (): void => {
      for (const part of parts()) {
        const place = missing.get(nameOf(part));
        if (place && scrollTo(part, place)) missing.delete(nameOf(part));
      }
      if (missing.size > 0) return;
      const controls = awaited === undefined ? [] : frame().querySelectorAll<HTMLElement>(CONTROLS);
      if (moveFocusTo(Array.from(controls).find((control) => labelOf(control) === awaited)))
        awaited = undefined;
      if (awaited === undefined) returning?.abort();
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

function labelOf(control: Element): string {
  return control.ariaLabel ?? control.textContent.trim();
}

/** Tells whether the part is long enough by now. */
function scrollTo(part: HTMLElement, [left, top]: Place): boolean {
  part.scrollTo({ left, top, behavior: 'instant' });
  return Math.abs(part.scrollLeft - left) <= 1 && Math.abs(part.scrollTop - top) <= 1;
}
