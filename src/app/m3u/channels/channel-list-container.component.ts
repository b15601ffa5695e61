/*
 * Derives the lists on show from the channels of the open source, and writes the user's changes
 * back. The channels of withheld groups are removed first, and favorites, history and the full
 * list all start from what remains. Groups that the user has hidden are then left out of the full
 * list only. Favorites are changed through the store; the history is changed through the playlists
 * service, whose result is then copied to the store.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { ActivatedRoute } from '@angular/router';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import type { M3uChannel, PlaylistMeta } from '~common/playlists/playlist';
import { reorderSome } from '~common/reorder-some';
import { normalizeSearchText } from '~common/text/plain-text';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { isWorkspaceLayoutRoute, routeQueryParamSignal } from '~/navigation/route-signals';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { FavoritesActions, PlaylistActions } from '~/playlists/store/playlist.actions';
import { selectActivePlaylistFavorites } from '~/playlists/store/playlist.selectors';
import { IllustratedMessageComponent } from '~/widgets/states/illustrated-message.component';
import { GroupManagement } from '../groups/group-management';
import { GroupsViewComponent } from '../groups/groups-view.component';
import { withheldGroupTitles, withoutHiddenGroups } from '../withheld-groups';
import { AllChannelsViewComponent } from './all-channels-view.component';
import { ChannelListHeaderComponent } from '~/widgets/channels/channel-list-header.component';
import { ChannelListLoadingStateComponent } from './channel-list-loading-state.component';
import { ChannelListPreviews } from './channel-list-previews';
import type { ChannelListView } from './channel-list-view';
import { favoriteChannels, recentChannels } from './favorite-and-recent-channels';
import { FavoritesViewComponent } from './favorites-view.component';
import { RecentViewComponent } from './recent-view.component';

/** One of the lists of the open M3U source. What the parental lock withholds is in none of them. */
@Component({
  selector: 'app-channel-list-container',
  templateUrl: './channel-list-container.component.html',
  styleUrl: './list-view.scss',
  providers: [ChannelListPreviews, GroupManagement],
  imports: [
    AllChannelsViewComponent,
    ChannelListHeaderComponent,
    ChannelListLoadingStateComponent,
    FavoritesViewComponent,
    GroupsViewComponent,
    IllustratedMessageComponent,
    MatButton,
    RecentViewComponent,
    TranslatePipe,
  ],
})
export class ChannelListContainerComponent {
  private readonly store = inject(Store);
  private readonly playlists = inject(PlaylistsService);
  private readonly lock = inject(ParentalLockService);
  private readonly context = inject(PlaylistContextService);
  private readonly route = inject(ActivatedRoute);
  private readonly logger = createLogger('ChannelListContainer');
  protected readonly previews = inject(ChannelListPreviews);

  readonly channelList = input<readonly M3uChannel[]>([]);
  readonly activeView = input<ChannelListView>('all');
  readonly channelsLoading = input(false);
  /** The source's history. */
  readonly recentItems = input<PlaylistMeta['recentlyViewed']>();
  /** Absent: what the header's search field of the workspace has. */
  readonly searchTerm = input<string>();
  /** For a narrow place: without headers. */
  readonly compact = input(false);

  /** In pixels, so that the channels keep their width while the groups beside them get another one. */
  readonly sidebarWidthRequested = output<number>();
  readonly sidebarWidthRequestEnded = output<number>();
  readonly sidebarToggleRequested = output();
  readonly selectedGroupChange = output<string | undefined>();

  /**
   * Decided once, on creation. Outside the workspace a `q` in the address is ignored and the term
   * is empty.
   */
  private readonly addressSearchTerm = isWorkspaceLayoutRoute(this.route)
    ? routeQueryParamSignal(this.route, 'q')
    : () => '';
  /**
   * An empty `searchTerm` from the parent still wins over the address, since only an absent one
   * falls through. The result has the normalized, trimmed form that the views expect.
   */
  protected readonly workspaceSearchTerm = computed(() =>
    normalizeSearchText((this.searchTerm() ?? this.addressSearchTerm()).trim()),
  );
  protected readonly withheldGroupTitles = computed(() =>
    withheldGroupTitles(this.lock, this.context.resolvedPlaylistId()),
  );
  /**
   * With nothing withheld the same array is passed on, not a copy, so the signals that depend on
   * it don't see a change and needn't filter or sort again. Groups are compared by their exact
   * title.
   */
  protected readonly visibleChannelList = computed(() => {
    const withheld = this.withheldGroupTitles();
    const channels = this.channelList();
    return withheld.size === 0 ? channels : channels.filter(({ group }) => !withheld.has(group.title));
  });
  /**
   * Favorites and history don't use this list, so a channel of a hidden group can still appear
   * there.
   */
  protected readonly listedChannels = computed(() =>
    withoutHiddenGroups(this.visibleChannelList(), this.context.activePlaylist()),
  );
  /** The groups also say how many of them are withheld. */
  protected readonly showChannelViews = computed(
    () => (this.activeView() === 'groups' ? this.channelList() : this.visibleChannelList()).length > 0,
  );

  /**
   * The list as stored. It may name channels that are withheld or no longer in the source, which
   * `favoriteChannels` can't show.
   */
  private readonly favorites = this.store.selectSignal(selectActivePlaylistFavorites);
  protected readonly favoriteChannels = computed(() =>
    favoriteChannels(this.favorites(), this.visibleChannelList()),
  );
  protected readonly recentChannelItems = computed(() =>
    recentChannels(this.recentItems() ?? [], this.visibleChannelList()),
  );

  /**
   * The view knows only the favorites it shows, so its order is combined with the stored list. If
   * a, b and c are stored and b is withheld, the view can only send c and a; dispatching just
   * these would lose b.
   */
  protected onFavoritesReordered(urls: string[]): void {
    const channelIds = reorderSome(this.favorites(), urls);
    this.store.dispatch(FavoritesActions.setFavorites({ channelIds }));
  }

  /**
   * Goes through the whole history, as several entries can belong to one channel, for instance
   * under an old and a new address. Each match is removed on its own.
   */
  protected removeRecentChannel(channel: M3uChannel): void {
    for (const entry of this.recentItems() ?? []) {
      if (entry.source !== 'm3u') continue;
      // The channel may have had another address when it was watched.
      const isOfChannel = entry.url.trim() === channel.url || entry.channel_id === channel.id;
      // The entry's own address is passed, untrimmed, because it can differ from the channel's
      // when only the id matched. Trimming serves the comparison alone.
      if (isOfChannel)
        void this.changeHistory((id) => this.playlists.removeFromM3uRecentlyViewed(id, entry.url));
    }
  }

  /**
   * Works on the playlist's history by its id, not on the rows shown, so entries of withheld
   * channels are not treated apart.
   */
  protected clearRecentChannels(): void {
    void this.changeHistory((id) => this.playlists.clearPlaylistRecentlyViewed(id));
  }

  /** After a failure the list stays as it is. */
  private async changeHistory(change: (playlistId: string) => Promise<PlaylistMeta | null>): Promise<void> {
    // Read before the wait and used again after it, so that the result is stored under the source
    // it belongs to, even if another one is opened meanwhile. Without an open source nothing
    // happens.
    const _id = this.context.resolvedPlaylistId();
    if (!_id) return;
    try {
      const stored = await change(_id);
      // No record in return counts as an empty history.
      const playlist = { _id, recentlyViewed: stored?.recentlyViewed ?? [] };
      // The service has already made the change, so the store only has to take it over and not
      // save it once more.
      this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
    } catch (error) {
      // Errors end here, which is why the callers can drop the promise. The dispatch above is
      // skipped in that case.
      this.logger.error('Failed to change the history:', error);
    }
  }
}
