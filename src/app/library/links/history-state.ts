import type { PortalItemEntry } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import { toTrimmedString } from '~common/text/loose-values';
import type { UnifiedCollectionItem } from '../collections/collection-item';
import { getUidItemId } from './collection-item-ids';

// What pages hand over with an address lies in the browser's history, where also older versions may have written.

/** A channel that a collection page plays on arrival. */
export interface LiveCollectionItemState {
  contentType: 'live';
  sourceType: SourceType;
  playlistId: string;
  itemId: string;
  title: string;
  imageUrl: string;
}

const SOURCE_TYPES: readonly unknown[] = ['m3u', 'xtream', 'stalker'];

function recordOf(value: unknown): Record<string, unknown> | null {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : null;
}

export function readLiveCollectionItemState(historyState: unknown): LiveCollectionItemState | undefined {
  const stored = recordOf(recordOf(historyState)?.['openLiveCollectionItem']) ?? {};
  const playlistId = toTrimmedString(stored['playlistId']);
  const itemId = toTrimmedString(stored['itemId']);
  const isValid =
    stored['contentType'] === 'live' &&
    SOURCE_TYPES.includes(stored['sourceType']) &&
    playlistId !== '' &&
    itemId !== '';
  if (!isValid) return undefined;
  return {
    contentType: 'live',
    sourceType: stored['sourceType'] as SourceType,
    playlistId,
    itemId,
    title: toTrimmedString(stored['title']),
    imageUrl: toTrimmedString(stored['imageUrl']),
  };
}

/** By any of its ids, else by its name. */
export function liveItemMatchesCollectionItem(
  item: UnifiedCollectionItem,
  wanted: Pick<LiveCollectionItemState, 'sourceType' | 'playlistId' | 'itemId' | 'title'>,
): boolean {
  if (
    item.contentType !== 'live' ||
    item.sourceType !== wanted.sourceType ||
    item.playlistId !== wanted.playlistId
  ) {
    return false;
  }
  const { uid, streamUrl, channelId, xtreamId, stalkerId, contentId } = item;
  const ids = [getUidItemId(uid), streamUrl, channelId, xtreamId, stalkerId, contentId].map(toTrimmedString);
  const title = wanted.title.trim().toLowerCase();
  return ids.includes(wanted.itemId.trim()) || (title !== '' && item.name.trim().toLowerCase() === title);
}

export function readOpenStalkerItemState(historyState: unknown): PortalItemEntry | null {
  return recordOf(recordOf(historyState)?.['openStalkerItem']) as PortalItemEntry | null;
}

/** Whether the page is to show the provider's own copy, whatever was downloaded. */
export function isProviderOnlyPresentation(historyState: unknown): boolean {
  return recordOf(historyState)?.['detailPresentation'] === 'provider-only';
}

/** Takes over what was handed over, so that it does not act again after a reload. */
export function removeHistoryStateKeys(keys: readonly string[]): void {
  try {
    const state = recordOf(history.state);
    if (!state || !keys.some((key) => key in state)) return;
    const others = Object.entries(state).filter(([key]) => !keys.includes(key));
    history.replaceState(Object.fromEntries(others), document.title);
  } catch {
    // The page works without it.
  }
}
