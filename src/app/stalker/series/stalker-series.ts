import { computed, inject, linkedSignal, type Signal, signal } from '@angular/core';
import type { EpisodeIdentityScope } from '~common/downloads/download';
import type { ResolvedPlayback } from '~common/playback-records';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { firstSeasonTitle } from '~common/text/seasons';
import { createLogger } from '~/core/logging/logger';
import { hasSameContent } from '~/core/same-content';
import { seriesStatusKey, viewPortalTitle } from '~/library/metadata/vod-details';
import type { SeasonLoadState } from '~/player/episodes/episode-panel-seasons';
import type { ShownTitle } from '~/portal/details/title-view.component';
import type { PlaybackUse } from '~/portal/film/shown-film';
import { createSeasonMetadata } from '~/portal/series/season-metadata';
import type { SeriesKey } from '~/portal/series/series-positions';
import type { SeasonLoading, ShownSeries } from '~/portal/series/shown-series';
import { StalkerStore } from '../catalog/stalker.store';
import type { StalkerRow } from '../items/stalker-catalog-items';
import {
  buildStalkerSeriesGroups,
  mapEmbeddedSeriesEpisodes,
  mapStalkerSeasonEpisodes,
} from '../items/stalker-episodes';
import type { StalkerEpisode, StalkerSeason } from '../items/stalker-records';
import { mapStalkerVodSeasons, stalkerSeasonKey } from '../items/stalker-seasons';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import { stalkerSeriesMode, toSeriesId } from './series-mode';

/** A season whose episodes somebody has asked for. */
type RequestedSeason = { state: 'loading' | 'failed' } | { state: 'loaded'; rows: readonly StalkerRow[] };

/** The series that is selected in the `StalkerStore`, in whichever way its portal keeps the episodes. */
export class StalkerSeries implements ShownSeries {
  private readonly store = inject(StalkerStore);
  private readonly logger = createLogger('StalkerSeries');

  readonly item = this.store.selectedItem;
  private readonly mode = computed(() => {
    const item = this.item();
    return item && stalkerSeriesMode(this.store.selectedContentType(), item);
  });
  readonly episodeScope = computed((): EpisodeIdentityScope | undefined => {
    const mode = this.mode();
    return mode ? `stalker-${mode}` : undefined;
  });
  /** Names the series for positions, also while details are added to it. */
  readonly key = computed(
    (): SeriesKey | null => {
      const [playlistId, seriesId] = [this.store.playlistId(), toSeriesId(this.item()?.id)];
      return playlistId && seriesId > 0 ? { playlistId, seriesId } : null;
    },
    { equal: hasSameContent },
  );

  readonly view = computed((): ShownTitle => {
    const item = this.item();
    if (!item) return { title: '' };
    return {
      ...viewPortalTitle(item.info),
      source: { portal: 'stalker', playlistId: this.store.playlistId() ?? '' },
      title: item.info.name,
      statusKey: seriesStatusKey(item.info.tmdb_status),
    };
  });
  /** The page begins with what the list knew of the series. */
  readonly isLoading = computed(() => !this.item());
  readonly errorMessage = signal(undefined).asReadonly();

  /** May name the season, where the portal has only one. */
  private readonly seasonTitle = computed(() => {
    const { name, o_name } = this.item()?.info ?? {};
    return firstSeasonTitle(name, o_name) ?? undefined;
  });
  private readonly poster = computed(() => this.item()?.info.movie_image ?? '');

  private readonly lazySeasons = computed((): readonly StalkerSeason[] =>
    this.mode() === 'lazy-vod'
      ? mapStalkerVodSeasons(this.store.getVodSeriesSeasonsResource(), this.seasonTitle())
      : [],
  );
  private readonly requested = linkedSignal<readonly StalkerSeason[], ReadonlyMap<string, RequestedSeason>>({
    source: this.lazySeasons,
    computation: () => new Map(),
  });
  private readonly pending = new WeakMap<StalkerSeason, Promise<boolean>>();

  /** As the portal names them. */
  readonly providedEpisodes = computed((): Record<string, StalkerEpisode[]> => {
    const item = this.item();
    if (!item) return {};
    if (this.mode() === 'lazy-vod') {
      const seasons = this.lazySeasons().map((season) => {
        const requested = this.requested().get(stalkerSeasonKey(season));
        return { ...season, rows: requested?.state === 'loaded' ? requested.rows : [] };
      });
      const parentSeriesId = String(toSeriesId(item.id));
      return mapStalkerSeasonEpisodes(seasons, { parentSeriesId, fallbackPoster: this.poster() });
    }
    const isEmbedded = this.mode() === 'embedded-vod';
    const groups = buildStalkerSeriesGroups(
      isEmbedded ? item : null,
      isEmbedded ? [] : this.store.getSerialSeasonsResource(),
    );
    return mapEmbeddedSeriesEpisodes(groups, this.poster(), this.seasonTitle());
  });

  readonly selectedSeason = signal<string | undefined>(undefined);
  private readonly metadata = createSeasonMetadata({
    tmdbId: () => this.item()?.info.tmdb_id,
    title: this.seasonTitle,
    episodes: this.providedEpisodes as Signal<Record<string, XtreamEpisode[]>>,
    selectedSeason: this.selectedSeason,
  });
  readonly episodes = this.metadata.episodes;
  readonly seasonDescriptions = this.metadata.overviews;
  readonly seasonPosters = this.metadata.posters;

  readonly loading: SeasonLoading = {
    states: computed(() =>
      Object.fromEntries(
        this.lazySeasons().map((season): [string, SeasonLoadState] => {
          const key = stalkerSeasonKey(season);
          const state = this.requested().get(key)?.state ?? 'unloaded';
          return [key, state === 'failed' ? 'unloaded' : state];
        }),
      ),
    ),
    panelState: computed(() => {
      if (this.store.isSerialSeasonsLoading() || this.store.isVodSeriesSeasonsLoading()) return 'loading';
      if (this.store.seasonsError()) return 'failed';
      const isLazy = this.lazySeasons().length > 0;
      // A season is asked for as soon as it is chosen.
      const state = isLazy
        ? (this.requested().get(this.selectedSeason() ?? '')?.state ?? 'loading')
        : 'loaded';
      return state === 'loaded' ? 'ready' : state;
    }),
    load: (key, options) => this.loadSeason(key, options),
    retry: () => {
      if (this.store.seasonsError()) void this.store.reloadSeasons();
      else void this.loadSeason(this.selectedSeason() ?? '');
    },
  };

  reload(): void {
    void this.store.reloadSeasons();
  }

  /** Rejects with the portal's reason when there is no stream. */
  async getPlayback(given: XtreamEpisode, use?: PlaybackUse): Promise<ResolvedPlayback | null> {
    const item = this.item();
    if (!item) return null;
    const { id, episode_num, season, originalId, originalCmd } = given as StalkerEpisode;
    const playback = await this.store.resolveVodPlayback({
      item,
      cmd: originalId ? `/media/file_${originalId}.mpg` : originalCmd,
      episode: { number: episode_num, key: Number(id) },
      use,
    });
    const title = toTrimmedString(given.title) || `Episode ${episode_num}`;
    return {
      ...playback,
      title: `${item.info.name} - ${title}`,
      ...(playback.contentInfo && {
        contentInfo: { ...playback.contentInfo, seasonNumber: season, episodeNumber: episode_num },
      }),
    };
  }

  /** Those who ask for the same season at the same time wait for the same answer. */
  private loadSeason(key: string, options?: StalkerRequestOptions): Promise<boolean> {
    const season = this.lazySeasons().find((one) => stalkerSeasonKey(one) === key);
    if (!season || this.requested().get(key)?.state === 'loaded')
      return Promise.resolve(season !== undefined);
    const pending = this.pending.get(season);
    if (pending) return pending;
    const loading = this.readSeason(season, key, options).finally(() => this.pending.delete(season));
    this.pending.set(season, loading);
    return loading;
  }

  private async readSeason(
    season: StalkerSeason,
    key: string,
    options?: StalkerRequestOptions,
  ): Promise<boolean> {
    const note = (requested: RequestedSeason): boolean => {
      const isShown = this.lazySeasons().includes(season);
      if (isShown) this.requested.update((all) => new Map(all).set(key, requested));
      return isShown && requested.state === 'loaded';
    };
    note({ state: 'loading' });
    try {
      const seriesId = toTrimmedString(season.video_id) || String(toSeriesId(this.item()?.id));
      const rows = await this.store.fetchVodSeriesEpisodes(seriesId, String(season.id), options);
      return note({ state: 'loaded', rows });
    } catch (error) {
      this.logger.error('Failed to load episodes', error);
      return note({ state: 'failed' });
    }
  }
}
