import type { VodSourcePin } from '~common/playback-records';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type {
  CategoryType,
  ContentType,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
  XtreamPlaylistRecord,
  XtreamUserData,
} from '~common/portals/xtream-records';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import type { DatabaseOperationOptions } from '~/core/database/database-operation';

export type XtreamSection = 'live' | 'vod' | 'series';

/** What a catalogue load does at the moment. Only `loading-cached` asks no server. */
export type XtreamLoadPhase =
  | 'loading-cached'
  | 'loading-categories'
  | 'saving-categories'
  | 'loading-live'
  | 'loading-movies'
  | 'loading-series';

export interface XtreamLoadOptions {
  /** To cancel the requests to the server by. */
  sessionId?: string;
  onPhaseChange?: (phase: XtreamLoadPhase) => void;
}

export interface XtreamContentLoadOptions extends XtreamLoadOptions, DatabaseOperationOptions {
  /** How many items there are to store, before the first is. */
  onTotal?: (total: number) => void;
  /** How many were stored since the last call. */
  onProgress?: (increment: number) => void;
}

/** What the user made of a catalogue that is loaded anew. */
export interface XtreamRestoreState extends XtreamUserData {
  playbackPositions: PlaybackPosition[];
  /** The copies that the user prefers. */
  sourcePins?: Pick<VodSourcePin, 'matchKey' | 'contentId' | 'updatedAt'>[];
}

/**
 * Keeps everything about Xtream accounts: connection, catalogue, favourites, history and positions. The positions may
 * be those of any other source too.
 *
 * Favourites and history name a title by its content id (`id` of its row), everything else by the provider's id. A
 * change that could not be stored rejects.
 */
export abstract class XtreamDataSource {
  abstract getPlaylist(playlistId: string): Promise<XtreamPlaylistRecord | null>;
  abstract createPlaylist(playlist: XtreamPlaylistRecord): Promise<void>;
  abstract updatePlaylist(playlistId: string, patch: Partial<XtreamPlaylistRecord>): Promise<void>;
  /** Does nothing when the account has other credentials by now. */
  abstract rememberServerTimezone(
    playlistId: string,
    credentials: XtreamCredentials,
    zone: string,
  ): Promise<void>;
  /** Removes the record and all that is kept for it. */
  abstract deletePlaylist(playlistId: string): Promise<void>;

  abstract hasCategories(playlistId: string, type: CategoryType): Promise<boolean>;
  /** Imports the categories first when needed. Leaves out hidden and withheld ones. */
  abstract getCategories(
    playlistId: string,
    credentials: XtreamCredentials,
    section: XtreamSection,
    options?: XtreamLoadOptions,
  ): Promise<XtreamCategoryRow[]>;
  /** Like `getCategories`, but never asks the server. */
  abstract getCachedCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]>;
  /** Hidden and locked ones too. */
  abstract getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]>;

  abstract hasContent(playlistId: string, type: ContentType): Promise<boolean>;
  /** Imports the titles first when needed. Leaves out those of withheld categories. */
  abstract getContent(
    playlistId: string,
    credentials: XtreamCredentials,
    type: ContentType,
    options?: XtreamContentLoadOptions,
  ): Promise<XtreamContentRow[]>;
  /** Like `getContent`, but never asks the server. */
  abstract getCachedContent(playlistId: string, type: ContentType): Promise<XtreamContentRow[]>;
  abstract searchContent(
    playlistId: string,
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
  ): Promise<XtreamContentRow[]>;
  /** Without a type the first title with this id. */
  abstract getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null>;
  abstract setContentMetadataIfMissing(
    contentId: number,
    playlistId: string,
    metadata: TmdbMetadataPatch,
  ): Promise<void>;

  abstract getFavorites(playlistId: string): Promise<XtreamCollectionRow[]>;
  abstract addFavorite(contentId: number, playlistId: string, backdropUrl?: string): Promise<void>;
  abstract removeFavorite(contentId: number, playlistId: string): Promise<void>;
  abstract isFavorite(contentId: number, playlistId: string): Promise<boolean>;

  /** Newest first. */
  abstract getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]>;
  abstract addRecentItem(contentId: number, playlistId: string, backdropUrl?: string): Promise<void>;
  abstract removeRecentItem(contentId: number, playlistId: string): Promise<void>;
  abstract clearRecentItems(playlistId: string): Promise<void>;

  abstract savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void>;
  abstract getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null>;
  abstract getSeriesPlaybackPositions(
    playlistId: string,
    seriesXtreamId: number,
  ): Promise<PlaybackPosition[]>;
  /** Newest first. */
  abstract getRecentPlaybackPositions(playlistId: string, limit?: number): Promise<PlaybackPosition[]>;
  /** Rejects after a failure, as the two batches do. */
  abstract getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]>;
  abstract clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void>;
  abstract savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void>;
  abstract clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void>;

  /** Drops what is kept in memory only. */
  abstract clearSessionCache(playlistId: string): void;
  /** Gives a catalogue that was loaded anew what the user had made of the old one. */
  abstract restoreUserData(
    playlistId: string,
    userData: XtreamRestoreState,
    options?: DatabaseOperationOptions,
  ): Promise<void>;
}
