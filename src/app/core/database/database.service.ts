import { Injectable } from '@angular/core';
import type { OpResult } from '~common/bridge/bridge-records';
import type { DesktopOperations } from '~common/bridge/desktop-bridge';
import type { LibraryOperations } from '~common/bridge/library-operations';
import { xtreamImportStatusKey } from '~common/identifiers';
import type {
  CategoryType,
  ContentType,
  GlobalSearchResult,
  ResultPage,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { normalizeTmdbMetadataPatch } from '~/core/portals/xtream-details';
import { type DatabaseOperationOptions, isAbortError, runDatabaseOperation } from './database-operation';

const IMPORT_STATUSES = ['importing', 'completed', 'cancelled', 'failed', 'idle'] as const;
export type XtreamImportStatus = (typeof IMPORT_STATUSES)[number];

type Operation = keyof LibraryOperations;
type Answer<Name extends Operation> = Awaited<ReturnType<DesktopOperations[Name]>>;
type Request<Name extends Operation> = (
  ...args: Parameters<DesktopOperations[Name]>
) => Promise<Answer<Name>>;

/** What to answer without the operation, and after a failure, which is logged under the text. */
interface Substitute<T> {
  answer: T;
  failure: string;
}

/**
 * The desktop database. What only makes a page richer (favourites, recent items, single texts) and every method that
 * answers whether it worked has a substitute where there is no database, and after a failure: false, null or an empty
 * list. Sources, categories and content can't be done without, and the user is told why a favourite is not kept: asking
 * for them and changing favourites and recent items rejects in both cases.
 */
@Injectable({ providedIn: 'root' })
export class DatabaseService {
  private readonly logger = createLogger('DatabaseService');

  // Sources

  deletePlaylist(id: string, options: DatabaseOperationOptions = {}): Promise<boolean> {
    return runDatabaseOperation(options, (operationId) =>
      this.succeeds('dbDeletePlaylist', [id, operationId], 'Error deleting playlist:'),
    );
  }

  // Categories

  /** Without hidden ones, and without locked ones while the parental lock is active. */
  getXtreamCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    return this.ask('dbGetCategories', [playlistId, type]);
  }

  getAllXtreamCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    return this.ask('dbGetAllCategories', [playlistId, type]);
  }

  /** Both lists of marks hold the provider's category ids. */
  updateCategoryVisibility(rowIds: number[], hidden: boolean): Promise<boolean> {
    return this.succeeds(
      'dbUpdateCategoryVisibility',
      [rowIds, hidden],
      'Error updating category visibility:',
    );
  }

  // Content

  searchXtreamContent(
    playlistId: string,
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    page: ResultPage,
  ): Promise<XtreamContentRow[]> {
    return this.ask('dbSearchContent', [playlistId, term, types, excludeHidden, page]);
  }

  /** Over all sources. The fourth argument has no meaning any more. */
  globalSearchContent(
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    unused: undefined,
    page: ResultPage,
  ): Promise<GlobalSearchResult[]> {
    return this.ask('dbGlobalSearch', [term, types, excludeHidden, unused, page]);
  }

  getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null> {
    return this.ask('dbGetContentByXtreamId', [xtreamId, playlistId, type], {
      answer: null,
      failure: 'Error getting content by xtream ID:',
    });
  }

  /** Fills in what the row lacks. True also when the patch holds nothing worth keeping. */
  async setContentMetadataIfMissing(
    contentId: number,
    patch: Parameters<typeof normalizeTmdbMetadataPatch>[0],
  ): Promise<boolean> {
    const metadata = normalizeTmdbMetadataPatch(patch);
    if (!metadata) return true;
    return this.succeeds(
      'dbSetContentMetadataIfMissing',
      [contentId, metadata],
      'Error storing content metadata:',
    );
  }

  // Favourites. Items are named by their row id.

  addToFavorites(contentId: number, playlistId: string, backdropUrl?: string): Promise<void> {
    return this.change('dbAddFavorite', contentId, playlistId, backdropUrl);
  }

  removeFromFavorites(contentId: number, playlistId: string): Promise<void> {
    return this.change('dbRemoveFavorite', contentId, playlistId);
  }

  isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return this.ask('dbIsFavorite', [contentId, playlistId], {
      answer: false,
      failure: 'Error checking favorite:',
    });
  }

  getFavorites(playlistId: string): Promise<XtreamCollectionRow[]> {
    return this.ask('dbGetFavorites', [playlistId], { answer: [], failure: 'Error getting favorites:' });
  }

  reorderGlobalFavorites(titles: { contentId: number; playlistId: string }[]): Promise<void> {
    return this.change('dbReorderGlobalFavorites', titles);
  }

  // Recent items, newest first

  getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]> {
    return this.ask('dbGetRecentItems', [playlistId], { answer: [], failure: 'Error getting recent items:' });
  }

  addRecentItem(contentId: number, playlistId: string, backdropUrl?: string): Promise<void> {
    return this.change('dbAddRecentItem', contentId, playlistId, backdropUrl);
  }

  removeRecentItem(contentId: number, playlistId: string): Promise<void> {
    return this.change('dbRemoveRecentItem', contentId, playlistId);
  }

  removeRecentItemsBatch(items: { contentId: number; playlistId: string }[]): Promise<void> {
    return this.change('dbRemoveRecentItemsBatch', items);
  }

  clearPlaylistRecentItems(playlistId: string): Promise<void> {
    return this.change('dbClearPlaylistRecentItems', playlistId);
  }

  /** The newest items of all catalogues. */
  getGlobalRecentlyAdded(
    kind: 'all' | ContentType,
    limit = 200,
    portalType?: 'xtream',
  ): Promise<XtreamCollectionRow[]> {
    return this.ask('dbGetGlobalRecentlyAdded', [kind, limit, portalType], {
      answer: [],
      failure: 'Error getting global recently added items:',
    });
  }

  // Single texts by key, and how far the import of a catalogue came

  getAppState(key: string): Promise<string | null> {
    return this.ask('dbGetAppState', [key], { answer: null, failure: 'Error getting app state:' });
  }

  setAppState(key: string, value: string): Promise<boolean> {
    return this.succeeds('dbSetAppState', [key, value], 'Error setting app state:');
  }

  async getXtreamImportStatus(playlistId: string, type: ContentType): Promise<XtreamImportStatus> {
    const stored = await this.getAppState(xtreamImportStatusKey(playlistId, type));
    return IMPORT_STATUSES.find((status) => status === stored) ?? 'idle';
  }

  setXtreamImportStatus(playlistId: string, type: ContentType, status: XtreamImportStatus): Promise<boolean> {
    return this.setAppState(xtreamImportStatusKey(playlistId, type), status);
  }

  private async change<Name extends OperationWithResult>(
    name: Name,
    ...args: Parameters<DesktopOperations[Name]>
  ): Promise<void> {
    await this.ask(name, args);
  }

  private async succeeds<Name extends OperationWithResult>(
    name: Name,
    args: Parameters<DesktopOperations[Name]>,
    failure: string,
  ): Promise<boolean> {
    const result: OpResult = await this.ask<OperationWithResult>(name, args, {
      answer: { success: false },
      failure,
    });
    return result.success;
  }

  /** Without a substitute it rejects: where the host lacks the operation, after a failure and after a refusal. */
  private async ask<Name extends Operation>(
    name: Name,
    args: Parameters<DesktopOperations[Name]>,
    substitute?: Substitute<Answer<Name>>,
  ): Promise<Answer<Name>> {
    const request = desktopBridge()?.[name] as Request<Name> | undefined;
    if (!request && substitute) return substitute.answer;
    try {
      if (!request) throw new Error(`There is no desktop database for ${name}`);
      const answer = await request(...args);
      const { success, error } = (answer ?? {}) as Partial<OpResult>;
      if (success === false && (error || !substitute)) throw new Error(error || `${name} was refused`);
      return answer;
    } catch (error) {
      if (!substitute) throw error;
      if (!isAbortError(error)) this.logger.error(substitute.failure, error);
      return substitute.answer;
    }
  }
}

type OperationWithResult = {
  [Name in Operation]: OpResult extends Answer<Name> ? Name : never;
}[Operation];
