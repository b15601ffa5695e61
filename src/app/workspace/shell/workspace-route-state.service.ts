/*
 * Turns the router's address into signals that the rail, the panel, the header and the search
 * read. Every finished navigation sets one private signal, and the route, its source and its
 * section are computed from it. The rail also takes in the active playlist, so it still has a
 * source on pages whose address names none. The same navigation event stores the address for the
 * next start.
 */
import { computed, inject, Injectable, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { hasChannelList } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { injectTranslator } from '~/core/locale/translator';
import { hasSameContent } from '~/core/same-content';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { StartupPreferencesService } from '~/navigation/start-page/startup-preferences.service';
import {
  parseWorkspaceRoute,
  type WorkspaceRouteContext,
  workspaceProviderOf,
} from '~/navigation/workspace-route';
import { buildSourceLinks, buildWorkspaceLinks, contextDrawerLabelKeys } from '../rail/rail-links';

/** What the address means for the parts of the frame. */
@Injectable()
export class WorkspaceRouteStateService {
  private readonly router = inject(Router);
  private readonly runtime = inject(RuntimeService);
  private readonly preferences = inject(StartupPreferencesService);
  private readonly source = inject(PlaylistContextService);
  readonly translateText = injectTranslator();

  /**
   * Starts with the address the router has now; later ones come from the subscription in the
   * constructor.
   */
  private readonly url = signal(this.router.url);
  readonly currentUrl = this.url.asReadonly();
  readonly currentRoute = computed(() => parseWorkspaceRoute(this.url()));
  /** Stays the same object while the address only changes within the source. */
  readonly currentContext = computed(() => this.currentRoute().context, { equal: hasSameContent });
  readonly currentSection = computed(() => this.currentRoute().section);
  readonly isDashboardRoute = computed(() => this.currentRoute().kind === 'dashboard');
  readonly isSettingsRoute = computed(() => this.currentRoute().kind === 'settings');
  readonly isGlobalDownloadsRoute = computed(() => this.currentRoute().kind === 'downloads');
  /**
   * Covers both the downloads of one source, which are a section, and those of all sources, which
   * are a page of their own.
   */
  readonly isDownloadsView = computed(
    () => this.currentSection() === 'downloads' || this.isGlobalDownloadsRoute(),
  );

  readonly playlists = this.source.playlists;
  readonly activePlaylist = this.source.activePlaylist;
  readonly hasNoPlaylists = computed(() => this.playlists().length === 0);

  readonly showDashboard = this.preferences.showDashboard;
  readonly brandLink = computed(() => this.preferences.getFirstAvailableWorkspacePath());
  readonly brandTooltipKey = computed(
    () => `WORKSPACE.SHELL.RAIL_${this.showDashboard() ? 'DASHBOARD' : 'SOURCES'}`,
  );
  readonly brandAriaLabelKey = computed(
    () => `WORKSPACE.SHELL.OPEN_${this.showDashboard() ? 'DASHBOARD' : 'SOURCES'}`,
  );
  /**
   * Rebuilt when the dashboard setting, the playlists or the language change. With no playlists at
   * all, the link to all channels stays; it goes once there are playlists and none has a channel
   * list.
   */
  readonly workspaceLinks = computed(() =>
    buildWorkspaceLinks(
      {
        dashboard: this.showDashboard(),
        globalSearch: this.runtime.isDesktopShell,
        allChannels: this.hasNoPlaylists() || this.playlists().some(hasChannelList),
      },
      this.translateText,
    ),
  );

  /** The source whose sections the rail shows: that of the page, on pages that belong to none the active one. */
  readonly railContext = computed<WorkspaceRouteContext | null>(() => {
    const { context, kind } = this.currentRoute();
    const playlist = this.activePlaylist();
    // The source in the address wins. An unknown page gets no fallback, and without an active
    // playlist the result is null. On `/workspace/dashboard` after a visit to Xtream source "x",
    // the next line yields `xtreams` and `x`.
    if (context || kind === 'unknown' || !playlist) return context;
    return { provider: workspaceProviderOf(playlist), playlistId: playlist._id };
  });
  /**
   * The dashboard's address holds no source, so this one comes from the active playlist by way of
   * `railContext`.
   */
  readonly dashboardXtreamContext = computed(() => {
    const context = this.railContext();
    return this.isDashboardRoute() && context?.provider === 'xtreams' ? context : null;
  });
  /**
   * Both lists of links are built once here and picked apart below; without a source they are
   * empty.
   */
  private readonly sourceLinks = computed(() => {
    const context = this.railContext();
    return context && buildSourceLinks(context, this.translateText);
  });
  readonly primaryContextLinks = computed(() => this.sourceLinks()?.primary ?? []);
  readonly secondaryContextLinks = computed(() => this.sourceLinks()?.secondary ?? []);
  /**
   * The base class stays without a source, and only the modifier for the provider is left out.
   */
  readonly railProviderClass = computed(() => {
    const provider = this.railContext()?.provider;
    return provider ? `rail-context-region rail-context-region--${provider}` : 'rail-context-region';
  });

  readonly contextPanel = computed(() => this.currentRoute().contextPanel);
  readonly showContextPanel = computed(() => this.contextPanel() !== 'none');
  /**
   * Separate from `showContextPanel`: a panel can have its place and still nothing to show, such
   * as the filters of the sources page while there are no sources.
   */
  readonly hasContextPanelContent = computed(() => {
    switch (this.contextPanel()) {
      case 'none':
        return false;
      case 'sources':
        return !this.hasNoPlaylists();
      case 'category':
        // Categories belong to a section of a source, so both must be in the address.
        return this.currentContext() !== null && this.currentSection() !== null;
      default:
        return true;
    }
  });
  readonly contextDrawerLabelKeys = computed(() => contextDrawerLabelKeys(this.contextPanel()));

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((event) => {
      // Navigations that are cancelled or fail end with other events, so the signals stay at the
      // last page that was really reached.
      if (!(event instanceof NavigationEnd)) return;
      // The address after redirects is the one on screen; the requested one might not match any
      // page that is shown.
      this.url.set(event.urlAfterRedirects);
      this.preferences.persistLastRestorablePath(event.urlAfterRedirects);
    });
  }
}
