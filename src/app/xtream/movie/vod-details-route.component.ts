import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import { CountKeyPipe } from '~/core/locale/count-key';
import { injectTranslator } from '~/core/locale/translator';
import { createLogger } from '~/core/logging/logger';
import { isProviderOnlyPresentation } from '~/library/links/history-state';
import { PORTAL_PLAYBACK_POSITIONS } from '~/library/portal-tokens';
import { createMovieWatchedToggle } from '~/library/positions/movie-watched-toggle';
import { MOVIE_WATCHED_MESSAGE_KEYS } from '~/library/positions/watch-state';
import { PortalInlinePlayerComponent } from '~/player/inline/portal-inline-player.component';
import { buildMultiSourceMovie } from '~/player/movie-copies/vod-source';
import { VodSourcesChipComponent } from '~/player/movie-copies/picker/vod-sources-chip.component';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import type { ExternalFallbackRequest } from '~/player/view/web-player-view.component';
import { MovieActionsComponent } from '~/portal/details/movie-actions.component';
import { MovieDownloadComponent } from '~/portal/details/movie-download.component';
import { type ShownTitle, TitleViewComponent } from '~/portal/details/title-view.component';
import { DetailActionsDirective } from '~/widgets/detail/detail-slots';
import { ViewInPortalActionComponent } from '~/widgets/detail/view-in-portal-action.component';
import { createSimilarTitles } from '../details/similar-titles';
import { XtreamTitlePage } from '../details/title-page';
import { MultiSourceService } from '../movie-copies/multi-source.service';
import { XtreamStore } from '../store/xtream.store';
import { MultiSourcePresenter } from './multi-source.presenter';
import { VodDetailsPlayback } from './vod-details-playback';
import { buildVodFallbackView } from './vod-fallback-view';
import { XtreamMovie } from './xtream-movie';

const NOTICE_MS = 5000;

/** The page of a film of an Xtream source. */
@Component({
  selector: 'app-vod-details-route',
  templateUrl: './vod-details-route.component.html',
  styleUrl: './vod-details-route.component.scss',
  providers: [MultiSourceService, MultiSourcePresenter],
  imports: [
    CountKeyPipe,
    DetailActionsDirective,
    MovieActionsComponent,
    MovieDownloadComponent,
    PortalInlinePlayerComponent,
    TitleViewComponent,
    TranslatePipe,
    ViewInPortalActionComponent,
    VodSourcesChipComponent,
  ],
})
export class VodDetailsRouteComponent {
  /** These two are parameters of the route. */
  readonly categoryId = input('');
  readonly titleId = input('');

  private readonly store = inject(XtreamStore);
  private readonly notices = inject(NoticesService);
  private readonly translate = injectTranslator();
  protected readonly copies = inject(MultiSourceService);
  protected readonly presenter = inject(MultiSourcePresenter);

  protected readonly vodId = computed(() => Number(this.titleId()) || 0);
  protected readonly movie = new XtreamMovie(this.vodId, this.categoryId);
  protected readonly getPlayback = () => this.movie.getPlayback();
  /** Handed over with the address, which is new for each film. */
  protected readonly providerOnly = computed(
    () => !!this.vodId() && isProviderOnlyPresentation(history.state),
  );
  protected readonly playback = new VodDetailsPlayback(this.movie, this.presenter.activeAlternativeSource);
  protected readonly page = new XtreamTitlePage(this.movie, this.categoryId);
  protected readonly similar = createSimilarTitles({
    type: 'movie',
    xtreamId: this.vodId,
    recommendations: () => this.movie.info()?.tmdb_recommendations,
  });

  protected readonly shown = computed((): ShownTitle => {
    const view = this.movie.view();
    const details = this.movie.details();
    if (!details || this.movie.info()) return view;
    const fallback = buildVodFallbackView({
      ...{ vodId: this.vodId(), details, title: view.title },
      ...{ catalogItem: this.movie.catalogItem(), categoryName: this.movie.category()?.name },
    });
    return { ...view, ...fallback, description: this.translate('XTREAM.DETAIL_FALLBACK.NOTE') };
  });
  protected readonly playbackSessionKey = computed(() => {
    const { playlistId: sourceId = '', xtreamId: contentId = 0 } = this.movie.key() ?? {};
    return buildPlaybackSessionKey({ kind: 'vod', sourceId, contentId });
  });
  protected readonly watched = createMovieWatchedToggle({
    playbackPositions: inject(PORTAL_PLAYBACK_POSITIONS),
    position: this.playback.routePlaybackPosition,
    applyPosition: (position) => this.playback.replacePosition(position),
    playingNow: this.playback.isBusy,
    positionReady: this.playback.positionLoaded,
    notify: (kind) =>
      this.notices.show(MOVIE_WATCHED_MESSAGE_KEYS[kind], { duration: NOTICE_MS, error: kind === 'failed' }),
    onPersisted: () => this.store.loadAllPositions(),
    logger: createLogger('VodDetailsWatched'),
  });

  constructor() {
    this.presenter.bind({
      playlistId: this.store.playlistId,
      routeContentId: this.vodId,
      playback: this.playback,
    });
    this.copies.bind({
      movie: computed(() => {
        const playlist = this.store.currentPlaylist();
        const details = this.movie.details();
        return buildMultiSourceMovie({
          playlistId: playlist?.id,
          playlistName: playlist?.name,
          vodId: this.vodId(),
          vodInfo: this.movie.info(),
          catalogItem: this.movie.catalogItem(),
          categoryName: this.movie.category()?.name,
          containerExtension: details?.movie_data?.container_extension,
        });
      }),
      playbackLive: this.presenter.playbackLive,
      playbackStartBlocked: this.playback.isExternalLaunchPending,
      startPlayback: async (playback, isCurrent) => {
        const isStarted = await this.playback.startResolvedPlayback(playback, isCurrent);
        if (isStarted) this.presenter.reset();
        return isStarted;
      },
    });
    // Another copy goes on where this one was left.
    effect(() => {
      const position = this.playback.vodPlaybackPosition();
      untracked(() => {
        if (!position) return;
        if (this.playback.inlinePlayback()) this.copies.seedResumePosition(position.positionSeconds);
        else this.copies.reportPosition(position.positionSeconds);
      });
    });
    effect(() => {
      this.movie.key();
      untracked(() => this.presenter.reset());
    });
  }

  /** Plays the copy that the user prefers, where that was left; else the one on the page. */
  protected async onPrimaryAction(): Promise<void> {
    if (this.playback.external.isStopAction()) {
      // When that fails, the button goes on offering it.
      await this.playback.stopExternalPlayback().catch(() => undefined);
      return;
    }
    const outcome = await this.copies.playPinnedSource((copy) => this.presenter.resumeSecondsFor(copy));
    if (outcome === 'unavailable') await this.play(() => this.playback.resumeVod());
  }

  protected async restart(): Promise<void> {
    const isPinned = this.presenter.primaryIsPinnedCopy();
    const outcome = isPinned ? await this.copies.playPinnedSource(() => Promise.resolve(0)) : 'unavailable';
    if (outcome === 'unavailable') await this.play(() => this.playback.playVod());
  }

  protected toggleWatched(): void {
    const key = this.movie.key();
    if (!key) return;
    void this.watched.toggle({
      playlistId: key.playlistId,
      contentXtreamId: key.xtreamId,
      durationSeconds: Number(this.movie.info()?.duration_secs),
      stillCurrent: () => this.movie.key() === key,
    });
  }

  protected openInOtherPlayer(request: ExternalFallbackRequest): void {
    this.copies.supersedePendingSwitch();
    this.playback.handleExternalFallbackRequest(request);
  }

  protected tellThatAddressWasCopied(): void {
    this.notices.show('PORTALS.STREAM_URL_COPIED');
  }

  protected goBack(): void {
    this.playback.closeInlinePlayer();
    this.page.goBack();
  }

  private async play(start: () => Promise<boolean>): Promise<void> {
    this.copies.supersedePendingSwitch();
    if (!(await start())) return;
    this.copies.reportPosition(this.playback.inlinePlayback()?.startTime ?? 0);
    this.copies.markRouteSourceActive();
    this.presenter.beginPlayback();
  }
}
