import type { M3uRecentEntry, PortalItemEntry } from '~common/playlists/playlist';
import { leadingIdPart, toTrimmedString } from '~common/text/loose-values';
import type { UnifiedCollectionItem } from './collection-item';
import { portalEntryContentType } from './collection-item-mapping';

/** A favourite or recent item as the record of its source keeps it. */
export type StoredEntry = string | M3uRecentEntry | PortalItemEntry;

/** Portals number channels, films and series each on their own, so the type counts too. */
export function isEntryOf(entry: StoredEntry, item: UnifiedCollectionItem): boolean {
  if (typeof entry === 'string' || entry.source === 'm3u') {
    const name = typeof entry === 'string' ? entry : entry.url;
    const names = [item.streamUrl, item.m3uChannel?.url, typeof entry === 'string' ? item.channelId : ''];
    return name.trim() !== '' && names.map(toTrimmedString).includes(name.trim());
  }
  const ids = [entry.id, entry['stream_id'], entry['series_id'], entry['movie_id']].map(leadingIdPart);
  const id = leadingIdPart(item.stalkerId);
  return id !== '' && ids.includes(id) && portalEntryContentType(entry) === item.contentType;
}

export function withoutItems<Entry extends StoredEntry>(
  entries: readonly Entry[],
  items: readonly UnifiedCollectionItem[],
): Entry[] {
  return entries.filter((entry) => !items.some((item) => isEntryOf(entry, item)));
}

/** The entries in the order shown. Those that are not shown, as in locked groups, stay behind them. */
export function inOrderOf<Entry extends StoredEntry>(
  entries: readonly Entry[],
  shown: readonly UnifiedCollectionItem[],
): Entry[] {
  const found = shown.flatMap((item) => entries.filter((entry) => isEntryOf(entry, item)));
  return [...new Set([...found, ...entries])];
}

/** What the source of a portal's item stores. */
export function toPortalEntry(item: UnifiedCollectionItem): PortalItemEntry {
  const picture = item.logo ?? item.posterUrl ?? '';
  return {
    id: item.stalkerId,
    cmd: item.stalkerCmd,
    title: item.name,
    name: item.name,
    o_name: item.name,
    category_id: item.categoryId,
    cover: picture,
    logo: picture,
    ...item.stalkerItem,
  };
}
