/*
 * Derives what the header shows from the route state and the active playlist: title, subtitle, and
 * the buttons that a page allows. A button's signal is null where it does not apply, and the
 * matching method checks the same source signal again before acting. Clearing a history goes
 * through the Xtream store or the playlist storage, depending on the provider, and then changes
 * the address so that the page reloads. Account details go to the shell actions, with stream
 * counts only for the active source.
 */
import { computed, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist, isXtreamPlaylist, sourceTypeOf } from '~common/playlists/playlist-kind';
import { NoticesService } from '~/core/dialogs/notices.service';
import { countKey } from '~/core/locale/count-key';
import { createLogger } from '~/core/logging/logger';
import { HistoryEntry } from '~/navigation/history-entry';
import {
  LiveSidebarStateService,
  liveSurfaceFromRoute,
} from '~/navigation/live-panels/live-sidebar-state.service';
import { PortalStores } from '~/navigation/portal-stores';
import { WORKSPACE_SHELL_ACTIONS, type XtreamAccountInfoData } from '~/navigation/workspace-frame';
import { WorkspaceHeaderContextService } from '~/navigation/workspace-header-context.service';
import type { WorkspaceRouteContext } from '~/navigation/workspace-route';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistRefreshActionService } from '~/playlists/refresh/playlist-refresh-action.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { SourceDialogsService } from '~/sources/source-dialogs.service';
import { WorkspaceRouteStateService } from '../shell/workspace-route-state.service';

const logger = createLogger('WorkspaceHeaderService');

/** The active source in the header, and what can be done with it from there. */
@Injectable()
export class WorkspaceHeaderService {
  private readonly router = inject(Router);
  private readonly entry = inject(HistoryEntry);
  private readonly notices = inject(NoticesService);
  private readonly store = inject(Store);
  private readonly playlistsService = inject(PlaylistsService);
  private readonly refreshAction = inject(PlaylistRefreshActionService);
  private readonly liveSidebar = inject(LiveSidebarStateService);
  private readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS);
  private readonly sourceDialogs = inject(SourceDialogsService);
  private readonly headerContext = inject(WorkspaceHeaderContextService);
  private readonly routeState = inject(WorkspaceRouteStateService);
  /**
   * Kept as a function and called at each use, so that the store is looked up at that moment and
   * may be absent.
   */
  private readonly xtream = inject(PortalStores).xtream;
  private readonly translate = this.routeState.translateText;
  private readonly activePlaylist = this.routeState.activePlaylist;

  readonly playlistTitle = computed(() => {
    if (this.routeState.isDashboardRoute()) return this.translate('WORKSPACE.SHELL.RAIL_DASHBOARD');
    const playlist = this.activePlaylist();
    if (!playlist) return this.translate('WORKSPACE.SHELL.RAIL_SOURCES');
    const { title, filename, url, portalUrl } = playlist;
    // Uses || and not ??, so an empty title is skipped as well: title '' with filename 'list.m3u'
    // shows 'list.m3u'.
    return title || filename || url || portalUrl || this.translate('WORKSPACE.SHELL.UNTITLED_PLAYLIST');
  });

  readonly playlistSubtitle = computed(() => {
    // The start page is that of all sources.
    const playlist = this.routeState.isDashboardRoute() ? null : this.activePlaylist();
    const type = playlist && sourceTypeOf(playlist);
    if (type === 'xtream') return this.translate('WORKSPACE.SHELL.XTREAM_CODE');
    if (type === 'stalker') return this.translate('WORKSPACE.SHELL.STALKER_PORTAL');
    const channels = playlist?.count;
    // A count of zero is treated like a missing one, and the subtitle then tells the number of
    // sources. A count of 1250 gives '1,250 channels' in English.
    if (channels) {
      return this.translate(countKey('WORKSPACE.SHELL.CHANNELS_COUNT_', channels), { count: channels });
    }
    const count = this.routeState.playlists().length;
    if (count === 0) return this.translate('WORKSPACE.SHELL.NO_SOURCES_AVAILABLE');
    return this.translate(countKey('WORKSPACE.SHELL.SOURCES_AVAILABLE_', count), { count });
  });

  /** Only pages of M3U lists have a button of their own here. */
  readonly headerShortcut = computed(() =>
    this.routeState.currentContext()?.provider === 'playlists' ? this.headerContext.action() : null,
  );

  /**
   * Has no surface on pages without a live list; the toggle button and toggleLiveSidebar both rely
   * on that to do nothing there.
   */
  private readonly liveSidebarSurface = computed(() =>
    liveSurfaceFromRoute(this.routeState.currentContext()?.provider, this.routeState.currentSection()),
  );
  readonly headerSidebarToggle = computed(() => {
    const surface = this.liveSidebarSurface();
    if (!surface) return null;
    // isCollapsedFor returns a signal, hence the second call. Reading it here makes the button
    // follow a toggle.
    const expanded = !this.liveSidebar.isCollapsedFor(surface)();
    return {
      expanded,
      tooltip: this.translate('LAYOUT.TOGGLE_SIDEBAR_TOOLTIP'),
      ariaLabel: this.translate(expanded ? 'LAYOUT.HIDE_CHANNELS_LIST' : 'LAYOUT.SHOW_CHANNELS_LIST'),
    };
  });

  /** The source whose history is on screen. */
  private readonly historyContext = computed(() =>
    this.routeState.currentSection() === 'recent' ? this.routeState.currentContext() : null,
  );
  readonly headerBulkAction = computed(() => {
    // Null outside a history page, and the && below passes that null on as 'no button'.
    const context = this.historyContext();
    return (
      context && {
        icon: 'delete_sweep',
        tooltip: this.translate('WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_SECTION'),
        ariaLabel: this.translate('WORKSPACE.SHELL.CLEAR_RECENTLY_VIEWED_SECTION_ARIA'),
        disabled: this.isHistoryEmpty(context),
      }
    );
  });

  readonly canRefreshPlaylist = computed(() => this.refreshAction.canRefresh(this.activePlaylist()));

  toggleLiveSidebar(): void {
    const surface = this.liveSidebarSurface();
    if (surface) this.liveSidebar.toggle(surface);
  }

  /** Clears the history on screen. After a failure it stays as it is. */
  async runHeaderBulkAction(): Promise<void> {
    // Read once before any waiting, so a change of route in the meantime cannot switch the
    // clearing to another source.
    const context = this.historyContext();
    if (!context) return;
    try {
      // Both ways are awaited inside the try, so a rejection skips the refresh and ends in the
      // notice. The refresh value is the current time, which makes the address differ from that of
      // an earlier clearing.
      if (context.provider === 'xtreams') await this.xtream()?.clearRecentItems({ id: context.playlistId });
      else await this.clearStoredHistory(context);
      // The page that shows the items reads them again.
      this.entry.changeQuery({ refresh: `${Date.now()}` });
    } catch (error) {
      logger.warn('Could not clear the history.', error);
      this.notices.show('WORKSPACE.DASHBOARD.ACTION_FAILED', { duration: 5000, error: true });
    }
  }

  openPlaylistInfo(): void {
    const playlist = this.activePlaylist();
    if (playlist) void this.sourceDialogs.openInfo(playlist);
  }

  openAccountInfo(): void {
    const playlist = this.activePlaylist();
    if (playlist) this.openAccountInfoFor(playlist);
  }

  openAccountInfoFor(playlist: PlaylistMeta): void {
    // A source that is neither Xtream nor Stalker has no account, and the call then does nothing.
    if (isXtreamPlaylist(playlist)) {
      // The store holds the catalogue of the open source only, so its sizes would be wrong for any
      // other. Spreading false adds no fields.
      const isActive = playlist._id === this.activePlaylist()?._id;
      this.shellActions.openAccountInfo({
        playlist,
        ...(isActive && this.catalogueSize()),
      });
    } else if (isStalkerPlaylist(playlist)) {
      this.shellActions.openStalkerAccountInfo({ playlist });
    }
  }

  /** Of the sections that are there: nobody may have opened the others yet. */
  private catalogueSize(): Omit<XtreamAccountInfoData, 'playlist'> {
    const store = this.xtream();
    // Without a store all three states are undefined, and the result is an empty object.
    const { live, vod, series } = store?.contentLoadStateByType() ?? {};
    // A section that is not ready leaves its field out instead of reporting 0. With 3 live
    // streams, 2 films and series not loaded, the result has the first two counts only; a ready
    // but empty section does report 0.
    return {
      ...(live === 'ready' && { liveStreamsCount: store?.liveStreams().length }),
      ...(vod === 'ready' && { vodStreamsCount: store?.vodStreams().length }),
      ...(series === 'ready' && { seriesCount: store?.serialStreams().length }),
    };
  }

  refreshCurrentPlaylist(): void {
    void this.refreshAction.refresh(this.activePlaylist());
  }

  /**
   * Serves only to disable the button. A missing store or playlist counts as empty, while for
   * Stalker nothing is looked up and the button stays enabled.
   */
  private isHistoryEmpty({ provider }: WorkspaceRouteContext): boolean {
    switch (provider) {
      case 'xtreams':
        return !this.xtream()?.recentItems().length;
      case 'playlists':
        return !this.activePlaylist()?.recentlyViewed?.length;
      case 'stalker':
        return false;
    }
  }

  private async clearStoredHistory({ playlistId }: WorkspaceRouteContext): Promise<void> {
    // Storage is changed before the store. If this rejects, the error goes to runHeaderBulkAction
    // and the list on screen remains.
    const stored = await this.playlistsService.clearPlaylistRecentlyViewed(playlistId);
    // Carries just the id and the list, taken from what the storage returned, or an empty list if
    // it returned nothing.
    const playlist = { _id: playlistId, recentlyViewed: stored?.recentlyViewed ?? [] };
    // Stored already; a second writing could undo what was added since.
    this.store.dispatch(PlaylistActions.updatePlaylistMeta({ playlist, persist: false }));
  }
}
