import { computed, DestroyRef, effect, inject, Injectable, signal, untracked } from '@angular/core';
import type { ContentType } from '~common/portals/xtream-records';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import { CompletedTitles } from '~/playlists/xtream/completed-titles';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { type CollectionLoadRequest, isSameItem, type UnifiedCollectionItem } from './collection-item';
import type { CollectionScope } from './collection-sources.service';
import { FavoritesDataService } from './favorites-data.service';
import { lastViewedFirst } from './favorites-order';
import { RecentDataService } from './recent-data.service';
import { createReloadIndicator } from './reload-indicator';

/** The list behind a page of favourites or history. Each page provides its own. */
@Injectable()
export class GlobalCollectionDataService {
  private readonly favorites = inject(FavoritesDataService);
  private readonly recent = inject(RecentDataService);
  private readonly logger = createLogger('GlobalCollectionDataService');
  private readonly requests = createLatestRequestTracker();
  private readonly reload = createReloadIndicator(inject(DestroyRef));
  private readonly lock = inject(ParentalLockService);
  private readonly completedTitles = inject(CompletedTitles);
  /** Grows when other items are to be shown. */
  private readonly version = computed(() => this.lock.version() + this.completedTitles.version());
  private lastRequest?: CollectionLoadRequest;
  /** Settles when the orders that the user gave are stored. What was read before is out of date. */
  private ordering?: Promise<unknown>;
  /** Of the shown list. */
  private shownVersion?: number;

  private readonly loading = signal(true);
  private readonly failed = signal(false);
  private readonly items = signal<UnifiedCollectionItem[]>([]);
  private readonly favoriteUids = signal<ReadonlySet<string>>(new Set());
  private readonly shownRequest = signal<CollectionScope | null>(null);

  /** Nothing is shown yet. */
  readonly isLoading = this.loading.asReadonly();
  readonly isReloading = this.reload.active;
  /** Only when the reload takes long enough to be noticed. */
  readonly showReloadIndicator = this.reload.visible;
  readonly allItems = this.items.asReadonly();
  readonly favoriteUidSet = this.favoriteUids.asReadonly();
  /** Whether the latest load failed. The list before it stays. */
  readonly loadFailed = this.failed.asReadonly();
  /** What the shown list was asked for with; a new record for each list. */
  readonly loadedRequest = this.shownRequest.asReadonly();

  constructor() {
    // A running load notices it itself.
    effect(() => {
      this.version();
      const request = this.lastRequest;
      const isRunning = untracked(() => this.loading() || this.isReloading());
      if (request && !isRunning) void this.load(request);
    });
  }

  /** Answers the list; nothing after a failure, or when a later load overtook this one. */
  load(request: CollectionLoadRequest): Promise<UnifiedCollectionItem[] | undefined> {
    return untracked(() => this.run(request));
  }

  /** From the list, and from the favourites or the history. */
  async removeItem(mode: CollectionLoadRequest['mode'], item: UnifiedCollectionItem): Promise<void> {
    if (mode === 'favorites') {
      await this.favorites.removeFavorite(item);
      this.mark(item, false);
    } else {
      await this.recent.removeRecentItem(item);
    }
    this.items.update((items) => items.filter((other) => !isSameItem(other, item)));
  }

  async toggleFavorite(item: UnifiedCollectionItem): Promise<void> {
    const isFavorite = this.favoriteUids().has(item.uid);
    if (isFavorite) await this.favorites.removeFavorite(item);
    else await this.favorites.addFavorite(item);
    this.mark(item, !isFavorite);
  }

  /** Takes the live items in their new order. */
  async reorder(liveItems: UnifiedCollectionItem[], request: CollectionScope): Promise<void> {
    this.items.update((items) => [
      ...liveItems,
      ...items.filter(({ contentType }) => contentType !== 'live'),
    ]);
    const stored = this.favorites.reorder(liveItems, request);
    this.ordering = Promise.allSettled([this.ordering, stored]);
    await stored;
  }

  /** From the shown list alone. */
  dropContentType(type: ContentType): void {
    this.items.update((items) => items.filter(({ contentType }) => contentType !== type));
  }

  /** From the favourites or the history; the shown list stays. */
  clear(mode: CollectionLoadRequest['mode'], items: readonly UnifiedCollectionItem[]): Promise<void> {
    return mode === 'favorites'
      ? this.favorites.clearFavorites(items)
      : this.recent.removeRecentItemsBatch(items);
  }

  promoteRecentItem(item: UnifiedCollectionItem): void {
    this.items.update((items) =>
      lastViewedFirst([item, ...items.filter((other) => !isSameItem(other, item))]),
    );
  }

  private async run(request: CollectionLoadRequest): Promise<UnifiedCollectionItem[] | undefined> {
    const ticket = this.requests.start();
    this.lastRequest = request;
    if (this.items().length > 0) this.reload.begin();
    else this.loading.set(true);
    try {
      const [version, ordering] = [this.version(), this.ordering];
      if (ordering) await ordering;
      const items = await (request.mode === 'favorites'
        ? this.favorites.getFavorites(request)
        : this.recent.getRecentItems(request));
      if (!this.requests.isLatest(ticket)) return undefined;
      if (this.version() !== version || this.ordering !== ordering) return await this.run(request);
      const { scope, playlistId, portalType } = request;
      this.items.set(items);
      this.shownVersion = version;
      this.shownRequest.set({ scope, playlistId, portalType });
      this.failed.set(false);
      this.endLoading();
      // The history is shown before its marks are known.
      const favorites =
        request.mode === 'favorites' ? items : await this.favorites.getFavorites(request).catch(() => []);
      if (this.requests.isLatest(ticket)) this.favoriteUids.set(markedUids(items, favorites));
      return items;
    } catch (error) {
      this.logger.error('Failed to load the collection:', error);
      if (!this.requests.isLatest(ticket)) return undefined;
      this.failed.set(true);
      // The old list may hold what is locked by now.
      if (this.version() !== this.shownVersion) this.items.set([]);
      return undefined;
    } finally {
      if (this.requests.isLatest(ticket)) this.endLoading();
    }
  }

  private endLoading(): void {
    this.loading.set(false);
    this.reload.settle();
  }

  private mark({ uid }: UnifiedCollectionItem, isFavorite: boolean): void {
    this.favoriteUids.update((uids) => {
      const changed = new Set(uids);
      if (isFavorite) changed.add(uid);
      else changed.delete(uid);
      return changed;
    });
  }
}

/** Channels show a mark by their uid alone, so a film with the same id must not lend them its own. */
function markedUids(items: UnifiedCollectionItem[], favorites: UnifiedCollectionItem[]): Set<string> {
  const uids = new Set(favorites.map(({ uid }) => uid));
  const favoriteChannels = new Set(
    favorites.filter(({ contentType }) => contentType === 'live').map(({ uid }) => uid),
  );
  for (const { uid, contentType } of items) {
    if (contentType === 'live' && !favoriteChannels.has(uid)) uids.delete(uid);
  }
  return uids;
}
