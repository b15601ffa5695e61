/*
 * Gathers the services of the workspace frame in one injectable and derives from their signals
 * what concerns the frame as a whole: page title, lock state, number of downloads and external
 * player session. The computed values follow those signals by themselves, while the methods pass a
 * user's action on to the palette, the lock, the player or the router. The external player is
 * optional, and without it the session is null and its actions do nothing. For the command palette
 * the current state is packed into one context object, made anew for each opening.
 */
import { computed, inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { OpenTitleService } from '~/navigation/open-title.service';
import { WORKSPACE_SHELL_ACTIONS } from '~/navigation/workspace-frame';
import { workspaceProviderOf } from '~/navigation/workspace-route';
import { WorkspaceHeaderService } from '../header/workspace-header.service';
import { XtreamImportStateService } from '../imports/xtream-import-state.service';
import { CommandPaletteService } from '../palette/command-palette.service';
import type { CommandBuilderContext } from '../palette/palette-command';
import { PAGE_LABEL_KEYS, railSectionLabelKey } from '../rail/rail-links';
import { WorkspaceSearchService } from '../search/workspace-search.service';
import { WorkspaceRouteStateService } from './workspace-route-state.service';

const logger = createLogger('WorkspaceShellFacade');

/** All that the frame's template reads: its services, and what belongs to the frame as a whole. */
@Injectable()
export class WorkspaceShellFacade {
  readonly runtime = inject(RuntimeService);
  readonly routeState = inject(WorkspaceRouteStateService);
  readonly search = inject(WorkspaceSearchService);
  readonly header = inject(WorkspaceHeaderService);
  readonly imports = inject(XtreamImportStateService);

  private readonly router = inject(Router);
  private readonly shellActions = inject(WORKSPACE_SHELL_ACTIONS);
  private readonly palette = inject(CommandPaletteService);
  private readonly parentalLock = inject(ParentalLockService);
  /**
   * Null where nothing provides the token, hence the ?. at each use.
   */
  private readonly externalPlayback = inject(PORTAL_EXTERNAL_PLAYBACK, { optional: true });

  /**
   * Keeps the signal, not its value, so pageTitle changes along with the title.
   */
  private readonly openTitle = inject(OpenTitleService).name;
  private readonly downloads = inject(DownloadsService);
  private readonly recordings = inject(RecordingsService);

  /** With the running recordings, which have their list there. */
  readonly activeDownloadsCount = computed(
    () => this.downloads.activeCount() + this.recordings.activeCount(),
  );
  readonly showExternalPlaybackBar = inject(SettingsStore).showExternalPlaybackBar;
  /**
   * Null means either that there is no external player here or that it has no session to show.
   */
  readonly externalPlaybackSession = computed(() => this.externalPlayback?.visibleSession() ?? null);
  /** For the browser's tab and history. */
  readonly pageTitle = computed(() => {
    const { kind, context, section } = this.routeState.currentRoute();
    const source = context && this.header.playlistTitle();
    // Within a source the section gives the label, and a source without a section gives none;
    // elsewhere the kind of page does.
    const place = context ? section && railSectionLabelKey(context.provider, section) : PAGE_LABEL_KEYS[kind];
    // The name of an open title wins over the label of the place.
    const name = this.openTitle() || (place && this.routeState.translateText(place));
    // Empty parts drop out together with their dash: title "A" in source "B" gives "A – B –
    // Tivox", and a source without section or title gives "B – Tivox".
    return [name, source, 'Tivox'].filter(Boolean).join(' – ');
  });
  /**
   * The switch is read first: while the lock is disabled the state is 'off', whatever unlocked
   * says.
   */
  readonly parentalLockState = computed(() => {
    if (!this.parentalLock.enabled()) return 'off';
    return this.parentalLock.unlocked() ? 'unlocked' : 'locked';
  });

  /** A second call closes the palette. */
  openCommandPalette(): void {
    void this.palette.openCommandPalette(this.makeCommandBuilderContext(), this.search.searchQuery());
  }

  /**
   * Locking takes effect at once, but unlocking is a request that may be refused, so
   * parentalLockState changes when the service's own signal does, not when this returns.
   */
  toggleParentalLock(): void {
    if (this.parentalLock.unlocked()) this.parentalLock.lock();
    else void this.parentalLock.requestUnlock();
  }

  async closeActiveExternalSession(): Promise<void> {
    try {
      // Closes the active session, not the visible one that the bar shows. Without a player the ?.
      // skips the argument too, so activeSession is not read.
      await this.externalPlayback?.closeSession(this.externalPlayback.activeSession());
    } catch (error) {
      // The error stops here, so callers need no catch and can't tell a failed close from a
      // successful one.
      logger.warn('Could not close the player.', error);
    }
  }

  dismissActiveExternalSession(): void {
    this.externalPlayback?.dismissActiveSession();
  }

  /** Opens the source of what plays in the other window, if it is still there. */
  openActiveExternalSessionTarget(): void {
    // Without a session this is undefined, no source is found and the page stays.
    const playlistId = this.externalPlaybackSession()?.contentInfo?.playlistId;
    const playlist = this.routeState.playlists().find(({ _id }) => _id === playlistId);
    // The found source is needed for more than its id, as its provider is the middle part of the
    // address: /workspace/xtreams/x.
    if (playlist) void this.router.navigate(['/workspace', workspaceProviderOf(playlist), playlist._id]);
  }

  /** What the commands of the palette go by, at this moment. */
  makeCommandBuilderContext(): CommandBuilderContext {
    // Signals are read here once, so route, section and the flags are plain values that go stale.
    // The services and the router are passed as they are and stay live. translateText is handed
    // over without its object, so it must work when called detached.
    const { routeState, header, search, runtime } = this;
    return {
      route: routeState.currentRoute(),
      context: routeState.currentContext(),
      section: routeState.currentSection(),
      hasActivePlaylist: routeState.activePlaylist() !== null,
      hasSearchablePlaylists: search.canSearchGlobally(),
      canRefreshPlaylist: header.canRefreshPlaylist(),
      supportsDownloads: runtime.supportsDownloads,
      showDashboard: routeState.showDashboard(),
      parentalLockState: this.parentalLockState(),
      translate: routeState.translateText,
      router: this.router,
      search,
      header,
      parentalLock: this.parentalLock,
      // The arrow keeps the call on shellActions, so its this is right there.
      openGlobalSearch: (query) => this.shellActions.openGlobalSearch(query),
    };
  }
}
