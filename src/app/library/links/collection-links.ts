import type { ContentType } from '~common/portals/xtream-records';
import {
  type CollectionLoadRequest,
  normalizeCollectionItem,
  type ResumeTarget,
  toSeriesResumeTarget,
  type UnifiedCollectionItem,
} from '../collections/collection-item';
import { getUidItemId } from './collection-item-ids';
import { buildCollectionItemDetailLink, handOver, type ItemLink } from './source-links';

type Mode = CollectionLoadRequest['mode'];

/** A title that a collection page opens, and where it goes on at once. */
export interface CollectionDetailState {
  item: UnifiedCollectionItem;
  resume?: ResumeTarget;
}

/** Tab and scope of a collection page. */
export interface CollectionViewState {
  selectedContentType?: ContentType;
  scope?: CollectionLoadRequest['scope'];
}

const CONTENT_TYPES: readonly unknown[] = ['live', 'movie', 'series'];
const SCOPES: readonly unknown[] = ['playlist', 'all'];

export function buildCollectionDetailState(
  item: UnifiedCollectionItem,
  resume?: ResumeTarget,
): CollectionDetailState {
  return { item: normalizeCollectionItem(item) ?? item, ...(resume && { resume }) };
}

export function readCollectionDetailState(historyState: unknown): CollectionDetailState | undefined {
  const { item: stored, resume } = recordUnder(historyState, 'openCollectionDetailItem');
  const item = normalizeCollectionItem(stored);
  if (!item) return undefined;
  const target = resume === 'film' ? resume : toSeriesResumeTarget(resume);
  return { item, ...(target && { resume: target }) };
}

/** Opens a film or series on the favourites or history of all sources. */
function buildGlobalCollectionLink(mode: Mode, item: UnifiedCollectionItem, resume?: ResumeTarget): ItemLink {
  const inItsSource = buildCollectionItemDetailLink(item);
  return {
    link: [mode === 'favorites' ? '/workspace/global-favorites' : '/workspace/global-recent'],
    ...(inItsSource && !inItsSource.state && { address: inItsSource.link }),
    state: { openCollectionDetailItem: buildCollectionDetailState(item, resume) },
  };
}

/** Without values that no page knows; nothing when none is left. */
export function buildCollectionViewState(state: unknown): CollectionViewState | undefined {
  const { selectedContentType, scope } = (state ?? {}) as Record<string, unknown>;
  const valid = {
    ...(CONTENT_TYPES.includes(selectedContentType) && { selectedContentType }),
    ...(SCOPES.includes(scope) && { scope }),
  } as CollectionViewState;
  return Object.keys(valid).length > 0 ? valid : undefined;
}

export function readCollectionViewState(historyState: unknown): CollectionViewState | undefined {
  return buildCollectionViewState(recordUnder(historyState, 'collectionViewState'));
}

/**
 * Opens a favourite or recent item: a film or series over the list of all sources, and there goes on at once if told so; a
 * channel on the list of its own source.
 */
export function buildCollectionItemLink(
  mode: Mode,
  item: UnifiedCollectionItem,
  resume?: ResumeTarget,
): ItemLink {
  if (item.contentType === 'live') return buildLiveCollectionLink(mode, item);
  const inItsSource = normalizeCollectionItem(item) ? null : buildCollectionItemDetailLink(item);
  return inItsSource ?? buildGlobalCollectionLink(mode, item, resume);
}

const PROVIDERS = { xtream: 'xtreams', stalker: 'stalker', m3u: 'playlists' } as const;

function buildLiveCollectionLink(mode: Mode, item: UnifiedCollectionItem): ItemLink {
  const { sourceType, playlistId, name: title, uid } = item;
  return {
    link: ['/workspace', PROVIDERS[sourceType], playlistId, mode],
    state: handOver({ sourceType, playlistId, title, itemId: getUidItemId(uid) }),
  };
}

function recordUnder(historyState: unknown, key: string): Record<string, unknown> {
  const record = (historyState as Record<string, unknown> | null | undefined)?.[key];
  return typeof record === 'object' && record !== null ? (record as Record<string, unknown>) : {};
}
