import { inject, Injectable } from '@angular/core';
import { createOperationId } from '~common/identifiers';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type {
  CatalogListing,
  CategoryType,
  ContentType,
  ResultPage,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { runDatabaseOperation } from '~/core/database/database-operation';
import { DatabaseService } from '~/core/database/database.service';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import {
  categoryTypeOf,
  contentTypeOf,
  sectionOf,
  XTREAM_SECTIONS,
  type XtreamSection,
} from '~/playlists/xtream/sections';
import {
  type ShownTitle,
  XtreamDataSource,
  type XtreamImportOptions,
  type XtreamPlace,
} from '~/playlists/xtream/xtream-data-source';
import { readInParts } from './catalogue-parts';

/** Xtream accounts in the desktop database. */
@Injectable({ providedIn: 'root' })
export class XtreamSqliteDataSource extends XtreamDataSource {
  private readonly database = inject(DatabaseService);
  private readonly positions = inject(PlaybackPositionBridge);
  private readonly parentalLock = inject(ParentalLockService);
  private readonly imports = new Map<string, Promise<void>>();

  override deletePlaylist(playlistId: string): Promise<void> {
    return stored(this.database.deletePlaylist(playlistId));
  }

  // Catalogue

  override async isImported(playlistId: string, section: XtreamSection): Promise<boolean> {
    const type = contentTypeOf(section);
    return (await this.database.getXtreamImportStatus(playlistId, type)) === 'completed';
  }

  /** The host does it all: the lists of a large account would hold up the page. */
  override importSection(
    playlistId: string,
    credentials: XtreamCredentials,
    section: XtreamSection,
    options: XtreamImportOptions = {},
  ): Promise<void> {
    const key = `${playlistId}:${section}`;
    let running = this.imports.get(key);
    if (!running) {
      running = this.import(playlistId, credentials, section, options).finally(() =>
        this.imports.delete(key),
      );
      this.imports.set(key, running);
    }
    return running;
  }

  override async requestRefresh(playlistId: string): Promise<void> {
    for (const section of XTREAM_SECTIONS) {
      await stored(this.database.setXtreamImportStatus(playlistId, contentTypeOf(section), 'idle'));
    }
  }

  override async getCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]> {
    if (this.parentalLock.withholdsEverything()) return [];
    return this.database.getXtreamCategories(playlistId, categoryTypeOf(section));
  }

  override getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    return this.database.getAllXtreamCategories(playlistId, type);
  }

  override async getContent(playlistId: string, section: XtreamSection): Promise<XtreamContentRow[]> {
    if (this.parentalLock.withholdsEverything()) return [];
    return readInParts((slice) =>
      askDesktopHost('dbGetContentPart', playlistId, contentTypeOf(section), slice),
    );
  }

  override async getFirstContent(
    playlistId: string,
    section: XtreamSection,
    listing: CatalogListing,
  ): Promise<XtreamContentRow[]> {
    if (this.parentalLock.withholdsEverything()) return [];
    return askDesktopHost('dbGetFirstContent', playlistId, contentTypeOf(section), listing);
  }

  override async searchContent(
    playlistId: string,
    term: string,
    types: ContentType[],
    excludeHidden: boolean,
    page: ResultPage,
  ): Promise<XtreamContentRow[]> {
    await this.parentalLock.hostFollows();
    if (this.parentalLock.withholdsEverything()) return [];
    return this.database.searchXtreamContent(playlistId, term, types, excludeHidden, page);
  }

  override getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null> {
    return this.database.getContentByXtreamId(xtreamId, playlistId, type);
  }

  override async placeOf(
    playlistId: string,
    { type, category_id, more_categories: moreCategoryIds }: Parameters<XtreamDataSource['placeOf']>[1],
  ): Promise<XtreamPlace> {
    // The database numbers categories by itself.
    const categories = await this.getAllCategories(playlistId, categoryTypeOf(sectionOf(type))).catch(
      () => [],
    );
    const category = categories.find(({ id }) => id === Number(category_id));
    return { source: 'xtream', playlistId, type, providerCategoryId: category?.xtream_id, moreCategoryIds };
  }

  override async setContentMetadataIfMissing(
    contentId: number,
    _playlistId: string,
    metadata: TmdbMetadataPatch,
  ): Promise<void> {
    await this.database.setContentMetadataIfMissing(contentId, metadata);
  }

  // Favourites and recent items

  override getFavorites(playlistId: string): Promise<XtreamCollectionRow[]> {
    return this.database.getFavorites(playlistId);
  }

  override addFavorite(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    return this.database.addToFavorites(contentId, playlistId, shown?.backdrop_url);
  }

  override removeFavorite(contentId: number, playlistId: string): Promise<void> {
    return this.database.removeFromFavorites(contentId, playlistId);
  }

  override isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return this.database.isFavorite(contentId, playlistId);
  }

  override getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]> {
    return this.database.getRecentItems(playlistId);
  }

  override addRecentItem(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    return this.database.addRecentItem(contentId, playlistId, shown?.backdrop_url);
  }

  override removeRecentItem(contentId: number, playlistId: string): Promise<void> {
    return this.database.removeRecentItem(contentId, playlistId);
  }

  override clearRecentItems(playlistId: string): Promise<void> {
    return this.database.clearPlaylistRecentItems(playlistId);
  }

  // Positions

  override savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    return this.positions.savePlaybackPosition(playlistId, position);
  }

  override getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    return this.positions.getPlaybackPosition(playlistId, contentXtreamId, contentType);
  }

  override getSeriesPlaybackPositions(
    playlistId: string,
    seriesXtreamId: number,
  ): Promise<PlaybackPosition[]> {
    return this.positions.getSeriesPlaybackPositions(playlistId, seriesXtreamId);
  }

  override getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    return this.positions.getAllPlaybackPositions(playlistId);
  }

  override clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    return this.positions.clearPlaybackPosition(playlistId, contentXtreamId, contentType);
  }

  override savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void> {
    return this.positions.savePlaybackPositionsBatch(playlistId, positions);
  }

  override clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void> {
    return this.positions.clearPlaybackPositionsBatch(playlistId, items);
  }

  private async import(
    playlistId: string,
    { serverUrl, username, password, userAgent }: XtreamCredentials,
    section: XtreamSection,
    { signal, onPhaseChange, onProgress }: XtreamImportOptions,
  ): Promise<void> {
    signal?.throwIfAborted();
    const operationId = createOperationId('xtream-import');
    const cancel = (): void => void askDesktopHost('xtreamCancelSession', operationId).catch(() => undefined);
    signal?.addEventListener('abort', cancel);
    let done = 0;
    try {
      onPhaseChange?.(LOADING_PHASES[section]);
      await runDatabaseOperation(
        {
          operationId,
          onEvent: ({ status, phase, increment = 0, total = 0 }) => {
            if (status !== 'progress' || phase !== 'saving-content') return;
            if (done === 0) onPhaseChange?.(phase);
            onProgress?.((done += increment), total);
          },
        },
        () =>
          askDesktopHost('xtreamImport', {
            playlistId,
            type: contentTypeOf(section),
            url: normalizeXtreamServerUrl(serverUrl),
            username: username.trim(),
            password: password.trim(),
            userAgent,
            operationId,
          }),
      );
    } finally {
      signal?.removeEventListener('abort', cancel);
    }
  }
}

const LOADING_PHASES = { live: 'loading-live', vod: 'loading-movies', series: 'loading-series' } as const;

async function stored(change: Promise<boolean>): Promise<void> {
  if (!(await change)) throw new Error('The change could not be stored');
}
