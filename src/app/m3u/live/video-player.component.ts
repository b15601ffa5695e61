import { Component, computed, inject, input, signal } from '@angular/core';
import { Store } from '@ngrx/store';
import { TranslatePipe } from '@ngx-translate/core';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { LiveSidebarStateService } from '~/navigation/live-panels/live-sidebar-state.service';
import { selectChannels, selectChannelsLoading } from '~/playlists/store/playlist.selectors';
import { ChannelListHiddenStateComponent } from '~/widgets/channels/channel-list-hidden-state.component';
import { PortalEmptyStateComponent } from '~/widgets/states/portal-empty-state.component';
import { ChannelListContainerComponent } from '../channels/channel-list-container.component';
import { CHANNEL_LIST_VIEWS } from '../channels/channel-list-view';

/** The live page of an M3U source: its channels. Nothing is played here yet. */
@Component({
  selector: 'app-video-player',
  templateUrl: './video-player.component.html',
  styleUrl: './video-player.component.scss',
  imports: [
    ChannelListContainerComponent,
    ChannelListHiddenStateComponent,
    PortalEmptyStateComponent,
    TranslatePipe,
  ],
})
export class VideoPlayerComponent {
  private readonly store = inject(Store);
  private readonly sidebar = inject(LiveSidebarStateService);
  private readonly playlist = inject(PlaylistContextService).activePlaylist;

  /** From the address. */
  readonly view = input<string>();

  protected readonly channels = this.store.selectSignal(selectChannels);
  protected readonly channelsLoading = this.store.selectSignal(selectChannelsLoading);
  protected readonly recentItems = computed(() => this.playlist()?.recentlyViewed);
  protected readonly activeView = computed(
    () => CHANNEL_LIST_VIEWS.find((known) => known === this.view()) ?? 'all',
  );
  protected readonly isCollapsed = this.sidebar.isCollapsedFor('m3u');
  protected readonly groupsWidth = signal(572);

  protected toggleSidebar(): void {
    this.sidebar.toggle('m3u');
  }
}
