import { DestroyRef, effect, inject, type Signal, signal } from '@angular/core';

const DELAY_MS = 300;

/**
 * The rails that show placeholders: those that load for a while already and stand above nothing that is on screen, which
 * they would push down.
 */
export function createDelayedRailSkeletons(
  rails: Signal<readonly { id: string; isLoading: boolean; isShown: boolean }[]>,
): Signal<ReadonlySet<string>> {
  const late = signal<ReadonlySet<string>>(new Set());
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const stop = (id: string): void => {
    clearTimeout(timers.get(id));
    timers.delete(id);
  };
  const show = (id: string): void => {
    const place = rails().findIndex((rail) => rail.id === id);
    const isFree = !rails().some(({ isShown }, at) => isShown && at > place);
    if (isFree) late.update((ids) => new Set(ids).add(id));
  };
  effect(() => {
    for (const { id, isLoading } of rails()) {
      if (isLoading && !timers.has(id)) {
        timers.set(
          id,
          setTimeout(() => show(id), DELAY_MS),
        );
      } else if (!isLoading && timers.has(id)) {
        stop(id);
        late.update((ids) => new Set([...ids].filter((other) => other !== id)));
      }
    }
  });
  inject(DestroyRef).onDestroy(() => [...timers.keys()].forEach(stop));
  return late.asReadonly();
}
