import type { HistoryEntry } from './history-entry';

/**
 * Keeps a category of live channels that has no address of its own in the browser's history. Back leads from the first
 * one to the grid of all channels.
 */
export function enterLiveCategory(entry: HistoryEntry, before: string | null | undefined, id: string): void {
  if (before) entry.replace({ liveCategory: id });
  else entry.push({ liveCategory: id });
}

/** Null for the grid. */
export function enteredLiveCategory(entry: HistoryEntry): string | null {
  const { liveCategory } = entry.state();
  return typeof liveCategory === 'string' ? liveCategory : null;
}
