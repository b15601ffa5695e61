import type { PortalItemEntry } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import { toTrimmedString } from '~common/text/loose-values';
import type { UnifiedCollectionItem } from '../collections/collection-item';
import { getUidItemId } from './collection-item-ids';

// What pages hand over with an address lies in the browser's history, where also older versions may have written.

/** A channel that a live page plays on arrival. */
export interface ArrivingChannel {
  sourceType: SourceType;
  playlistId: string;
  /** As its source knows it; for lists its address. */
  itemId: string;
  title?: string;
  categoryId?: string;
}

const SOURCE_TYPES: readonly unknown[] = ['m3u', 'xtream', 'stalker'];

function recordOf(value: unknown): Record<string, unknown> | null {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : null;
}

export function readArrivingChannel(historyState: unknown): ArrivingChannel | undefined {
  const { sourceType, ...texts } = recordOf(recordOf(historyState)?.['openChannel']) ?? {};
  const [playlistId, itemId, title, categoryId] = [
    ...[texts['playlistId'], texts['itemId'], texts['title'], texts['categoryId']].map(toTrimmedString),
  ];
  const isValid = SOURCE_TYPES.includes(sourceType) && playlistId !== '' && itemId !== '';
  return isValid
    ? { sourceType: sourceType as SourceType, playlistId, itemId, title, categoryId }
    : undefined;
}

/** By any of its ids, else by its name. */
export function liveItemMatchesCollectionItem(item: UnifiedCollectionItem, wanted: ArrivingChannel): boolean {
  if (
    item.contentType !== 'live' ||
    item.sourceType !== wanted.sourceType ||
    item.playlistId !== wanted.playlistId
  ) {
    return false;
  }
  const { uid, streamUrl, channelId, xtreamId, stalkerId, contentId } = item;
  const ids = [getUidItemId(uid), streamUrl, channelId, xtreamId, stalkerId, contentId].map(toTrimmedString);
  const title = toTrimmedString(wanted.title).toLowerCase();
  return ids.includes(wanted.itemId.trim()) || (title !== '' && item.name.trim().toLowerCase() === title);
}

export function readOpenStalkerItemState(historyState: unknown): PortalItemEntry | null {
  return recordOf(recordOf(historyState)?.['openStalkerItem']) as PortalItemEntry | null;
}

/** Whether the page is to show the provider's own copy, whatever was downloaded. */
export function isProviderOnlyPresentation(historyState: unknown): boolean {
  return recordOf(historyState)?.['detailPresentation'] === 'provider-only';
}
