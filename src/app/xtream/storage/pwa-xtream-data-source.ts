/*
 * Serves the catalogue, search, favourites, history and playback positions of Xtream accounts in
 * the browser. The lists to be shown come from the in-memory catalogue and pass the parental lock
 * on each read. Favourites and recent items are stored with their own copy of the title, so they
 * can appear before a list is loaded. Catalogue reads first look up the account that the source
 * has at that moment and then ask for the list kept for it. A finished import writes its titles
 * back into the stored copies, and reading favourites or recent items can itself start such an
 * import.
 */
import { inject, Injectable } from '@angular/core';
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
import { CompletedTitles } from '~/playlists/xtream/completed-titles';
import { providerIdOfWebCategory, titleOfWebContentId, webContentId } from '~/playlists/xtream/content-id';
import {
  categoryTypeOf,
  contentTypeOf,
  sectionOf,
  XTREAM_SECTIONS,
  type XtreamSection,
} from '~/playlists/xtream/sections';
import { xtreamAccountOf } from '~/playlists/xtream/xtream-account-of';
import {
  type ShownTitle,
  XtreamDataSource,
  type XtreamImportOptions,
  type XtreamPlace,
} from '~/playlists/xtream/xtream-data-source';
import { BrowserUserData, type TitleSnapshot } from './browser-user-data';
import { type KeptSection, MemoryCatalogue } from './memory-catalogue';
import { type ShownContent, withoutLockedContent } from './withheld-items';

/** Xtream accounts of the web version: the catalogue in memory, the user's own data in the browser's storage. */
@Injectable({ providedIn: 'root' })
export class PwaXtreamDataSource extends XtreamDataSource {
  private readonly logger = createLogger('PwaXtreamDataSource');
  private readonly playlists = inject(PlaylistsService);
  private readonly catalogue = inject(MemoryCatalogue);
  private readonly userData = inject(BrowserUserData);
  private readonly parentalLock = inject(ParentalLockService);
  private readonly completed = inject(CompletedTitles);
  /** Kept from the first search on: making them takes longer than searching them. */
  private readonly searchTexts = new WeakMap<XtreamContentRow, string>();

  override async deletePlaylist(playlistId: string): Promise<void> {
    this.catalogue.forget(playlistId);
    this.userData.forget(playlistId);
  }

  // Catalogue

  override async isImported(playlistId: string, section: XtreamSection): Promise<boolean> {
    const kept = await this.listOf(playlistId, section);
    // An outdated list counts as not imported, yet the other reads do not look at the mark and go
    // on showing it until a new one takes its place.
    return kept !== undefined && !kept.isOutdated;
  }

  override async importSection(
    playlistId: string,
    credentials: XtreamCredentials,
    section: XtreamSection,
    options?: XtreamImportOptions,
  ): Promise<void> {
    await this.catalogue.load(playlistId, section, credentials, options);
    // Read back after loading, because the stored favourites and recent items take over the titles
    // of the new list. It can be absent, and then they stay as they are.
    const list = this.catalogue.get(playlistId, section, credentials);
    if (list) this.keepTitles(playlistId, list);
  }

  override async requestRefresh(playlistId: string): Promise<void> {
    this.catalogue.markOutdated(playlistId);
  }

  override async getCategories(playlistId: string, section: XtreamSection): Promise<XtreamCategoryRow[]> {
    // Copied, since with the lock inactive the array is the catalogue's own, and a caller that
    // sorts it in place would reorder the kept list.
    return [...(await this.shownContent(playlistId, section)).categories];
  }

  override async getAllCategories(playlistId: string, type: CategoryType): Promise<XtreamCategoryRow[]> {
    const section = sectionOf(type);
    const account = await this.accountOf(playlistId);
    if (!account) return [];
    const kept = this.catalogue.get(playlistId, section, account);
    // Categories can be asked for before the section is imported; then they alone are loaded
    // instead of the whole list.
    const categories =
      kept?.categories ?? (await this.catalogue.loadCategories(playlistId, section, account));
    const locked = this.parentalLock.lockedXtreamIds(playlistId, type);
    // Locked categories stay in the result and are only marked. The rows are copied so that the
    // mark does not end up in the kept list, where it would outlast a change of the lock.
    return categories.map((category) => ({ ...category, locked: locked.includes(category.xtream_id) }));
  }

  override async getContent(playlistId: string, section: XtreamSection): Promise<XtreamContentRow[]> {
    return [...(await this.shownContent(playlistId, section)).titles];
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
      for (const title of (await this.shownContent(playlistId, sectionOf(type))).titles) {
        // Titles that begin with the text come before those that have it further in: for "man",
        // "man on fire" gives 0 and goes first, "batman" gives 3 and goes behind. An empty text is
        // found at 0 in every title, so it returns them all in list order.
        const place = this.searchTextOf(title).indexOf(text);
        if (place >= 0) (place === 0 ? first : others).push(title);
      }
    }
    // The page is cut after both groups are joined, or the order would differ from page to page.
    // Offset 20 with limit 10 gives the hits 20 to 29, counted from 0.
    return [...first, ...others].slice(offset, offset + limit);
  }

  override async getContentByXtreamId(
    xtreamId: number,
    playlistId: string,
    type?: ContentType,
  ): Promise<XtreamContentRow | null> {
    // Without a type the sections are tried in their fixed order and the first hit wins, as the
    // provider's number alone does not tell which section it belongs to.
    const sections = type ? [sectionOf(type)] : XTREAM_SECTIONS;
    for (const section of sections) {
      const title = await this.findTitle(playlistId, webContentId(contentTypeOf(section), xtreamId));
      if (title) return title;
    }
    return null;
  }

  override async placeOf(
    playlistId: string,
    { type, category_id, more_categories: moreCategoryIds }: Parameters<XtreamDataSource['placeOf']>[1],
  ): Promise<XtreamPlace> {
    // A missing, zero or unreadable category becomes undefined, and the next line then passes that
    // on instead of converting it.
    const row = Number(category_id) || undefined;
    // The provider's number is worked out from the web id itself, so this needs no loaded list.
    const providerCategoryId = row && providerIdOfWebCategory(row);
    return { source: 'xtream', playlistId, type, providerCategoryId, moreCategoryIds };
  }

  override async setContentMetadataIfMissing(
    contentId: number,
    playlistId: string,
    { backdropUrl, isChecked }: TmdbMetadataPatch,
  ): Promise<void> {
    const backdrop = backdropUrl?.trim();
    // A blank address must not replace a picture that is there, not even when the patch is marked
    // as checked.
    if (!backdrop) return;
    const title = await this.findTitle(playlistId, contentId);
    // Changes the row inside the kept list, so later reads of the catalogue have the picture
    // without a new import. With "a" present and "b" offered, an unchecked patch leaves "a" and a
    // checked one sets "b".
    if (title && (isChecked || !title.backdrop_url)) title.backdrop_url = backdrop;
    // The stored copy follows the same rule separately, because it exists even when the list is
    // not loaded. An entry without a copy stays without one.
    this.userData.changeTitle(
      playlistId,
      contentId,
      (shown) => shown && { ...shown, backdrop_url: (!isChecked && shown.backdrop_url) || backdrop },
    );
  }

  // Favourites and recent items

  override async getFavorites(playlistId: string): Promise<XtreamCollectionRow[]> {
    // Has to come first: it settles which stored titles fit the present server before they are
    // read.
    await this.followAccount(playlistId);
    // Entries without a title, or in a locked category, are left out of the answer but remain
    // stored, so they return once the title is known or the lock is lifted.
    return this.userData
      .favorites(playlistId)
      .flatMap(({ title, addedAt }) => (this.isShown(title) ? [{ ...title, added_at: addedAt }] : []));
  }

  override async addFavorite(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    // What the caller has on screen is preferred, so marking a title works without a loaded list.
    // If neither source yields a title, the entry is stored without one and is filled in by a
    // later import.
    const title = shown ?? (await this.findTitle(playlistId, contentId));
    this.userData.addFavorite(playlistId, contentId, toSnapshot(playlistId, contentId, title));
  }

  override async removeFavorite(contentId: number, playlistId: string): Promise<void> {
    this.userData.removeFavorite(playlistId, contentId);
  }

  override async isFavorite(contentId: number, playlistId: string): Promise<boolean> {
    return this.userData.isFavorite(playlistId, contentId);
  }

  override async getRecentItems(playlistId: string): Promise<XtreamCollectionRow[]> {
    await this.followAccount(playlistId);
    return this.userData
      .recentItems(playlistId)
      .flatMap(({ title, viewedAt }) => (this.isShown(title) ? [{ ...title, viewed_at: viewedAt }] : []));
  }

  override async addRecentItem(contentId: number, playlistId: string, shown?: ShownTitle): Promise<void> {
    const title = shown ?? (await this.findTitle(playlistId, contentId));
    this.userData.addRecentItem(playlistId, contentId, toSnapshot(playlistId, contentId, title));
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
    // Films and live channels are passed over by their type, so that only episodes are compared by
    // series number.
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

  private async accountOf(playlistId: string): Promise<XtreamCredentials | null> {
    return xtreamAccountOf(await this.playlists.getPlaylistById(playlistId));
  }

  /** The list of the account that the source has now. */
  private async listOf(playlistId: string, section: XtreamSection): Promise<KeptSection | undefined> {
    // Looked up on every call and not remembered, so that after a change of the account the list
    // of the former one is not handed out.
    const account = await this.accountOf(playlistId);
    return account ? this.catalogue.get(playlistId, section, account) : undefined;
  }

  private async findTitle(playlistId: string, contentId: number): Promise<XtreamContentRow | undefined> {
    // The id alone tells the section, so one list is searched. Undefined means either that the
    // list is not loaded or that it lacks the title.
    const list = await this.listOf(playlistId, sectionOf(titleOfWebContentId(contentId).type));
    return list?.titles.find(({ id }) => id === contentId);
  }

  /**
   * Favourites and history are shown by the titles that are stored with them. Those that lack one, or have that of another
   * provider, appear when its list is there: nobody waits for it.
   */
  private async followAccount(playlistId: string): Promise<void> {
    const account = await this.accountOf(playlistId);
    if (!account) return;
    this.userData.followServer(playlistId, account.serverUrl);
    // Taken after the server was compared, so that entries which lost their title by it are among
    // them.
    const untitled = [...this.userData.titles(playlistId)].filter(([, title]) => !title);
    // The set makes each section come up once: two films and one channel without titles lead to
    // two lists, not three.
    for (const section of new Set(untitled.map(([id]) => sectionOf(titleOfWebContentId(id).type)))) {
      const list = this.catalogue.get(playlistId, section, account);
      if (list) this.keepTitles(playlistId, list);
      else
        this.importSection(playlistId, account, section).catch((error: unknown) =>
          this.logger.warn('Titles of favourites and recent items could not be fetched:', section, error),
        );
    }
  }

  /** Favourites and history show titles as they were listed last. */
  private keepTitles(playlistId: string, { titles }: KeptSection): void {
    const shown = this.userData.titles(playlistId);
    // Only titles that the user has marked or watched are stored; the rest of a large list stays
    // in memory.
    const marked = titles.filter(({ id }) => shown.has(id));
    for (const title of marked) {
      // A backdrop found earlier is kept when the new list has none, as the provider's row would
      // otherwise wipe it out.
      this.userData.changeTitle(playlistId, title.id, (before) =>
        toSnapshot(playlistId, title.id, {
          ...title,
          backdrop_url: title.backdrop_url || before?.backdrop_url,
        }),
      );
    }
    // Relies on the map still holding the titles as they were before the loop. A mere renewal of
    // known titles is not announced, only the first title of an entry that had none.
    if (marked.some(({ id }) => !shown.get(id))) this.completed.announce();
  }

  private isShown(title: TitleSnapshot | undefined): title is TitleSnapshot {
    if (!title) return false;
    const { playlist_id, type, category_id, more_categories = [] } = title;
    const lockType = categoryTypeOf(sectionOf(type));
    // One locked category is enough to withhold the title. The stored category is a web id and has
    // to be converted, while the additional ones already are the provider's numbers that the lock
    // works with.
    return ![providerIdOfWebCategory(category_id), ...more_categories].some((id) =>
      this.parentalLock.isXtreamCategoryLocked(playlist_id, lockType, id),
    );
  }

  private searchTextOf(title: XtreamContentRow): string {
    let text = this.searchTexts.get(title);
    // Compared with undefined and not by truth, so that a title whose normalized text is empty is
    // not worked out again on each search.
    if (text === undefined) this.searchTexts.set(title, (text = normalizeSearchText(title.title)));
    return text;
  }

  private async shownContent(playlistId: string, section: XtreamSection): Promise<ShownContent> {
    // A section without a list reads as empty and not as an error. The lock is applied here, after
    // the catalogue, so a change of it shows on the next read without a new import.
    const { categories = [], titles = [] } = (await this.listOf(playlistId, section)) ?? {};
    return withoutLockedContent(
      { categories, titles },
      this.parentalLock,
      playlistId,
      categoryTypeOf(section),
    );
  }
}
/**
 * Builds the copy that is stored with a favourite or recent item, reduced to the fields needed to
 * show it and to test it against the lock. Without a title there is no copy, and such entries are
 * looked up later.
 */
function toSnapshot(
  playlistId: string,
  id: number,
  title: ShownTitle | undefined,
): TitleSnapshot | undefined {
  if (title?.title === undefined) return undefined;
  // Type and number are taken from the id and not from the title passed in, so the copy cannot
  // disagree with the id it is stored under.
  const { type, xtreamId: xtream_id } = titleOfWebContentId(id);
  const { poster_url = '', backdrop_url, category_id, more_categories } = title;
  // Unreadable numbers become 0 and a blank backdrop becomes undefined, so that a later picture
  // can fill it. The archive fields are set for live channels alone.
  return {
    ...{ id, playlist_id: playlistId, type, xtream_id, title: title.title, poster_url },
    backdrop_url: backdrop_url?.trim() || undefined,
    category_id: Number(category_id) || 0,
    ...(more_categories && { more_categories }),
    ...(type === 'live' && {
      tv_archive: Number(title.tv_archive) || 0,
      tv_archive_duration: Number(title.tv_archive_duration) || 0,
    }),
  };
}
