import { computed, effect, inject, Injectable, untracked } from '@angular/core';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { sourceTypeOf } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { hasSameContent } from '~/core/same-content';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { xtreamCollectionItem } from '~/library/collections/collection-item-mapping';
import { FavoritesDataService } from '~/library/collections/favorites-data.service';
import { RecentDataService } from '~/library/collections/recent-data.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { selectAllPlaylists, selectAllPlaylistsLoaded } from '~/playlists/store/playlist.selectors';
import { isPositionWatched } from '~/library/positions/position-progress';
import { ActivityList } from './activity-list';
import { WatchPositions } from './watch-positions';

const EVERYWHERE = { scope: 'all' } as const;
const NEWEST_TITLES = 20;
const RECENT_SOURCES = 12;

const isChannel = ({ contentType }: UnifiedCollectionItem): boolean => contentType === 'live';
const isTitle = (item: UnifiedCollectionItem): boolean => !isChannel(item);

/** What the user watched, starred and may find new, over all sources and without what is locked. */
@Injectable({ providedIn: 'root' })
export class DashboardDataService {
  private readonly store = inject(Store);
  private readonly lock = inject(ParentalLockService);
  private readonly runtime = inject(RuntimeService);
  private readonly recentData = inject(RecentDataService);
  private readonly favoritesData = inject(FavoritesDataService);
  private readonly positionStore = inject(PORTAL_PLAYBACK_POSITIONS);

  readonly positions = new WatchPositions(this.positionStore);
  /** Newest first. */
  readonly recent = new ActivityList(this.lock, () => this.readRecent());
  /** In the user's order. */
  readonly favorites = new ActivityList(this.lock, () => this.favoritesData.getFavorites(EVERYWHERE));
  /** The newest titles of all Xtream catalogues, which only the desktop database knows. */
  readonly added = new ActivityList(this.lock, () => this.readAdded());

  readonly recentTitles = computed(() => this.recent.items().filter(isTitle));
  /** Without the films that were watched to their end. A series goes on with its next episode. */
  readonly unfinishedTitles = computed(() =>
    this.recentTitles().filter(
      (item) => item.contentType === 'series' || !isPositionWatched(this.positions.of(item)),
    ),
  );
  readonly recentChannels = computed(() => this.recent.items().filter(isChannel));
  readonly favoriteTitles = computed(() => this.favorites.items().filter(isTitle));
  readonly favoriteChannels = computed(() => this.favorites.items().filter(isChannel));

  readonly playlists = this.store.selectSignal(selectAllPlaylists);
  readonly playlistsLoaded = this.store.selectSignal(selectAllPlaylistsLoaded);
  /** Whether all lists were read once. */
  readonly isLoaded = computed(
    () =>
      this.playlistsLoaded() && [this.recent, this.favorites, this.added].every((list) => list.isLoaded()),
  );
  /** Something was watched or starred, as far as is known yet. */
  readonly hasActivity = computed(() => this.recent.items().length > 0 || this.favorites.items().length > 0);
  readonly recentPlaylists = computed(() =>
    recentlyUsedPlaylists(this.playlists(), this.recent.items()).slice(0, RECENT_SOURCES),
  );
  /** Changes when a source comes, goes or is refreshed. */
  private readonly sourceVersions = computed(
    () => this.playlistsLoaded() && this.playlists().map(({ _id, updateDate }) => [_id, updateDate]),
    { equal: hasSameContent },
  );

  /** Reads all lists now, and again when sources or locks change, as long as the caller lives. */
  keepUpToDate(): void {
    effect(() => {
      this.lock.version();
      if (!this.sourceVersions()) return;
      untracked(() => {
        void this.recent.reload();
        void this.favorites.reload();
        void this.added.reload();
      });
    });
  }

  /** Puts the position at the end. Rejects when that can't be stored. */
  async markWatched(item: UnifiedCollectionItem): Promise<void> {
    const position = this.positions.of(item);
    if (!position?.durationSeconds) return;
    await this.positionStore.savePlaybackPositionOrThrow(item.playlistId, {
      ...position,
      positionSeconds: position.durationSeconds,
      updatedAt: new Date().toISOString(),
    });
    await this.recent.reload();
  }

  /** Rejects when the history can't be changed. */
  async removeFromHistory(item: UnifiedCollectionItem): Promise<void> {
    await this.recentData.removeRecentItem(item);
    await this.recent.reload();
  }

  private async readRecent(): Promise<UnifiedCollectionItem[]> {
    const items = await this.recentData.getRecentItems(EVERYWHERE);
    await this.positions.reload(items.filter(isTitle).map(({ playlistId }) => playlistId));
    return items;
  }

  private async readAdded(): Promise<UnifiedCollectionItem[]> {
    const hasCatalogue = this.playlists().some((playlist) => sourceTypeOf(playlist) === 'xtream');
    if (!hasCatalogue || !this.runtime.supportsPortalActivityStorage) return [];
    const rows = await askDesktopHost('dbGetGlobalRecentlyAdded', 'all', NEWEST_TITLES, 'xtream');
    return rows.map((row) => xtreamCollectionItem(row, { _id: row.playlist_id }));
  }
}

/** Those watched last, then those added or refreshed last. */
function recentlyUsedPlaylists(
  playlists: readonly PlaylistMeta[],
  recent: readonly UnifiedCollectionItem[],
): PlaylistMeta[] {
  const viewed = new Map<string, number>();
  for (const [place, { playlistId }] of recent.entries()) {
    if (!viewed.has(playlistId)) viewed.set(playlistId, place);
  }
  const placeOf = ({ _id }: PlaylistMeta): number => viewed.get(_id) ?? recent.length;
  const changed = ({ updateDate, importDate }: PlaylistMeta): number =>
    updateDate || Date.parse(importDate ?? '') || 0;
  return [...playlists].sort(
    (a, b) => placeOf(a) - placeOf(b) || changed(b) - changed(a) || a._id.localeCompare(b._id),
  );
}
