import type { PortalItemEntry } from '~common/playlists/playlist';
import { getStalkerItemBaseId } from './collection-item-ids';
import { readStalkerReturnTo, removeHistoryStateKeys } from './history-state';

export type StalkerDetailBack = { kind: 'history-back' | 'none' } | { kind: 'navigate'; url: string };

/** The title from whose page the browser's history leads back. */
export function readStalkerReturnByHistory(historyState: unknown): string | null {
  const id = (historyState as Record<string, unknown> | null | undefined)?.['stalkerReturnByHistory'];
  return (typeof id === 'string' && id.trim()) || null;
}

/** Where Back leads from the page of a portal's title. */
export function resolveStalkerDetailBack(
  historyState: unknown,
  item: PortalItemEntry | null | undefined,
): StalkerDetailBack {
  const openedId = readStalkerReturnByHistory(historyState);
  // Another title was opened on the way.
  if (openedId !== null) return { kind: openedId === getStalkerItemBaseId(item) ? 'history-back' : 'none' };
  const url = readStalkerReturnTo(historyState);
  return url === null ? { kind: 'none' } : { kind: 'navigate', url };
}

export function clearStalkerReturnState(): void {
  removeHistoryStateKeys(['stalkerReturnByHistory', 'stalkerReturnTo']);
}
