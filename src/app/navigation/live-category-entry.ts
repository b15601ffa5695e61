import { Location } from '@angular/common';
import { DestroyRef, inject } from '@angular/core';
import { Router } from '@angular/router';
import { HistoryEntry } from './history-entry';

type Category = string | number | null | undefined;

/**
 * Keeps a category of live channels that has no address of its own in the browser's history. Back leads from the first
 * one to the grid of all channels.
 */
export function enterLiveCategory(entry: HistoryEntry, before: Category, id: Category): void {
  const change = { liveCategory: id && String(id) };
  if (before) entry.replace(change);
  else entry.push(change);
}

/** Null for the grid. */
export function enteredLiveCategory(entry: HistoryEntry): string | null {
  const { liveCategory } = entry.state();
  return typeof liveCategory === 'string' ? liveCategory : null;
}

/** Back and Forward within a live page lead between the grid of all channels and what was chosen from it. */
export function followLiveCategory(show: (category: string | null) => void): void {
  const [entry, router, location] = [inject(HistoryEntry), inject(Router), inject(Location)];
  const following = location.subscribe(() => {
    if (location.path(true) === router.url) show(enteredLiveCategory(entry));
  });
  inject(DestroyRef).onDestroy(() => following.unsubscribe());
}
