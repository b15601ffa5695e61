import type { GlobalActivityItem } from '~common/activity-item';
import type { ContentType } from '~common/portals/xtream-records';
import { toPositiveIdString } from '~common/text/loose-values';
import { recentWatchKind } from '~/core/portals/portal-items';
import {
  buildCollectionUid,
  type CollectionLoadRequest,
  normalizeCollectionItem,
  type SeriesResumeTarget,
  toSeriesResumeTarget,
  type UnifiedCollectionItem,
} from '../collections/collection-item';
import { buildStalkerItemLink, buildXtreamItemLink, type ItemLink } from './source-links';

type Mode = CollectionLoadRequest['mode'];

/** A title that a collection page opens, and the episode at which a series goes on. */
export interface CollectionDetailState {
  item: UnifiedCollectionItem;
  seriesResume?: SeriesResumeTarget;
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
  seriesResume?: SeriesResumeTarget | null,
): CollectionDetailState {
  const target = toSeriesResumeTarget(seriesResume);
  return { item: normalizeCollectionItem(item) ?? item, ...(target && { seriesResume: target }) };
}

export function readCollectionDetailState(historyState: unknown): CollectionDetailState | undefined {
  const { item: stored, seriesResume } = recordUnder(historyState, 'openCollectionDetailItem');
  const item = normalizeCollectionItem(stored);
  if (!item) return undefined;
  // A portal may file a series among its films.
  const maySeries = item.contentType === 'series' || item.sourceType === 'stalker';
  const target = maySeries ? toSeriesResumeTarget(seriesResume) : undefined;
  return { item, ...(target && { seriesResume: target }) };
}

/** Opens a film or series on the favourites or history of all sources. */
export function buildGlobalCollectionLink(
  mode: Mode,
  item: UnifiedCollectionItem,
  seriesResume?: SeriesResumeTarget | null,
): ItemLink {
  return {
    link: [mode === 'favorites' ? '/workspace/global-favorites' : '/workspace/global-recent'],
    state: { openCollectionDetailItem: buildCollectionDetailState(item, seriesResume) },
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

/** The resume target leaves the link as it is; `resumeIdentityOnly` names the series by it without resuming. */
export function buildRecentRowLink(
  row: GlobalActivityItem,
  resumeIdentity?: SeriesResumeTarget | null,
  { resumeIdentityOnly = false }: { resumeIdentityOnly?: boolean } = {},
): ItemLink {
  return buildRowLink('recent', row, toSeriesResumeTarget(resumeIdentity), resumeIdentityOnly);
}

export function buildFavoriteRowLink(row: GlobalActivityItem): ItemLink {
  return buildRowLink('favorites', row);
}

function buildRowLink(
  mode: Mode,
  row: GlobalActivityItem,
  identity?: SeriesResumeTarget,
  resumeIdentityOnly = false,
): ItemLink {
  if (row.type === 'live') return buildLiveRowLink(mode, row);
  const item = toCollectionItem(mode, row, identity);
  if (normalizeCollectionItem(item)) {
    return buildGlobalCollectionLink(mode, item, resumeIdentityOnly ? null : identity);
  }
  const { playlist_id: playlistId, category_id: categoryId, title, poster_url: imageUrl } = row;
  return row.source === 'stalker'
    ? buildStalkerItemLink({
        playlistId,
        type: item.contentType === 'series' ? 'series' : 'movie',
        categoryId,
        item: row.stalker_item,
        returnTo: '/workspace/dashboard',
      })
    : buildXtreamItemLink({
        playlistId,
        type: item.contentType,
        categoryId,
        itemId: row.xtream_id,
        title,
        imageUrl,
      });
}

const PROVIDERS = { xtream: 'xtreams', stalker: 'stalker', m3u: 'playlists' } as const;

/** Channels play on the page that lists them, also those of other kinds, such as radio. */
function buildLiveRowLink(mode: Mode, row: GlobalActivityItem): ItemLink {
  const { source, playlist_id: playlistId, title } = row;
  return {
    link: ['/workspace', PROVIDERS[source], playlistId, mode],
    state: {
      openLiveCollectionItem: {
        contentType: 'live',
        sourceType: source,
        playlistId,
        itemId: String(row.xtream_id || row.id),
        title,
        imageUrl: row.poster_url,
      },
    },
  };
}

function toCollectionItem(
  mode: Mode,
  row: GlobalActivityItem,
  identity?: SeriesResumeTarget,
): UnifiedCollectionItem {
  const { id, source, playlist_id: playlistId, title, poster_url: poster, category_id: categoryId } = row;
  const contentType = recentWatchKind(row) === 'series' ? 'series' : 'movie';
  const xtreamId = (contentType === 'series' && identity?.seriesXtreamId) || row.xtream_id;
  return {
    uid: buildCollectionUid(source, playlistId, source === 'xtream' ? xtreamId : id),
    sourceType: source,
    contentType,
    playlistId,
    playlistName: row.playlist_name,
    name: title,
    logo: poster,
    posterUrl: poster,
    categoryId,
    ...(mode === 'recent' ? { viewedAt: row.viewed_at } : { addedAt: row.added_at }),
    ...(source === 'xtream'
      ? { xtreamId: toId(xtreamId), contentId: toId(id) }
      : { stalkerId: String(id), stalkerItem: row.stalker_item, stalkerCmd: row.stalker_item?.cmd }),
  };
}

function toId(value: string | number): number | undefined {
  return Number(toPositiveIdString(value)) || undefined;
}

function recordUnder(historyState: unknown, key: string): Record<string, unknown> {
  const record = (historyState as Record<string, unknown> | null | undefined)?.[key];
  return typeof record === 'object' && record !== null ? (record as Record<string, unknown>) : {};
}
