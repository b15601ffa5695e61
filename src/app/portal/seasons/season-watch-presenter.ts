import { computed, type Signal } from '@angular/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import {
  buildSeasonWatchToggle,
  buildSeriesWatchToggle,
  type SeasonWatchToggle,
  selectWatchEligibleEpisodes,
  type SeriesEpisodes,
  type SeriesWatchToggle,
} from './watch-toggles';

export interface SeasonWatchSources {
  seasons: Signal<SeriesEpisodes>;
  selectedSeason: Signal<string | undefined>;
  seriesId: Signal<number>;
  /** Without one nothing can be marked. */
  playlistId: Signal<string>;
  /** Whether the episodes of some seasons are not known yet. */
  hasUnloadedSeasons: Signal<boolean>;
  /** The page still carries out an earlier request. */
  isBusy: Signal<boolean>;
  /** Episodes that play or are about to. */
  playingEpisodeIds: Signal<ReadonlySet<number>>;
  isEpisodeWatched: (episode: XtreamEpisode) => boolean;
}

/** What "mark as watched" of a season and of the whole series would do, and the requests for it. */
export class SeasonWatchPresenter {
  private readonly sources: SeasonWatchSources;

  constructor(sources: SeasonWatchSources) {
    this.sources = sources;
  }

  private readonly seasonEpisodes = computed(
    () => this.sources.seasons()[this.sources.selectedSeason() ?? ''] ?? [],
  );
  private readonly loadedEpisodes = computed(() =>
    Object.values(this.sources.seasons()).flatMap((episodes) => episodes ?? []),
  );
  private readonly hasSeasons = computed(() => Object.keys(this.sources.seasons()).length > 0);

  readonly isSeasonWatched = computed(() => this.areWatched(this.seasonEpisodes()));
  /** How many episodes the button of the season changes. */
  readonly seasonCount = computed(() => this.countOf(this.seasonEpisodes(), this.isSeasonWatched()));
  readonly canMarkSeason = computed(
    () => this.sources.playlistId() !== '' && this.seasonEpisodes().length > 0,
  );

  readonly isSeriesCountKnown = computed(() => !this.sources.hasUnloadedSeasons());
  readonly isSeriesWatched = computed(
    () => this.isSeriesCountKnown() && this.areWatched(this.loadedEpisodes()),
  );
  readonly seriesCount = computed(() => this.countOf(this.loadedEpisodes(), this.isSeriesWatched()));
  readonly canMarkSeries = computed(
    () =>
      this.sources.playlistId() !== '' &&
      this.hasSeasons() &&
      (this.loadedEpisodes().length > 0 || this.sources.hasUnloadedSeasons()),
  );
  readonly isSeriesDisabled = computed(
    () => this.sources.isBusy() || (this.seriesCount() === 0 && this.isSeriesCountKnown()),
  );

  /** Null when there is nothing to do, or not now. */
  seasonToggle(): SeasonWatchToggle | null {
    const seasonKey = this.sources.selectedSeason();
    if (seasonKey === undefined || !this.canMarkSeason() || this.sources.isBusy()) return null;
    return buildSeasonWatchToggle({ episodes: this.seasonEpisodes(), seasonKey, ...this.common() });
  }

  seriesToggle(): SeriesWatchToggle | null {
    if (!this.canMarkSeries() || this.sources.isBusy()) return null;
    const markWatched = !this.isSeriesWatched();
    const toggle = buildSeriesWatchToggle({ seasons: this.sources.seasons(), markWatched, ...this.common() });
    // The page loads the other seasons and marks them.
    return toggle ?? (this.sources.hasUnloadedSeasons() ? { markWatched, requests: [] } : null);
  }

  private common() {
    const { seriesId, playlistId, playingEpisodeIds, isEpisodeWatched } = this.sources;
    return {
      seriesId: seriesId(),
      playlistId: playlistId(),
      excludedEpisodeIds: playingEpisodeIds(),
      isEpisodeWatched,
    };
  }

  private areWatched(episodes: readonly XtreamEpisode[]): boolean {
    return episodes.length > 0 && episodes.every((episode) => this.sources.isEpisodeWatched(episode));
  }

  private countOf(episodes: readonly XtreamEpisode[], areWatched: boolean): number {
    if (areWatched) return episodes.length;
    const { isEpisodeWatched, playingEpisodeIds } = this.sources;
    return selectWatchEligibleEpisodes(episodes, isEpisodeWatched, playingEpisodeIds()).length;
  }
}
