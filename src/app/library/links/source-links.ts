/*
 * Turns items of Xtream, Stalker and M3U sources into router paths, with history state for what
 * the path does not name. Two entry points take rows of collections, one for channels and one for
 * films and series; they check the row and pass it to the builder of its source. They return null
 * when the row lacks what its page needs, so callers must be ready for that. Channels of all three
 * sources are handed over under the same state key.
 */
import type { PortalItemEntry } from '~common/playlists/playlist';
import type { SourceType } from '~common/playlists/playlist-kind';
import type { ContentType } from '~common/portals/xtream-records';
import { toPositiveIdString, toTrimmedString } from '~common/text/loose-values';
import type { UnifiedCollectionItem } from '../collections/collection-item';
import {
  getStalkerItemId,
  getUidItemId,
  resolveCollectionCategoryId,
  resolveStalkerItemKind,
  resolveStalkerLiveGenreId,
} from './collection-item-ids';
import type { ArrivingChannel } from './history-state';

/** An address and what is handed over with it. */
export interface ItemLink {
  /**
   * The router splits only the first segment at its slashes. Later ones, such as ids, are encoded
   * whole.
   */
  link: (string | number)[];
  /** The item's own, where `link` leads to another page that opens it. */
  address?: (string | number)[];
  /** History state. */
  state?: Record<string, unknown>;
}

type Id = string | number | null | undefined;

/**
 * Never returns null: with too little to go on, the path just gets shorter and leads to a list.
 */
export function buildXtreamItemLink(item: {
  playlistId: string;
  type: ContentType | 'vod';
  categoryId?: Id;
  itemId?: Id;
}): ItemLink {
  const { playlistId, type } = item;
  const source = ['/workspace/xtreams', playlistId];
  if (type === 'live') {
    // Null and blank strings become 0 and undefined becomes NaN, so all of them fail the next
    // check. ' 12 ' becomes 12 and is handed over as '12'.
    const id = Number(item.itemId);
    const link = [...source, 'live'];
    if (!(Number.isFinite(id) && id > 0)) return { link };
    return { link, state: handOver({ sourceType: 'xtream', playlistId, itemId: String(id) }) };
  }
  const category = toTrimmedString(item.categoryId);
  const itemId = toTrimmedString(item.itemId);
  // The item id counts only behind a category: '5' and '12' give 5/12, '5' and '' give 5, '' and
  // '12' give nothing.
  const place = category === '' ? [] : [category, itemId].filter((segment) => segment !== '');
  return { link: [...source, type === 'series' ? 'series' : 'vod', ...place] };
}

export function buildStalkerItemLink(item: {
  playlistId: string;
  type: 'movie' | 'series';
  categoryId?: Id;
  item: PortalItemEntry | undefined;
}): ItemLink {
  const section = item.type === 'series' ? 'series' : 'vod';
  // The section stands in only for a null or undefined category. A blank one stays blank and its
  // segment is left out.
  const category = toTrimmedString(item.categoryId ?? section);
  return {
    link: ['/workspace', 'stalker', item.playlistId, section, ...(category === '' ? [] : [category])],
    state: { openStalkerItem: item.item },
  };
}

function buildStalkerLiveLink({
  playlistId,
  itemId,
  categoryId,
}: {
  playlistId: string;
  itemId: string | null | undefined;
  categoryId?: string | null;
}): ItemLink | null {
  // Empty strings count as missing too.
  if (!playlistId || !itemId) return null;
  // Spreading an empty or null category adds nothing, so the key is absent instead of holding an
  // empty value.
  const channel = { sourceType: 'stalker', playlistId, itemId, ...(categoryId && { categoryId }) } as const;
  return { link: ['/workspace/stalker', playlistId, 'itv'], state: handOver(channel) };
}

/**
 * The stream address serves as the channel's id and travels in the state, not in the path.
 */
export function buildM3uLiveLink(playlistId: string, url: string): ItemLink {
  return {
    link: ['/workspace/playlists', playlistId, 'all'],
    state: handOver({ sourceType: 'm3u', playlistId, itemId: url }),
  };
}

/** To be played on arrival. */
export function handOver(openChannel: ArrivingChannel): ItemLink['state'] {
  return { openChannel };
}

/** What is read of a channel of a collection; rows of channels have no type. */
export type LiveItem = Pick<
  UnifiedCollectionItem,
  | 'playlistId'
  | 'name'
  | 'logo'
  | 'radio'
  | 'xtreamId'
  | 'streamUrl'
  | 'stalkerId'
  | 'stalkerItem'
  | 'stalkerGenreId'
  | 'categoryId'
> & { sourceType: SourceType; contentType?: ContentType };

/** Opens a channel in its own source; null where it has no place there. */
export function buildLiveItemLink(item: LiveItem): ItemLink | null {
  const { playlistId, sourceType, contentType = 'live' } = item;
  // A row without a type counts as a channel; films and series go through
  // `buildCollectionItemDetailLink`.
  if (contentType !== 'live' || playlistId.trim() === '') return null;
  // Has no default, so that under strict checks the compiler reports a source type without a case.
  switch (sourceType) {
    case 'xtream':
      return item.xtreamId && item.xtreamId > 0
        ? buildXtreamItemLink({ playlistId, type: 'live', itemId: item.xtreamId })
        : null;
    case 'm3u':
      // Trimming only tests for a blank address; the address is handed over as it was stored.
      return item.streamUrl?.trim() ? buildM3uLiveLink(playlistId, item.streamUrl) : null;
    case 'stalker': {
      if (item.radio === 'true') return null;
      // The id in the portal's own entry goes before the one kept on the row.
      const itemId = getStalkerItemId(item.stalkerItem) ?? item.stalkerId;
      const categoryId = resolveStalkerLiveGenreId(item);
      return buildStalkerLiveLink({ playlistId, itemId, categoryId });
    }
  }
}

/** Opens a film or series in its own source. */
export function buildCollectionItemDetailLink(item: UnifiedCollectionItem): ItemLink | null {
  const { playlistId, sourceType, contentType, stalkerItem } = item;
  if (contentType === 'live') return null;
  if (sourceType === 'xtream') {
    // The uid is asked only when `xtreamId` is null or undefined. An id of 0 is not replaced, and
    // ends in null.
    const itemId = toPositiveIdString(item.xtreamId ?? getUidItemId(item.uid));
    const categoryId = toTrimmedString(item.categoryId);
    // Both parts are required here, as `buildXtreamItemLink` would otherwise quietly lead to a
    // list instead of the title.
    return itemId === null || categoryId === ''
      ? null
      : buildXtreamItemLink({ playlistId, type: contentType, categoryId, itemId });
  }
  // M3U rows end here. A Stalker row needs its portal entry, because the entry itself is what the
  // page receives.
  if (sourceType !== 'stalker' || !stalkerItem) return null;
  // The kind comes from the entry as well as the row and may differ from `contentType`. It is
  // settled first, since the category depends on it.
  const type = resolveStalkerItemKind(item, stalkerItem);
  const categoryId = resolveCollectionCategoryId(item, stalkerItem, type);
  return buildStalkerItemLink({ playlistId, type, categoryId, item: stalkerItem });
}
