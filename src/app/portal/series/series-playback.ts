import { computed, effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { hasSameContent } from '~/core/same-content';
import type { SeriesResumeTarget } from '~/library/collections/collection-item';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { isPositionWatched } from '~/library/positions/position-progress';
import { resolveSeriesQuickStart } from '~/library/positions/series-quick-start';
import {
  buildEpisodeMetadata,
  buildSeriesNavigationState,
  findEpisodeContext,
} from '~/player/episodes/episode-context';
import { buildUpNextEpisodes } from '~/player/episodes/up-next-episodes';
import { EpisodePlayer } from './episode-player';
import type { SeriesKey, SeriesPositions } from './series-positions';

interface SeriesPlaybackOptions {
  /** The one on the page. What plays on the page ends with it. */
  series: Signal<SeriesKey | null>;
  episodes: Signal<Record<string, XtreamEpisode[]>>;
  positions: SeriesPositions;
  /** Null when there is no address for the episode. */
  resolve: (episode: XtreamEpisode) => Promise<ResolvedPlayback | null>;
  /** The episode with which the page begins. It is played once. */
  resumeTarget?: Signal<SeriesResumeTarget | null | undefined>;
}

/** Plays the episodes of a series one after the other. To be made where a component may inject. */
export class SeriesPlayback {
  private readonly notices = inject(NoticesService);
  private readonly externalPlayers = inject(PORTAL_EXTERNAL_PLAYBACK);
  private readonly logger = createLogger('SeriesPlayback');
  private readonly series = computed(() => this.options.series(), { equal: hasSameContent });
  private readonly starts = createLatestRequestTracker();
  /** Of the episode whose address is being found out. */
  private readonly startingId = signal<number | null>(null);
  private resumedTarget?: string;

  readonly player: EpisodePlayer;
  readonly playingEpisodeId = computed(() => this.player.playback()?.contentInfo?.contentXtreamId ?? null);
  private readonly context = computed(() =>
    findEpisodeContext({
      episodesBySeason: this.options.episodes(),
      currentEpisodeId: this.playingEpisodeId(),
      fallbackSeasonNumber: this.player.playback()?.contentInfo?.seasonNumber,
      fallbackEpisodeNumber: this.player.playback()?.contentInfo?.episodeNumber,
    }),
  );
  readonly episodeMetadata = computed(() => buildEpisodeMetadata(this.context()));
  readonly navigation = computed(() => buildSeriesNavigationState(this.context()));
  readonly upNext = computed(() =>
    buildUpNextEpisodes({
      episodesBySeason: this.options.episodes(),
      currentEpisodeId: this.playingEpisodeId(),
      playbackPositions: this.options.positions.all(),
    }),
  );

  /** What mpv or VLC has of this series. */
  private readonly externalSession = computed(() => {
    const session = this.externalPlayers.activeSession();
    const { contentType, playlistId, seriesXtreamId } = session?.contentInfo ?? {};
    const series = this.series();
    const isOfSeries =
      contentType === 'episode' && playlistId === series?.playlistId && seriesXtreamId === series?.seriesId;
    return isOfSeries && isExternalSessionActive(session) ? session : null;
  });
  readonly openingEpisodeId = computed(() => {
    const session = this.externalSession();
    const launching = session?.status === 'launching' ? session.contentInfo?.contentXtreamId : null;
    return this.startingId() ?? launching ?? null;
  });
  /** In mpv or VLC. */
  readonly activeEpisodeId = computed(() => {
    const session = this.externalSession();
    return session?.status === 'launching' ? null : (session?.contentInfo?.contentXtreamId ?? null);
  });

  /** Null until it is known where the series was left. */
  readonly quickStart = computed(() => {
    const { episodes, positions } = this.options;
    return positions.isLoaded()
      ? resolveSeriesQuickStart({ seasons: episodes(), playbackPositions: positions.all() })
      : null;
  });

  constructor(private readonly options: SeriesPlaybackOptions) {
    this.player = new EpisodePlayer(options.positions);
    effect(() => {
      this.series();
      untracked(() => this.close());
    });
    effect(() => this.resume());
  }

  /** An episode goes on where it was left; one that was watched begins anew. */
  async play(episode: XtreamEpisode): Promise<void> {
    const start = this.starts.start();
    const id = Number(episode.id);
    this.startingId.set(id);
    try {
      const playback = await this.options.resolve(episode);
      if (!this.starts.isLatest(start)) return;
      if (!playback) throw new Error('There is no address for this episode');
      const position = this.options.positions.get(id);
      const startTime = isPositionWatched(position) ? undefined : position?.positionSeconds;
      await this.player.start({ ...playback, startTime });
    } catch (error) {
      if (!this.starts.isLatest(start)) return;
      this.logger.error('Failed to start an episode:', error);
      this.notices.show('PORTALS.PLAYBACK_ERROR', { error: true });
    } finally {
      if (this.starts.isLatest(start)) this.startingId.set(null);
    }
  }

  playNeighbour(which: 'previous' | 'next'): void {
    const episode = this.context()?.[which];
    if (episode) void this.play(episode);
  }

  /** Goes on by itself until the end of the season. */
  handleEnd(): void {
    this.player.saveProgress();
    if (this.navigation()?.autoplayEnabled) this.playNeighbour('next');
  }

  /** Also drops an episode that is about to start. */
  close(): void {
    this.starts.start();
    this.startingId.set(null);
    this.player.close();
  }

  private resume(): void {
    const { resumeTarget, positions, episodes } = this.options;
    const target = resumeTarget?.();
    const series = this.series();
    if (!target || !series || target.seriesXtreamId !== series.seriesId || !positions.isLoaded()) return;
    const key = JSON.stringify([series.playlistId, target]);
    const all = Object.values(episodes()).flat();
    const episode =
      all.find(({ id }) => Number(id) === target.contentXtreamId) ??
      all.find(
        ({ season, episode_num }) =>
          Number(season) === target.seasonNumber && Number(episode_num) === target.episodeNumber,
      );
    if (!episode || key === this.resumedTarget) return;
    this.resumedTarget = key;
    untracked(() => void this.play(episode));
  }
}
