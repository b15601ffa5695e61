/*
 * Gathers what the dashboard's template shows: the hero, the rails of cards, placeholders for
 * rails still to come, and hints for a user without sources or without a metadata key. Most of it
 * is computed from the signals of the shared data service, so the view follows the data by itself.
 * The constructor sets up the effects that hand channels to the live guide service and start the
 * loading of recommendations and trending titles. The rails wait for the hero: none is shown
 * before it is placed.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MatIcon } from '@angular/material/icon';
import { RouterLink } from '@angular/router';
import { TranslatePipe } from '@ngx-translate/core';
import { hasChannelList, sourceTypeOf } from '~common/playlists/playlist-kind';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import { SourcesWelcomeComponent } from '~/sources/page/sources-welcome.component';
import { SourceDialogsService } from '~/sources/source-dialogs.service';
import { TvRuntimeService } from '~/tv/tv-runtime.service';
import { EmptyStateComponent } from '~/widgets/states/empty-state.component';
import { DashboardDataService } from './activity/dashboard-data.service';
import { DashboardRailComponent } from './cards/dashboard-rail.component';
import { DashboardSourcesComponent } from './cards/dashboard-sources.component';
import { createDashboardRails, hasContent, MOST_CARDS, settledRails } from './dashboard-rails';
import { createHeroFocusPreview } from './hero-focus-preview';
import { DashboardHeroPresenter } from './hero/dashboard-hero-presenter';
import { DashboardHeroComponent } from './hero/dashboard-hero.component';
import { DashboardClock } from './now-playing/dashboard-clock';
import { DashboardLiveEpgService } from './now-playing/dashboard-live-epg.service';
import { DashboardRecommendationsService } from './recommendations/dashboard-recommendations.service';
import { DashboardTrendingService } from './recommendations/dashboard-trending.service';

/** The page that the program opens with: what the user watched and starred, and what is new. */
@Component({
  selector: 'app-workspace-dashboard-rails',
  templateUrl: './workspace-dashboard-rails.component.html',
  styleUrl: './workspace-dashboard-rails.component.scss',
  host: { '[class.tv]': 'isOnTv', 'data-scroll-place': 'page' },
  providers: [DashboardClock, DashboardLiveEpgService, DashboardHeroPresenter],
  imports: [
    DashboardHeroComponent,
    DashboardRailComponent,
    DashboardSourcesComponent,
    EmptyStateComponent,
    MatButton,
    MatIcon,
    RouterLink,
    SourcesWelcomeComponent,
    TranslatePipe,
  ],
})
export class WorkspaceDashboardRailsComponent {
  private readonly data = inject(DashboardDataService);
  private readonly settings = inject(SettingsStore);
  private readonly tmdb = inject(TmdbEnrichmentService);
  private readonly liveEpg = inject(DashboardLiveEpgService);
  protected readonly dialogs = inject(SourceDialogsService);
  /**
   * Read once while the component is created, so the host class 'tv' stays as it was at that
   * moment.
   */
  protected readonly isOnTv = inject(TvRuntimeService).tvFocusEnabled();
  protected readonly isDesktop = inject(RuntimeService).isDesktopShell;

  protected readonly isLoaded = this.data.isLoaded;
  protected readonly hasActivity = this.data.hasActivity;
  /**
   * An empty list counts only once the playlists are loaded; otherwise a user with sources would
   * be taken for a new one during the start.
   */
  protected readonly hasNoSource = computed(
    () => this.data.playlistsLoaded() && this.data.playlists().length === 0,
  );
  protected readonly hasChannelLists = computed(() => this.data.playlists().some(hasChannelList));
  /**
   * A template reaches only the members of its class, so the imported function is passed on as
   * one.
   */
  protected readonly hasContent = hasContent;

  protected readonly hero = inject(DashboardHeroPresenter);
  private readonly rails = createDashboardRails();
  /**
   * Reads the hero's state first: until it is placed the list is empty, whatever the rails hold.
   */
  protected readonly shownRails = computed(() => (this.hero.isPlaced() ? settledRails(this.rails()) : []));
  /** Placeholders take their places. */
  protected readonly awaitedRails = computed(() => {
    // At most two rails, counted from the number already shown: with three shown, these are the
    // rails at index 3 and 4. Near the end slice returns fewer, or none.
    const next = this.shownRails().length;
    return this.rails().slice(next, next + 2);
  });
  protected readonly preview = createHeroFocusPreview();

  /** The metadata service would have pictures and texts for films and series, but no key was given. */
  protected readonly lacksMetadata = computed(
    () =>
      !this.tmdb.isEnabled() && this.data.playlists().some((playlist) => sourceTypeOf(playlist) !== 'm3u'),
  );

  constructor() {
    this.data.keepUpToDate();
    // Runs again when the hero's candidates, the favorites or the recent channels change, and
    // hands over the whole new list each time. The slices keep to the first MOST_CARDS channels of
    // both lists.
    effect(() => {
      const candidates = this.hero.liveCandidates();
      this.liveEpg.setShown([
        ...candidates,
        ...this.data.favoriteChannels().slice(0, MOST_CARDS),
        ...this.data.recentChannels().slice(0, MOST_CARDS),
      ]);
      this.liveEpg.setInSight(
        'hero',
        candidates.map(({ uid }) => uid),
      );
    });

    const recommendations = inject(DashboardRecommendationsService);
    const trending = inject(DashboardTrendingService);
    // Waits until the recent items and the favorites are both loaded. load() runs inside the
    // effect's tracking, so a signal that it reads synchronously can start the effect again.
    effect(() => {
      const isReady = this.data.recent.isLoaded() && this.data.favorites.isLoaded();
      if (isReady && this.settings.dashboardRails().tmdbRecommendations) void recommendations.load();
    });
    effect(() => {
      if (!this.settings.dashboardRails().tmdbTrending || !this.tmdb.isEnabled()) return;
      // Without untracked, signals that load() reads would become dependencies, and the effect
      // would start it again on their changes. Here only the setting and the state of the metadata
      // service count.
      untracked(() => void trending.load());
    });
  }
}
