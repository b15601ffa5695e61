/*
 * Brings together what is known of one series: the provider's details, its catalogue entry and the
 * metadata service's additions. `loaded` asks the provider and enriches the answer; `view`, the
 * episodes and the season maps are computed from it and follow each change. The selected season is
 * the one piece of state that is set from outside, and it steers which season metadata is looked
 * up. Playback of an episode goes through the store and gets its title here.
 */
import { computed, inject, type Signal, signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import { readYear } from '~common/portals/fields';
import type { XtreamEpisode, XtreamSeriesDetails, XtreamSeriesInfo } from '~common/portals/xtream-answers';
import { firstText, toTrimmedString } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import { injectTranslator } from '~/core/locale/translator';
import { mergeTmdbSeriesDetails } from '~/library/metadata/merge-title-details';
import { keptDetails, seriesStatusKey } from '~/library/metadata/vod-details';
import { formatEpisodeCode } from '~/library/positions/series-quick-start';
import { extractDeclaredAudioCodec } from '~/player/playback/declared-audio-codec';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import type { ShownTitle } from '~/portal/details/title-view.component';
import { createSeasonMetadata } from '~/portal/series/season-metadata';
import type { ShownSeries } from '~/portal/series/shown-series';
import { XtreamCatalogueTitle } from '../details/catalogue-title';
import { createXtreamTitleDetails } from '../details/title-details';
import { buildSeasonDescriptionMap, buildSeasonPosterMap } from './series-seasons';

/** The series that an address names: what its provider, its catalogue and the metadata service know of it. */
export class XtreamSeries extends XtreamCatalogueTitle<'series'> implements ShownSeries {
  private readonly api = inject(XtreamApiService);
  private readonly translate = injectTranslator();

  /**
   * `ask` fetches the provider's answer and `enrich` adds to it. Both are given as functions, as
   * are the names, so that they read current values when they run.
   */
  private readonly loaded = createXtreamTitleDetails<XtreamSeriesDetails, XtreamSeriesInfo>({
    xtreamId: this.xtreamId,
    otherName: () => firstText(this.catalogItem()?.title),
    ask: async (credentials, id) =>
      withoutMetadataId(await this.api.getSeriesInfo(credentials, id, { suppressErrorLog: true })),
    enrich: async (info, metadata) => {
      const { name: title, releaseDate } = info;
      // Looks the series up by title and year, since its metadata id has been removed from the
      // answer in `ask`.
      const found = await metadata.enrichTv({ title, year: yearFromReleaseOrTitle(releaseDate, title) });
      // When nothing is found, that empty result is passed on and there is no merging.
      return found && mergeTmdbSeriesDetails(info, found);
    },
  });
  readonly isLoading = computed(() => !this.loaded.details());
  readonly errorMessage = this.loaded.errorMessage;

  /** Null when the provider has nothing to say. */
  readonly info = computed(() => this.loaded.details()?.info ?? null);

  /**
   * Usable before the details have come: title and poster then fall back to the catalogue entry,
   * and fields without such a fallback stay empty.
   */
  readonly view = computed((): ShownTitle => {
    const info = this.info();
    const entry = this.catalogItem();
    // An empty run time leaves `duration` empty too, instead of a phrase without a number. With
    // '45' the translation gets 45 as its minutes.
    const minutes = toTrimmedString(info?.episode_run_time);
    return {
      title: firstText(info?.name, entry?.title),
      source: { portal: 'xtream', playlistId: this.store.playlistId() ?? '' },
      description: firstText(info?.plot),
      posterUrl: firstText(info?.cover, entry?.poster_url),
      backdropUrl: firstText(info?.backdrop_path?.[0]),
      statusKey: seriesStatusKey(info?.tmdb_status),
      year: readYear(info?.releaseDate),
      duration: minutes && this.translate('PORTALS.MINUTES_PER_EPISODE', { minutes }),
      rating: info?.rating,
      genre: info?.genre,
      tmdbGenres: info?.tmdb_genres,
      tmdbCountries: info?.tmdb_countries,
      castKey: 'XTREAM.CAST',
      actors: info?.cast,
      tmdbCast: info?.tmdb_cast,
      director: info?.director,
      tmdbDirectors: info?.tmdb_directors,
      kept: keptDetails({ ...info, releasedate: info?.releaseDate }),
    };
  });

  /**
   * An empty record stands in until the details are there, so readers needn't check for null.
   */
  private readonly providedEpisodes = computed(() => this.loaded.details()?.episodes ?? {});
  /**
   * Undefined as long as no season has been chosen.
   */
  readonly selectedSeason = signal<string | undefined>(undefined);
  /**
   * The id is empty in the provider's own answer, so it can only come from enrichment; the title
   * is passed beside it.
   */
  private readonly metadata = createSeasonMetadata({
    tmdbId: () => this.info()?.tmdb_id,
    title: () => this.info()?.name,
    episodes: this.providedEpisodes,
    selectedSeason: this.selectedSeason,
  });
  /**
   * Taken from the season metadata and not straight from the provider, whose episodes are its
   * input.
   */
  readonly episodes = this.metadata.episodes;
  /**
   * Puts the service's texts and pictures beside the provider's seasons, under the names that the
   * two map builders read. They stand after the spread, so they replace fields of the same name.
   */
  private readonly seasons = computed((): XtreamSeriesInfo => ({
    ...this.loaded.details(),
    tmdb_season_overviews: this.metadata.overviews(),
    tmdb_season_posters: this.metadata.posters(),
  }));
  readonly seasonDescriptions = computed(() => buildSeasonDescriptionMap(this.seasons()));
  readonly seasonPosters = computed(() => buildSeasonPosterMap(this.seasons()));

  constructor(seriesId: Signal<number>, categoryId: Signal<string>) {
    // The field initialisers above run after this call, which is why they can already read what
    // the base class sets up, such as `xtreamId` and `store`.
    super('series', seriesId, categoryId);
  }

  reload(): void {
    this.loaded.reload();
  }

  /** Null when there is no way to play it. */
  async getPlayback(episode: XtreamEpisode): Promise<ResolvedPlayback | null> {
    // Read before the wait, so the title is made from the series that was asked for even if the
    // address changes meanwhile.
    const series = this.entry();
    const playback = await this.store.getEpisodePlayback(series, episode);
    // A null playback is returned as it is. Otherwise a copy is extended: an episode with a blank
    // title is named by the series title and its episode code, and the declared audio codec is
    // added.
    return (
      playback && {
        ...playback,
        title:
          toTrimmedString(episode.title) ||
          `${series.title} ${formatEpisodeCode(episode.season, episode.episode_num)}`,
        declaredAudioCodec: extractDeclaredAudioCodec(episode.info?.audio),
      }
    );
  }
}

/** Some servers name another series by it, whose seasons would then be shown. The service finds it by the title. */
function withoutMetadataId(answer: XtreamSeriesInfo): XtreamSeriesInfo {
  // Copies both levels and leaves the given answer unchanged; without `info` there is no id to
  // remove.
  return answer.info ? { ...answer, info: { ...answer.info, tmdb_id: undefined } } : answer;
}
