import type { M3uRecentEntry, PortalItemEntry } from '~common/playlists/playlist';
import { reorderSome } from '~common/reorder-some';
import { leadingIdPart, toTrimmedString } from '~common/text/loose-values';
import { stalkerItemSection } from '~/core/portals/portal-items';
import { stalkerSectionOf, type UnifiedCollectionItem } from './collection-item';

/** A favourite or recent item as the record of its source keeps it. */
export type StoredEntry = string | M3uRecentEntry | PortalItemEntry;

export function isEntryOf(entry: StoredEntry, item: UnifiedCollectionItem): boolean {
  const names = namesOfItem(item);
  return namesOfEntry(entry).some((name) => names.includes(name));
}

export function withoutItems<Entry extends StoredEntry>(
  entries: readonly Entry[],
  items: readonly UnifiedCollectionItem[],
): Entry[] {
  const names = new Set(items.flatMap(namesOfItem));
  return entries.filter((entry) => !namesOfEntry(entry).some((name) => names.has(name)));
}

/** The entries in the order shown. Those that are not shown, as in locked groups, keep their places. */
export function inOrderOf<Entry extends StoredEntry>(
  entries: readonly Entry[],
  shown: readonly UnifiedCollectionItem[],
): Entry[] {
  const places = new Map<string, number>();
  for (const [place, item] of shown.entries()) {
    for (const name of namesOfItem(item)) if (!places.has(name)) places.set(name, place);
  }
  const placeOf = (entry: Entry): number =>
    Math.min(shown.length, ...namesOfEntry(entry).map((name) => places.get(name) ?? shown.length));
  const placed = entries.map((entry) => ({ entry, place: placeOf(entry) }));
  const moved = placed.filter(({ place }) => place < shown.length).sort((a, b) => a.place - b.place);
  return reorderSome(
    entries,
    moved.map(({ entry }) => entry),
  );
}

// An entry belongs to an item when they share a name. Favourites of M3U lists are addresses or ids, their history has
// addresses. Portals number each section on its own, so the section belongs to the name.

function namesOfEntry(entry: StoredEntry): string[] {
  if (typeof entry === 'string') return named('channel', entry);
  if (entry.source === 'm3u') return named('address', entry.url);
  const ids = [entry.id, entry['stream_id'], entry['series_id'], entry['movie_id']].map(leadingIdPart);
  return named(stalkerItemSection(entry), ...ids);
}

function namesOfItem(item: UnifiedCollectionItem): string[] {
  const { streamUrl, m3uChannel, channelId, stalkerId } = item;
  const addresses = [streamUrl, m3uChannel?.url];
  return [
    ...named('channel', ...addresses, channelId),
    ...named('address', ...addresses),
    ...named(stalkerSectionOf(item), leadingIdPart(stalkerId)),
  ];
}

function named(kind: string, ...names: unknown[]): string[] {
  return names
    .map(toTrimmedString)
    .filter((name) => name !== '')
    .map((name) => `${kind}:${name}`);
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
