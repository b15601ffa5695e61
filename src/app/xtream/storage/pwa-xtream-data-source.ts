import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { PlaybackPosition, PlaybackPositionKey } from '~common/players/player-records';
import type { XtreamCredentials } from '~common/portals/xtream-answers';
import type {
  CategoryType,
  ContentType,
  ResultPage,
  XtreamCategoryRow,
  XtreamCollectionRow,
  XtreamContentRow,
} from '~common/portals/xtream-records';
import { normalizeSearchText } from '~common/text/plain-text';
import type { TmdbMetadataPatch } from '~common/title-metadata';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { titleOfWebContentId, webContentId } from '~/playlists/xtream/content-id';
import {
  categoryTypeOf,
  contentTypeOf,
  sectionOf,
  XTREAM_SECTIONS,
  type XtreamSection,
} from '~/playlists/xtream/sections';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import { XtreamDataSource, type XtreamImportOptions } from '~/playlists/xtream/xtream-data-source';
import { BrowserUserData, type TitleSnapshot } from './browser-user-data';
import { MemoryCatalogue } from './memory-catalogue';
import { type ShownContent, withoutLockedContent } from './withheld-items';

/** Xtream accounts of the web version: the catalogue in memory, the user's own data in the browser's storage. */
@Injectable({ providedIn: 'root' })
export class PwaXtreamDataSource extends XtreamDataSource {
  private readonly logger = createLogger('PwaXtreamDataSource');
  private readonly playlists = inject(PlaylistsService);
  private readonly catalogue = inject(MemoryCatalogue);
  private readonly userData = inject(BrowserUserData);
  private readonly parentalLock = inject(ParentalLockService);
  /** Kept from the first search on: making them takes longer than searching them. */
  private readonly searchTexts = new WeakMap<XtreamContentRow, string>();

  override async deletePlaylist(playlistId: string): Promise<void> {
    this.catalogue.forget(playlistId);
    this.userData.forget(playlistId);
  }

  // Catalogue

  override async isImported(playlistId: string, section: XtreamSection): Promise<boolean> {
    const kept = this.catalogue.get(playlistId, section);
    return kept !== undefined && !kept.isOutdated;
  }

  override importSection(
    playlistId: string,
    credentials: XtreamCredentials,
    section: XtreamSection,
    options?: XtreamImportOptions,
  ): Promise<void> {
    return this.catalogue.load(playlistId, section, credentials, options);
  }

  override async requestRefresh(playlistId: string): Promise<void> {
    this.catalogue.markOutdated(playlistId);
  }

  override async getCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]> {
    return [...this.shownContent(playlistId, section).categories];
  }

  override async getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    const section = sectionOf(type);
    if (!this.catalogue.get(playlistId, section)) await this.importFor(playlistId, section);
    const { categories = [] } = this.catalogue.get(playlistId, section) ?? {};
    const locked = this.parentalLock.lockedXtreamIds(playlistId, type);
    return categories.map((category) => ({ ...category, locked: locked.includes(category.xtream_id) }));
  }

  override async getContent(playlistId: string, section: XtreamSection): Promise<XtreamContentRow[]> {
    return [...this.shownContent(playlistId, section).titles];
  }

  override async searchContent(
    playlistId: string,
    term: string,
    types: ContentType[],
    _excludeHidden: boolean,
    { limit, offset }: ResultPage,
  ): Promise<XtreamContentRow[]> {
    const text = normalizeSearchText(term.trim());
    const first: XtreamContentRow[] = [];
    const others: XtreamContentRow[] = [];
    for (const type of types) {
      for (const title of this.shownContent(playlistId, sectionOf(type)).titles) {
        const place = this.searchTextOf(title).indexOf(text);
        if (place >= 0) (place === 0 ? first : others).push(title);
      }
    }
    return [...first, ...others].slice(offset, offset + limit);
  }

  override async getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null> {
    const sections = type ? [sectionOf(type)] : XTREAM_SECTIONS;
    for (const section of sections) {
      const title = this.findTitle(playlistId, webContentId(contentTypeOf(section), xtreamId));
      if (title) return title;
    }
    return null;
  }

  override async setContentMetadataIfMissing(
    contentId: number,
    playlistId: string,
    { backdropUrl }: TmdbMetadataPatch,
  ): Promise<void> {
    const backdrop = backdropUrl?.trim();
    if (!backdrop) return;
    const title = this.findTitle(playlistId, contentId);
    if (title) title.backdrop_url ||= backdrop;
    this.userData.updateTitle(playlistId, contentId, (snapshot) => ({
      ...snapshot,
      backdrop_url: snapshot.backdrop_url || backdrop,
    }));
  }

  // Favourites and recent items

  override async getFavorites(playlistId: string): Promise<XtreamCollectionRow[]> {
    const entries = this.userData.favorites(playlistId);
    const titles = await this.titlesOf(playlistId, entries);
    return entries.flatMap(({ id, addedAt }) => {
      const title = titles.get(id);
      return title ? [{ ...title, added_at: addedAt }] : [];
    });
  }

  override async addFavorite(contentId: number, playlistId: string, backdropUrl?: string): Promise<void> {
    this.userData.addFavorite(playlistId, contentId, this.snapshotOf(playlistId, contentId, backdropUrl));
  }

  override async removeFavorite(contentId: number, playlistId: string): Promise<void> {
    this.userData.removeFavorite(playlistId, contentId);
  }

  override async isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return this.userData.isFavorite(playlistId, contentId);
  }

  override async getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]> {
    const entries = this.userData.recentItems(playlistId);
    const titles = await this.titlesOf(playlistId, entries);
    return entries.flatMap(({ id, viewedAt }) => {
      const title = titles.get(id);
      return title ? [{ ...title, viewed_at: viewedAt }] : [];
    });
  }

  override async addRecentItem(contentId: number, playlistId: string, backdropUrl?: string): Promise<void> {
    this.userData.addRecentItem(playlistId, contentId, this.snapshotOf(playlistId, contentId, backdropUrl));
  }

  override async removeRecentItem(contentId: number, playlistId: string): Promise<void> {
    this.userData.removeRecentItem(playlistId, contentId);
  }

  override async clearRecentItems(playlistId: string): Promise<void> {
    this.userData.clearRecentItems(playlistId);
  }

  // Positions

  override async savePlaybackPosition(playlistId: string, position: PlaybackPosition): Promise<void> {
    this.userData.savePosition(playlistId, position);
  }

  override async getPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<PlaybackPosition | null> {
    return this.userData.position(playlistId, { contentXtreamId, contentType });
  }

  override async getSeriesPlaybackPositions(
    playlistId: string,
    seriesXtreamId: number,
  ): Promise<PlaybackPosition[]> {
    return this.userData
      .positions(playlistId)
      .filter((position) => position.contentType === 'episode' && position.seriesXtreamId === seriesXtreamId);
  }

  override async getAllPlaybackPositions(playlistId: string): Promise<PlaybackPosition[]> {
    return this.userData.positions(playlistId);
  }

  override async clearPlaybackPosition(
    playlistId: string,
    contentXtreamId: number,
    contentType: PlaybackPosition['contentType'],
  ): Promise<void> {
    this.userData.clearPosition(playlistId, { contentXtreamId, contentType });
  }

  override async savePlaybackPositionsBatch(
    playlistId: string,
    positions: PlaybackPosition[],
  ): Promise<void> {
    for (const position of positions) this.userData.savePosition(playlistId, position);
  }

  override async clearPlaybackPositionsBatch(
    playlistId: string,
    items: PlaybackPositionKey[],
  ): Promise<void> {
    for (const item of items) this.userData.clearPosition(playlistId, item);
  }

  private findTitle(playlistId: string, contentId: number): XtreamContentRow | undefined {
    const section = sectionOf(titleOfWebContentId(contentId).type);
    return this.catalogue.get(playlistId, section)?.titles.find(({ id }) => id === contentId);
  }

  private snapshotOf(playlistId: string, contentId: number, backdropUrl = ''): TitleSnapshot | undefined {
    const title = this.findTitle(playlistId, contentId);
    return title && toSnapshot(playlistId, title, backdropUrl.trim());
  }

  /** The titles of these entries without locked ones. Those that nobody has seen yet have to be fetched. */
  private async titlesOf(
    playlistId: string,
    entries: { id: number; title?: TitleSnapshot }[],
  ): Promise<Map<number, TitleSnapshot>> {
    const unknown = entries.filter(({ id, title }) => !title && !this.findTitle(playlistId, id));
    const sections = new Set(unknown.map(({ id }) => sectionOf(titleOfWebContentId(id).type)));
    await Promise.all(Array.from(sections, (section) => this.importFor(playlistId, section)));
    const titles = entries
      .map(({ id, title }) => title ?? this.snapshotOf(playlistId, id))
      .filter((title) => title !== undefined)
      .filter(({ type, category_id, more_categories = [] }) => {
        const isLocked = (id: number): boolean =>
          this.parentalLock.isXtreamCategoryLocked(playlistId, categoryTypeOf(sectionOf(type)), id);
        return ![category_id, ...more_categories].some(isLocked);
      });
    return new Map(titles.map((title) => [title.id, title]));
  }

  private async importFor(playlistId: string, section: XtreamSection): Promise<void> {
    if (this.catalogue.get(playlistId, section)) return;
    try {
      const account = xtreamAccountOf(await firstValueFrom(this.playlists.getPlaylistById(playlistId)));
      if (account) await this.catalogue.load(playlistId, section, account);
    } catch (error) {
      this.logger.warn(
        'Titles of favourites and recent items could not be fetched:',
        playlistId,
        section,
        error,
      );
    }
  }

  private searchTextOf(title: XtreamContentRow): string {
    let text = this.searchTexts.get(title);
    if (text === undefined) this.searchTexts.set(title, (text = normalizeSearchText(title.title)));
    return text;
  }

  private shownContent(playlistId: string, section: XtreamSection): ShownContent {
    const { categories = [], titles = [] } = this.catalogue.get(playlistId, section) ?? {};
    return withoutLockedContent(
      { categories, titles },
      this.parentalLock,
      playlistId,
      categoryTypeOf(section),
    );
  }
}

function toSnapshot(playlistId: string, title: XtreamContentRow, backdropUrl: string): TitleSnapshot {
  const { id, type, xtream_id, poster_url, rating, category_id, more_categories } = title;
  return {
    id,
    playlist_id: playlistId,
    type,
    xtream_id,
    title: title.title,
    poster_url,
    rating,
    backdrop_url: title.backdrop_url || backdropUrl || undefined,
    category_id: Number(category_id) || 0,
    ...(more_categories && { more_categories }),
    ...(type === 'live' && {
      tv_archive: Number(title.tv_archive) || 0,
      tv_archive_duration: Number(title.tv_archive_duration) || 0,
    }),
  };
}
