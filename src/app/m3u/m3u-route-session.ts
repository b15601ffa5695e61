import { DestroyRef, inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { Playlist } from '~common/playlists/playlist';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { measurePhase, PERFORMANCE_PHASES } from '~/core/logging/performance-phase';
import { storageFailureKey } from '~/core/storage/storage-failure-key';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { ChannelActions, FavoritesActions, PlaylistActions } from '~/playlists/store/playlist.actions';

/** The pages that show the channels of a list. */
const CHANNEL_LIST_SECTIONS = ['all', 'groups'];

/** Publishes the channels and favourites of the M3U list that the address names. */
@Injectable()
export class M3uWorkspaceRouteSession {
  private readonly router = inject(Router);
  private readonly store = inject(Store);
  private readonly context = inject(PlaylistContextService);
  private readonly playlists = inject(PlaylistsService);
  private readonly notices = inject(NoticesService);
  private readonly logger = createLogger('M3uWorkspaceRouteSession');
  private readonly loads = createLatestRequestTracker();
  private currentPlaylistId: string | null = null;
  private showedChannels = false;

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      if (event instanceof NavigationEnd) void this.syncRouteContext();
    });
    void this.syncRouteContext();
    // The router ends the session of a list that is left, before or after it says so.
    inject(DestroyRef).onDestroy(() => this.leave());
  }

  /** Never rejects. */
  async syncRouteContext(): Promise<void> {
    const { provider, playlistId, section } = this.context.syncFromUrl();
    const id = provider === 'playlists' ? playlistId : null;
    const showsChannels = id !== null && section !== null && CHANNEL_LIST_SECTIONS.includes(section);
    const isOtherPlaylist = id !== this.currentPlaylistId;
    const isKnown = showsChannels && this.showedChannels && !isOtherPlaylist;
    if (isOtherPlaylist) this.leave();
    this.currentPlaylistId = id;
    this.showedChannels = showsChannels;

    if (id !== null && isOtherPlaylist) {
      // The channels of the list before would count as this one's, and its locked groups as open.
      this.store.dispatch(ChannelActions.setChannels({ channels: [] }));
    }
    if (isKnown) return;
    // Ends what is still being read.
    const load = this.loads.start();
    this.store.dispatch(ChannelActions.setChannelsLoading({ loading: showsChannels }));
    if (id === null || !showsChannels) return;

    const playlist = await this.read(id);
    if (!this.loads.isLatest(load)) return;
    if (!playlist) this.store.dispatch(PlaylistActions.playlistFoundMissing({ playlistId: id }));
    this.publish(playlist ?? { _id: id });
  }

  private leave(): void {
    if (this.currentPlaylistId === null) return;
    this.currentPlaylistId = null;
    // Ends what is still being read.
    this.loads.start();
    this.store.dispatch(ChannelActions.setChannelsLoading({ loading: false }));
    // Other sources' streams go out without the headers of this list.
    this.announceHeaders({});
  }

  /** Without channels when they can't be read; undefined when there is no such list. */
  private async read(id: string): Promise<Playlist | undefined> {
    try {
      return await this.playlists.getPlaylist(id, { raw: false });
    } catch (error) {
      this.logger.error('Failed to read the channels:', error);
      const text = storageFailureKey(error) ?? 'STORAGE.DAMAGED';
      // Stays for as long as the page has no channels to show.
      this.notices.show(text, { action: 'CLOSE', duration: 0, error: true });
      return { _id: id };
    }
  }

  private publish(playlist: Playlist): void {
    this.announceHeaders(playlist);
    const channels = playlist.playlist?.items ?? [];
    measurePhase(
      PERFORMANCE_PHASES.M3U_PUBLISH_CHANNELS,
      () => this.store.dispatch(ChannelActions.setChannels({ channels })),
      () => channels.length,
    );
    const channelIds = (playlist.favorites ?? []).filter((favorite) => typeof favorite === 'string');
    this.store.dispatch(FavoritesActions.hydrateFavorites({ channelIds }));
  }

  /** The desktop host sends them with the requests of the page. */
  private announceHeaders({ userAgent, referrer }: Pick<Playlist, 'userAgent' | 'referrer'>): void {
    desktopBridge()
      ?.setUserAgent(userAgent, referrer)
      .catch((error: unknown) => this.logger.warn('Failed to set the request headers:', error));
  }
}
