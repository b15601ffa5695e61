import type { TitleSourceRow, VodSourcePin } from '../playback-records.ts';
import type { PlaybackPosition } from '../players/player-records.ts';
import type { PackedChannel } from '../playlists/packed-channel.ts';
import type { M3uChannel, Playlist, PlaylistChanges, PlaylistMeta } from '../playlists/playlist.ts';
import type {
  CatalogListing,
  CategoryType,
  ContentType,
  GlobalSearchResult,
  ResultPage,
  TitleMatch,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
} from '../portals/xtream-records.ts';
import type { TmdbMetadataPatch } from '../title-metadata.ts';
import type { DbOperationEvent, OpResult, ParentalLockMap } from './bridge-records.ts';

export interface M3uTextPiece {
  text: string;
  /** The last channel in it; null when there was none left. */
  end: { row: number; channelId: string } | null;
}

/** Stored sources of every kind. */
export interface SourceOperations {
  /** All sources in the order of adding. */
  dbGetAppPlaylists: () => Promise<PlaylistMeta[]>;
  /** `content: false` leaves the channels out. */
  dbGetAppPlaylist: (id: string, options?: { content?: boolean }) => Promise<Playlist | null>;
  /** So many at most, behind the first ones. A third as long as they are in the whole record. */
  dbGetAppPlaylistChannels: (id: string, part: { after: number; most: number }) => Promise<PackedChannel[]>;
  /** An M3U list as the text of a file, piece by piece: each call continues where the piece `after` ended. */
  dbGetAppPlaylistText: (id: string, after?: M3uTextPiece['end']) => Promise<M3uTextPiece>;
  /** Adds a portal, or writes only the given fields of a stored source. */
  dbUpsertAppPlaylist: (changes: PlaylistChanges) => Promise<OpResult>;
  /** In the order of the list. */
  dbGetAppPlaylistFavoriteChannels: (id: string) => Promise<{ favoriteId: string; channel: M3uChannel }[]>;
  /** Deletes a source and all that is kept for it, except downloads and recordings. */
  dbDeletePlaylist: (id: string, operationId?: string) => Promise<OpResult>;
  /** Deletes the entries of downloads too, not their files. */
  dbDeleteAllPlaylists: () => Promise<OpResult>;
}

/** The Xtream catalogue. Content and categories are named by row ids, where no name says `xtreamId`. */
export interface CatalogueOperations {
  /** Without hidden ones, and without locked ones while the parental lock is active. */
  dbGetCategories: (playlistId: string, type: CategoryType) => Promise<XtreamCategoryRow[]>;
  dbGetAllCategories: (playlistId: string, type: CategoryType) => Promise<XtreamCategoryRow[]>;
  dbUpdateCategoryVisibility: (categoryIds: number[], hidden: boolean) => Promise<OpResult>;

  /**
   * In the provider's order, without items of locked categories while the parental lock is active: from the first one
   * behind that position on, those of so many positions. After a refresh that has broken off, items can share one.
   */
  dbGetContentPart: (
    playlistId: string,
    type: ContentType,
    slice: { after: number; positions: number },
  ) => Promise<XtreamContentRow[]>;
  /** Some of the titles that such a listing begins with, without those of hidden and locked categories; in any order. */
  dbGetFirstContent: (
    playlistId: string,
    type: ContentType,
    listing: CatalogListing,
  ) => Promise<XtreamContentRow[]>;
  dbGetContentByXtreamId: (
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ) => Promise<XtreamContentRow | null>;
  dbSetContentMetadataIfMissing: (contentId: number, patch: TmdbMetadataPatch) => Promise<OpResult>;
}

export interface CataloguePushes {
  onDbOperationEvent: DbOperationEvent;
}

/** Search by title. Locked items are left out while the parental lock is active. */
export interface SearchOperations {
  dbSearchContent: (
    playlistId: string,
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    page: ResultPage,
  ) => Promise<XtreamContentRow[]>;
  /** Over all Xtream and M3U sources. */
  dbGlobalSearch: (
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    unused: undefined,
    page: ResultPage,
  ) => Promise<GlobalSearchResult[]>;
}

/** Favourites, recently viewed and newly added Xtream items; locked ones are left out of all lists. */
export interface CollectionOperations {
  dbAddFavorite: (contentId: number, playlistId: string, backdropUrl?: string) => Promise<OpResult>;
  dbRemoveFavorite: (contentId: number, playlistId: string) => Promise<OpResult>;
  dbIsFavorite: (contentId: number, playlistId: string) => Promise<boolean>;
  dbGetFavorites: (playlistId: string) => Promise<XtreamCollectionRow[]>;
  /** Takes titles in their new order. Those of the same kind that are not given keep their places. */
  dbReorderGlobalFavorites: (titles: { contentId: number; playlistId: string }[]) => Promise<OpResult>;
  dbAddRecentItem: (contentId: number, playlistId: string, backdropUrl?: string) => Promise<OpResult>;
  /** Newest first, as every list of recent items. */
  dbGetRecentItems: (playlistId: string) => Promise<XtreamCollectionRow[]>;
  dbRemoveRecentItem: (contentId: number, playlistId: string) => Promise<OpResult>;
  dbRemoveRecentItemsBatch: (items: { contentId: number; playlistId: string }[]) => Promise<OpResult>;
  dbClearPlaylistRecentItems: (playlistId: string) => Promise<OpResult>;
  /** By the provider's date. */
  dbGetGlobalRecentlyAdded: (
    kind: 'all' | ContentType,
    limit: number,
    portalType?: 'xtream',
  ) => Promise<XtreamCollectionRow[]>;
}

/** The same film or series in several sources, and the copy of a film that the user prefers. */
export interface TitleOperations {
  /** Includes locked items. */
  dbMatchTitles: (titles: string[]) => Promise<TitleMatch[]>;
  /** Of the excluded source only the copy to keep, named by the provider's id. Withholds locked copies. */
  dbFindTitleSources: (query: {
    title: string;
    year: number | null;
    excludePlaylistId: string;
    keepContentId: number | null;
  }) => Promise<TitleSourceRow[]>;
  /** The pin under the first of the keys that has one. */
  dbGetVodSourcePin: (keys: string[]) => Promise<VodSourcePin | null>;
  /** Stores the pin also under the aliases, and removes those under stale keys. */
  dbSetVodSourcePin: (pin: VodSourcePin, staleKeys: string[], aliases: string[]) => Promise<OpResult>;
  dbClearVodSourcePin: (keys: string[]) => Promise<OpResult>;
}

/** Single texts by key. */
export interface AppStateOperations {
  dbGetAppState: (key: string) => Promise<string | null>;
  dbSetAppState: (key: string, value: string) => Promise<OpResult>;
}

/** Where films and episodes were left. Lists are newest first; a batch is all or nothing. */
export interface PositionOperations {
  /** Keeps a given `updatedAt`. */
  dbSavePlaybackPosition: (playlistId: string, position: PlaybackPosition) => Promise<OpResult>;
  dbSavePlaybackPositionsBatch: (playlistId: string, positions: PlaybackPosition[]) => Promise<OpResult>;
  dbGetPlaybackPosition: (
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ) => Promise<PlaybackPosition | null>;
  dbGetSeriesPlaybackPositions: (playlistId: string, seriesXtreamId: number) => Promise<PlaybackPosition[]>;
  dbGetAllPlaybackPositions: (playlistId: string) => Promise<PlaybackPosition[]>;
  dbClearPlaybackPosition: (
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ) => Promise<OpResult>;
  dbClearPlaybackPositionsBatch: (
    playlistId: string,
    items: Pick<PlaybackPosition, 'contentXtreamId' | 'contentType'>[],
  ) => Promise<OpResult>;
}

export interface PositionPushes {
  /** A position that the host stored itself, never one that the page saved. */
  onPlaybackPositionUpdate: PlaybackPosition & { playlistId: string };
}

/** Answers of the metadata service, kept as JSON text. */
export interface MetadataCacheOperations {
  /** `updatedAt` is in epoch milliseconds. */
  dbGetTmdbMetadata: (key: string) => Promise<{ payload: string; updatedAt: number } | null>;
  dbSetTmdbMetadata: (key: string, payload: string) => Promise<OpResult>;
  dbGetTmdbCacheStats: () => Promise<{ entries: number; bytes: number }>;
  dbClearTmdbMetadata: () => Promise<{ deleted: number }>;
}

/** The host's copy of the parental lock, by which it filters. */
export interface ParentalLockOperations {
  /** Replaces all locks. Without locks those that the host has stay. */
  dbSetParentalLockState: (state: { active: boolean; locks?: ParentalLockMap }) => Promise<OpResult>;
}

export interface LibraryOperations
  extends
    SourceOperations,
    CatalogueOperations,
    SearchOperations,
    CollectionOperations,
    TitleOperations,
    AppStateOperations,
    PositionOperations,
    MetadataCacheOperations,
    ParentalLockOperations {}

export interface LibraryPushes extends CataloguePushes, PositionPushes {}
