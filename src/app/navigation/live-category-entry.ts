import { effect, inject, linkedSignal, untracked } from '@angular/core';
import { Router } from '@angular/router';
import { HistoryEntry } from './history-entry';

type Category = string | number | null | undefined;

interface LiveCategories {
  selectedCategoryId(): Category;
  setSelectedCategory(id: string | number | null): void;
}

/**
 * Shows a category of live channels that has no address of its own: the browser's history keeps it. Back leads from the
 * first one to the grid of all channels, unless the user came to the page with it.
 */
export function showLiveCategory(
  entry: HistoryEntry,
  store: LiveCategories,
  id: Category,
  isArrival = false,
): void {
  const isFirst = !store.selectedCategoryId();
  store.setSelectedCategory(id ?? null);
  const liveCategory = store.selectedCategoryId()?.toString();
  if ((liveCategory ?? null) === enteredLiveCategory(entry)) return;
  if (isFirst && liveCategory && !isArrival) entry.push({ liveCategory });
  else entry.replace({ liveCategory });
}

/** Null for the grid. */
export function enteredLiveCategory(entry: HistoryEntry): string | null {
  const { liveCategory } = entry.state();
  return typeof liveCategory === 'string' ? liveCategory : null;
}

/** Back, Forward and the link to a live page lead between the grid of all channels and what was chosen from it. */
export function followLiveCategory(show: (category: string | null) => void): void {
  const [entry, router] = [inject(HistoryEntry), inject(Router)];
  /** On its way to another page, the browser already has the entry of that one. */
  const entered = linkedSignal<{ category: string | null; isLeaving: boolean }, string | null>({
    source: () => ({
      category: enteredLiveCategory(entry),
      isLeaving: router.currentNavigation() !== null,
    }),
    computation: ({ category, isLeaving }, before) => (isLeaving && before ? before.value : category),
  });
  effect(() => {
    const category = entered();
    untracked(() => show(category));
  });
}
