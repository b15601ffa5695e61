/*
 * Handles Xtream accounts on the desktop by passing each request to the host, which keeps the
 * database and runs the imports. The page itself holds only the imports that are under way, so
 * that requests for the same section share one. Whether a section is imported is read from a
 * status in the database, which a refresh sets back. Methods that list or search the catalogue
 * answer with nothing while the parental lock withholds everything; locks on single categories are
 * not sorted out here.
 */
import { inject, Injectable } from '@angular/core';
import { createOperationId, xtreamImportStatusKey } from '~common/identifiers';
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
import { askDesktopHost, changeInHost, desktopBridge } from '~/core/bridge/bridge-access';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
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
  private readonly parentalLock = inject(ParentalLockService);
  /**
   * Imports under way by playlist and section. An entry exists just as long as its import runs.
   */
  private readonly imports = new Map<string, Promise<void>>();

  /** The database has deleted everything with the source. */
  override async deletePlaylist(): Promise<void> {}

  // Catalogue

  override async isImported(playlistId: string, section: XtreamSection): Promise<boolean> {
    const key = xtreamImportStatusKey(playlistId, contentTypeOf(section));
    // A status that cannot be read counts as not imported, so a failure here leads to another
    // import and not to an error.
    return (await askDesktopHost('dbGetAppState', key).catch(() => null)) === 'completed';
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
    // A second request while one is running gets the same promise. The credentials and options of
    // the first one hold for both.
    if (!running) {
      // Removed after failure as well as success, or a failed import would be handed out again and
      // could not be repeated. The removal runs later than the entry is set, even if the import
      // ends at once.
      running = this.import(playlistId, credentials, section, options).finally(() =>
        this.imports.delete(key),
      );
      this.imports.set(key, running);
    }
    return running;
  }

  override async requestRefresh(playlistId: string): Promise<void> {
    for (const section of XTREAM_SECTIONS) {
      // Only the status changes and nothing is deleted here; isImported then answers false for the
      // section. The sections are written one by one, and an error leaves the remaining ones as
      // they were.
      await changeInHost('dbSetAppState', xtreamImportStatusKey(playlistId, contentTypeOf(section)), 'idle');
    }
  }

  override async getCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]> {
    if (this.parentalLock.withholdsEverything()) return [];
    return askDesktopHost('dbGetCategories', playlistId, categoryTypeOf(section));
  }

  override getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    return askDesktopHost('dbGetAllCategories', playlistId, type);
  }

  override async getContent(playlistId: string, section: XtreamSection): Promise<XtreamContentRow[]> {
    if (this.parentalLock.withholdsEverything()) return [];
    // Fetched in slices, so that a large list does not cross to the page in a single answer.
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
    // Has to be awaited before the check below, so that a lock that changes during the wait still
    // counts.
    await this.parentalLock.hostFollows();
    if (this.parentalLock.withholdsEverything()) return [];
    return askDesktopHost('dbSearchContent', playlistId, term, types, excludeHidden, page);
  }

  override getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null> {
    return askDesktopHost('dbGetContentByXtreamId', xtreamId, playlistId, type);
  }

  override async placeOf(
    playlistId: string,
    { type, category_id, more_categories: moreCategoryIds }: Parameters<XtreamDataSource['placeOf']>[1],
  ): Promise<XtreamPlace> {
    // The database numbers categories by itself.
    const categories = await this.getAllCategories(playlistId, categoryTypeOf(sectionOf(type))).catch(
      () => [],
    );
    // Looked up among all categories, hidden ones included: row 1000000009 with the provider's
    // number 90 yields 90. If the row is not found, or the lookup failed, the number stays
    // undefined and the place is still returned.
    const category = categories.find(({ id }) => id === Number(category_id));
    return { source: 'xtream', playlistId, type, providerCategoryId: category?.xtream_id, moreCategoryIds };
  }

  override async setContentMetadataIfMissing(
    contentId: number,
    _playlistId: string,
    metadata: TmdbMetadataPatch,
  ): Promise<void> {
    await askDesktopHost('dbSetContentMetadataIfMissing', contentId, metadata);
  }

  // Favourites and recent items

  override getFavorites(playlistId: string): Promise<XtreamCollectionRow[]> {
    return askDesktopHost('dbGetFavorites', playlistId);
  }

  override addFavorite(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    // Of the shown title only the backdrop goes along; the host gets the rest by the content id.
    return changeInHost('dbAddFavorite', contentId, playlistId, shown?.backdrop_url);
  }

  override removeFavorite(contentId: number, playlistId: string): Promise<void> {
    return changeInHost('dbRemoveFavorite', contentId, playlistId);
  }

  override isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return askDesktopHost('dbIsFavorite', contentId, playlistId);
  }

  override getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]> {
    return askDesktopHost('dbGetRecentItems', playlistId);
  }

  override addRecentItem(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    return changeInHost('dbAddRecentItem', contentId, playlistId, shown?.backdrop_url);
  }

  override removeRecentItem(contentId: number, playlistId: string): Promise<void> {
    return changeInHost('dbRemoveRecentItem', contentId, playlistId);
  }

  override clearRecentItems(playlistId: string): Promise<void> {
    return changeInHost('dbClearPlaylistRecentItems', playlistId);
  }

  // Positions

  override savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    // Stamped on the page, so the time is that of the call and not that of the write.
    return changeInHost('dbSavePlaybackPosition', playlistId, stamped(position));
  }

  override getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    return askDesktopHost('dbGetPlaybackPosition', playlistId, contentXtreamId, contentType);
  }

  override getSeriesPlaybackPositions(
    playlistId: string,
    seriesXtreamId: number,
  ): Promise<PlaybackPosition[]> {
    return askDesktopHost('dbGetSeriesPlaybackPositions', playlistId, seriesXtreamId);
  }

  override getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    return askDesktopHost('dbGetAllPlaybackPositions', playlistId);
  }

  override clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    return changeInHost('dbClearPlaybackPosition', playlistId, contentXtreamId, contentType);
  }

  override savePlaybackPositionsBatch(playlistId: string, positions: PlaybackPosition[]): Promise<void> {
    return changeInHost('dbSavePlaybackPositionsBatch', playlistId, positions.map(stamped));
  }

  override clearPlaybackPositionsBatch(playlistId: string, items: PlaybackPositionKey[]): Promise<void> {
    return changeInHost('dbClearPlaybackPositionsBatch', playlistId, items);
  }

  private async import(
    playlistId: string,
    { serverUrl, username, password, userAgent }: XtreamCredentials,
    section: XtreamSection,
    { signal, onPhaseChange, onProgress }: XtreamImportOptions,
  ): Promise<void> {
    // An import that is already cancelled ends here, before the host is asked for anything.
    signal?.throwIfAborted();
    // Ties progress events and cancellation to this one import, as several sections can be loading
    // at the same time.
    const operationId = createOperationId('xtream-import');
    // Only asks the host to stop; the import ends when the host's own answer arrives. A failure of
    // the request is ignored, since that answer decides the outcome.
    const cancel = (): void => void askDesktopHost('xtreamCancelSession', operationId).catch(() => undefined);
    signal?.addEventListener('abort', cancel);
    let done = 0;
    // Subscribed before the import is started, so that its first events are not missed. Without a
    // bridge there is simply no progress.
    const unsubscribe = desktopBridge()?.onDbOperationEvent((event) => {
      const { status, phase, increment = 0, total = 0 } = event;
      if (event.operationId !== operationId || status !== 'progress' || phase !== 'saving-content') return;
      // Saving is announced with the first event, while nothing has been counted yet.
      if (done === 0) onPhaseChange?.(phase);
      // The host reports steps and the caller gets the sum: increments of 50, 50 and 20 with a
      // total of 120 are passed on as 50, 100 and 120.
      onProgress?.((done += increment), total);
    });
    try {
      onPhaseChange?.(LOADING_PHASES[section]);
      await askDesktopHost('xtreamImport', {
        playlistId,
        type: contentTypeOf(section),
        url: normalizeXtreamServerUrl(serverUrl),
        username: username.trim(),
        password: password.trim(),
        userAgent,
        operationId,
      });
    } finally {
      // Released however the import ends; otherwise listeners would pile up with every import, and
      // a late abort would cancel one that is over.
      unsubscribe?.();
      signal?.removeEventListener('abort', cancel);
    }
  }
}

/**
 * Stands below the class but is read only when an import runs, by which time the module has been
 * evaluated.
 */
const LOADING_PHASES = { live: 'loading-live', vod: 'loading-movies', series: 'loading-series' } as const;

/** The newest position of a series is found by this time. */
function stamped(position: PlaybackPosition): PlaybackPosition {
  // A time that is already set is kept, so that a position saved again or brought in from
  // elsewhere does not pass for a newer one.
  return { ...position, updatedAt: position.updatedAt ?? new Date().toISOString() };
}
