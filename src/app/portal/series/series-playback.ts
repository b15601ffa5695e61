/*
 * Decides which episode of a series plays, where it begins and what follows it. A start asks
 * `resolve` for the address, reads the stored position and hands both to the EpisodePlayer;
 * signals derived from its playback then give the neighbours, the list of what is next and the
 * main button. Starts share one request tracker, so a later start or a close makes earlier answers
 * void. Effects close the player when the series changes, resume the episode the page was opened
 * for, and load the season behind the playing one. Positions and season loading come from outside
 * and are shared with the page.
 */
import { computed, effect, inject, type Signal, signal, untracked } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { showPlaybackFailure } from '~/core/portals/playback-failure';
import { hasSameContent } from '~/core/same-content';
import { PORTAL_EXTERNAL_PLAYBACK } from '~/library/portal-tokens';
import { isExternalSessionActive } from '~/library/positions/playback-start';
import { isPositionWatched } from '~/library/positions/position-progress';
import { resolveSeriesQuickStart } from '~/library/positions/series-quick-start';
import {
  buildEpisodeMetadata,
  buildSeriesNavigationState,
  findEpisodeContext,
} from '~/player/episodes/episode-context';
import { orderSeasonKeys } from '~/player/episodes/series-episodes';
import { buildUpNextEpisodes } from '~/player/episodes/up-next-episodes';
import {
  buildSeriesWatchToggle,
  type EpisodeWatchToggle,
  type SeriesWatchToggle,
} from '../seasons/watch-toggles';
import { RESUME_TARGET } from '../resume-target';
import { EpisodePlayer } from './episode-player';
import { quickStartAcrossSeasons } from './quick-start';
import type { SeriesKey, SeriesPositions } from './series-positions';
import type { SeasonLoading } from './shown-series';

interface SeriesPlaybackOptions {
  /** The one on the page. What plays on the page ends with it. */
  series: Signal<SeriesKey | null>;
  episodes: Signal<Record<string, XtreamEpisode[]>>;
  /** Absent where all episodes come with the series. */
  loading?: SeasonLoading;
  positions: SeriesPositions;
  /** Null when there is no address for the episode. */
  resolve: (episode: XtreamEpisode) => Promise<ResolvedPlayback | null>;
}

/**
 * A load that fails can change the season states, which runs the resuming effect again. The limit
 * ends that circle.
 */
const MOST_RESUME_LOADS = 2;

/** Plays the episodes of a series one after the other. To be made where a component may inject. */
export class SeriesPlayback {
  private readonly notices = inject(NoticesService);
  private readonly externalPlayers = inject(PORTAL_EXTERNAL_PLAYBACK);
  private readonly logger = createLogger('SeriesPlayback');
  /**
   * Compared by content, so a new object for the same series does not close what is playing.
   */
  readonly series = computed(() => this.options.series(), { equal: hasSameContent });
  private readonly starts = createLatestRequestTracker();
  /** Of the episode whose address is being found out. */
  private readonly startingId = signal<number | null>(null);
  private readonly resumeTarget = inject(RESUME_TARGET);
  /** It is played once. */
  private resumedTarget?: string;
  /** How often the season of a target was asked for. */
  private readonly resumeLoads = new Map<string, number>();

  readonly positions: SeriesPositions;
  readonly player: EpisodePlayer;
  readonly playingEpisodeId = computed(() => this.player.playback()?.contentInfo?.contentXtreamId ?? null);
  /**
   * The season and episode numbers of the playback serve as a fallback to the id when the episode
   * is looked up.
   */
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
    // Without a session the content type is undefined, so two missing ids can't pass for a match.
    const isOfSeries =
      contentType === 'episode' && playlistId === series?.playlistId && seriesXtreamId === series?.seriesId;
    return isOfSeries && isExternalSessionActive(session) ? session : null;
  });
  /**
   * An address being found out goes before an external player that is launching.
   */
  readonly openingEpisodeId = computed(() => {
    const session = this.externalSession();
    const launching = session?.status === 'launching' ? session.contentInfo?.contentXtreamId : null;
    return this.startingId() ?? launching ?? null;
  });
  /** In mpv or VLC. */
  readonly activeEpisodeId = computed(() => {
    // While launching, the episode counts as opening and not as active, so one session never gives
    // both.
    const session = this.externalSession();
    return session?.status === 'launching' ? null : (session?.contentInfo?.contentXtreamId ?? null);
  });

  /**
   * Without `loading` there are no states, and so no season counts as missing.
   */
  private readonly seasonStates = computed(() => this.options.loading?.states() ?? {});
  readonly hasUnloadedSeasons = computed(() => this.missingSeasons().length > 0);

  /** Null until it is known where the series was left. */
  readonly quickStart = computed(() => {
    const { episodes, positions } = this.options;
    if (!positions.isLoaded()) return null;
    const known = resolveSeriesQuickStart({ seasons: episodes(), playbackPositions: positions.all() });
    return quickStartAcrossSeasons(known, episodes(), this.seasonStates());
  });

  constructor(private readonly options: SeriesPlaybackOptions) {
    this.positions = options.positions;
    this.player = new EpisodePlayer(options.positions);
    // Only the series is tracked; signals read while closing must not trigger another close.
    effect(() => {
      this.series();
      untracked(() => this.close());
    });
    // Runs again when the target, positions, episodes or season states change, so a target can
    // wait for them.
    effect(() => this.resume());
    // What comes next is listed across seasons.
    effect(() => {
      // Tracks the playing id alone, so a change of episodes or states does not ask for the season
      // again.
      if (this.playingEpisodeId() !== null) untracked(() => this.loadNextSeason());
    });
  }

  /** An episode goes on where it was left; one that was watched begins anew. */
  async play(episode: XtreamEpisode): Promise<void> {
    const start = this.starts.start();
    const id = Number(episode.id);
    this.startingId.set(id);
    try {
      const playback = await this.options.resolve(episode);
      if (!this.starts.isLatest(start)) return;
      if (!playback) throw new Error('nothing_to_play');
      // Read after the address has arrived, so progress stored in the meantime counts. Left at 60
      // of 100 it starts at 60; watched to the end it gets no start time.
      const position = this.options.positions.get(id);
      const startTime = isPositionWatched(position) ? undefined : position?.positionSeconds;
      await this.player.play({ ...playback, startTime });
    } catch (error) {
      // The error of a start that was overtaken concerns nobody any more.
      if (!this.starts.isLatest(start)) return;
      this.logger.error('Failed to start an episode:', error);
      showPlaybackFailure(this.notices, error);
    } finally {
      // An older start must not wipe the id that a newer one has set.
      if (this.starts.isLatest(start)) this.startingId.set(null);
    }
  }

  /** Plays what the main button says, of a season that may have to be loaded first. */
  async playQuickStart(): Promise<void> {
    const start = this.starts.start();
    const loaded = new Set<string>();
    // The button is read again after each load. With seasons 1 and 2 unloaded, season 1 is loaded
    // first; if it turns out empty, the button names season 2 and the loop goes on. It ends when
    // there is nothing to play or the season is already loading.
    for (let next = this.quickStart(); next && !next.disabled; next = this.quickStart()) {
      if (next.episode) return this.play(next.episode);
      const key = next.seasonKey ?? '';
      // The season may turn out to be empty, or watched to its end.
      if (loaded.has(key)) return;
      loaded.add(key);
      const isThere = await this.options.loading?.load(key);
      // Another start or a close during the load wins, and then a failed load isn't reported
      // either.
      if (!this.starts.isLatest(start)) return;
      if (!isThere) return this.notices.show('PORTALS.EPISODES_LOAD_FAILED', { error: true });
    }
  }

  /** Also the episodes of seasons that are not loaded yet. */
  markSeries(toggle: SeriesWatchToggle): Promise<void> {
    // With seasons missing, the toggle's own requests are incomplete, so they are worked out again
    // once everything is loaded.
    const complete = this.hasUnloadedSeasons() ? () => this.completeMarks(toggle) : undefined;
    return this.positions.markEpisodes(toggle, 'series', complete);
  }

  /** The same episode at a new address. */
  async renew({ startTime, contentInfo }: ResolvedPlayback): Promise<ResolvedPlayback> {
    const all = Object.values(this.options.episodes()).flat();
    const episode = all.find(({ id }) => Number(id) === contentInfo?.contentXtreamId);
    const playback = episode && (await this.options.resolve(episode));
    if (!playback) throw new Error('nothing_to_play');
    // Keeps the start time that was handed in, not the stored position. An unknown episode or a
    // missing address throws, which the caller has to handle.
    return { ...playback, startTime };
  }

  playNeighbour(which: 'previous' | 'next'): void {
    const episode = this.context()?.[which];
    if (episode) void this.play(episode);
  }

  /** Goes on by itself until the end of the season. */
  handleEnd(): void {
    // Has to come first, as the next episode takes the place of the playback whose progress is
    // stored.
    this.player.saveProgress();
    if (this.navigation()?.autoplayEnabled) this.playNeighbour('next');
  }

  /** Also drops an episode that is about to start. */
  close(): void {
    // Taking a number without using it outdates any start still under way. That start then no
    // longer resets its id, so it is done here.
    this.starts.start();
    this.startingId.set(null);
    this.player.close();
  }

  private resume(): void {
    const { positions, episodes } = this.options;
    const target = this.resumeTarget();
    const series = this.series();
    if (
      !target ||
      target === 'film' ||
      !series ||
      target.seriesXtreamId !== series.seriesId ||
      !positions.isLoaded()
    )
      return;
    // Made from the content, so an equal target in a new object is not played twice, while the
    // same one in another playlist is.
    const key = JSON.stringify([series.playlistId, target]);
    if (key === this.resumedTarget) return;
    const all = Object.values(episodes()).flat();
    // The id goes first; season and number help where the provider's ids have changed.
    const episode =
      all.find(({ id }) => Number(id) === target.contentXtreamId) ??
      all.find(
        ({ season, episode_num }) =>
          Number(season) === target.seasonNumber && Number(episode_num) === target.episodeNumber,
      );
    if (episode) {
      // Noted before playing, so a start that fails is not repeated by the effect.
      this.resumedTarget = key;
      untracked(() => void this.play(episode));
      return;
    }
    const season = this.missingSeasons().find((season) => Number(season) === target.seasonNumber);
    // A season that is loading is left alone; the effect runs again when its state changes.
    if (season === undefined || this.seasonStates()[season] === 'loading') return;
    // Counted for each target: tries 0 and 1 load the season, later ones do nothing.
    const tries = this.resumeLoads.get(key) ?? 0;
    this.resumeLoads.set(key, tries + 1);
    if (tries < MOST_RESUME_LOADS) untracked(() => void this.options.loading?.load(season));
  }

  private missingSeasons(): string[] {
    const states = this.seasonStates();
    return Object.keys(states).filter((key) => states[key] !== 'loaded');
  }

  private loadNextSeason(): void {
    const keys = orderSeasonKeys(Object.keys(this.options.episodes()));
    // In season 1 of 1 and 2 this gives 2, and behind the last season undefined, which is never
    // missing. Without a context the index would be 0 and point to the first season, hence the
    // check below.
    const next = keys[keys.indexOf(this.context()?.seasonKey ?? '') + 1];
    if (this.context() && this.missingSeasons().includes(next))
      void this.options.loading?.load(next, { background: true });
  }

  private async completeMarks({ markWatched }: SeriesWatchToggle): Promise<EpisodeWatchToggle[]> {
    const series = this.series();
    // One season after the other, from a list taken before the first load changes the states.
    for (const season of orderSeasonKeys(this.missingSeasons())) {
      const isThere = await this.options.loading?.load(season);
      // When the user has gone to another series, an empty list keeps its episodes from being
      // marked.
      if (this.series() !== series || !series) return [];
      // Throwing here, before anything is stored, keeps the series from being marked in part.
      if (!isThere) throw new Error(`The episodes of season ${season} could not be loaded`);
    }
    // Episodes that play, run in an external player or are about to start are left out of the
    // marks. Read after the loads, as this may have changed meanwhile.
    const playing = [this.playingEpisodeId(), this.activeEpisodeId(), this.openingEpisodeId()];
    const toggle = buildSeriesWatchToggle({
      seriesId: series?.seriesId ?? 0,
      playlistId: series?.playlistId ?? '',
      markWatched,
      seasons: this.options.episodes(),
      isEpisodeWatched: ({ id }) => isPositionWatched(this.positions.get(Number(id))),
      excludedEpisodeIds: new Set(playing.filter((id) => id !== null)),
    });
    return toggle?.requests ?? [];
  }
}
