/*
 * Gathers the state of one film's page as signals, from two sources that may arrive in either
 * order: the row of the catalogue and the provider's details, which are enriched by the metadata
 * service. The row alone is enough to begin the page, so a slow or failed details request delays
 * or empties it only where no row is known. The view merges both sources, and getPlayback looks
 * for the film's file before it asks the store for something to play. The fields inject services,
 * so an instance has to be created in an injection context.
 */
import { computed, inject, resource, type Signal } from '@angular/core';
import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaybackContentInfo } from '~common/players/player-records';
import { isTold } from '~common/portals/fields';
import type { XtreamVodDetails, XtreamVodInfo, XtreamVodStream } from '~common/portals/xtream-answers';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { firstText } from '~common/text/loose-values';
import { yearFromReleaseOrTitle } from '~common/text/years';
import { injectTranslator } from '~/core/locale/translator';
import { mergeTmdbMovieDetails } from '~/library/metadata/merge-title-details';
import { viewXtreamFilm } from '~/library/metadata/vod-details';
import { extractDeclaredAudioCodec } from '~/player/playback/declared-audio-codec';
import { buildPlaybackSessionKey } from '~/player/playback/playback-session-key';
import { XtreamApiService } from '~/playlists/xtream/xtream-api.service';
import type { ShownTitle } from '~/portal/details/title-view.component';
import type { ShownFilm } from '~/portal/film/shown-film';
import { XtreamCatalogueTitle } from '../details/catalogue-title';
import { createXtreamTitleDetails } from '../details/title-details';
import { findFilmFile } from '../film-file';
import { ratingOf } from '../store/catalog-list';
import type { XtreamStore } from '../store/xtream.store';
import { buildVodFallbackView } from './vod-fallback-view';

/**
 * Derived from the store's method, so a change of its parameter shows up here at compile time.
 */
type CatalogueFilm = Parameters<XtreamStore['getMoviePlayback']>[0];

/** Some providers take half a minute for the details of a film that would play at once. */
const PATIENCE_MS = 3000;

/**
 * One told field of these is enough for info to count. Names, the TMDB id and the audio data are
 * not among them, so an answer with nothing else is treated as having no info. The const tuples
 * keep the literal names, which lets the info be indexed by them.
 */
const DETAIL_FIELDS = [
  ...(['description', 'plot', 'movie_image', 'cover_big', 'genre', 'releasedate'] as const),
  ...(['duration', 'duration_secs', 'country', 'director', 'actors', 'cast', 'youtube_trailer'] as const),
  ...(['rating_imdb', 'rating_kinopoisk', 'backdrop_path'] as const),
];

/** The film that an address names: what its provider, its catalogue and the metadata service know of it. */
export class XtreamMovie extends XtreamCatalogueTitle<'movie'> implements ShownFilm {
  private readonly api = inject(XtreamApiService);
  private readonly translate = injectTranslator();

  /**
   * Has to stand before the fields that read from it, as they are initialised in order. The
   * callbacks read the id and the catalogue row when they are called, not when they are passed.
   */
  private readonly loaded = createXtreamTitleDetails<XtreamVodDetails, XtreamVodInfo>({
    xtreamId: () => this.xtreamId(),
    otherName: ({ movie_data }) => firstText(movie_data?.name, this.catalogItem()?.title),
    ask: (credentials, vodId) => this.api.getVodInfo(credentials, vodId, { suppressErrorLog: true }),
    enrich: async (info, metadata) => {
      // The year narrows the search; it comes from the release date or, failing that, from the
      // name. Without a match the empty result is returned as it is, and nothing is merged.
      const found = await metadata.enrichMovie({
        tmdbId: info.tmdb_id,
        title: info.name,
        originalTitle: info.o_name,
        year: yearFromReleaseOrTitle(info.releasedate, info.name),
      });
      return found && mergeTmdbMovieDetails(info, found);
    },
  });
  readonly details = this.loaded.details;
  /** Why the provider gave none. The film plays without them too. */
  readonly missingReason = this.loaded.errorMessage;
  /** By then the page begins with what the catalogue knows. */
  private readonly patience = resource({
    // The id is a parameter so that another film starts the wait anew: the resource then loses its
    // value until its own 3000 ms have passed. A timer of the film before may still fire, but the
    // resource ignores its result.
    params: () => ({ vodId: this.xtreamId() }),
    loader: () => new Promise((resolve) => setTimeout(() => resolve(true), PATIENCE_MS)),
  });
  /**
   * With a catalogue row, loading ends at the first of three events: details, a failure, or the
   * end of the wait. Without a row only details end it, so a failure has to be read from
   * errorMessage.
   */
  readonly isLoading = computed(
    () => !this.details() && !(this.catalogItem() && (this.missingReason() || this.patience.hasValue())),
  );
  /**
   * With a catalogue row a failure is no error of the page; it becomes the note of the view
   * instead.
   */
  readonly errorMessage = computed(() => (this.catalogItem() ? undefined : this.missingReason()));

  /** Names it for players and positions. */
  readonly contentInfo = computed((): PlaybackContentInfo | null => {
    const key = this.key();
    return key && { playlistId: key.playlistId, contentXtreamId: key.xtreamId, contentType: 'vod' };
  });

  /**
   * Without a key it still builds one, from an empty source and the content id 0, so readers need
   * no null check.
   */
  readonly sessionKey = computed(() => {
    const { playlistId: sourceId = '', xtreamId: contentId = 0 } = this.key() ?? {};
    return buildPlaybackSessionKey({ kind: 'vod', sourceId, contentId });
  });

  readonly category = computed(() => {
    // The row's own category wins over the one in the address. An address that holds no number
    // gives NaN, which equals no id, so the category is then undefined.
    const id = Number(this.catalogItem()?.category_id ?? this.categoryId());
    return this.store.vodCategories().find((category) => category.id === id);
  });
  /** Null when the provider has nothing to say but the name. */
  readonly info = computed(() => {
    const info = this.details()?.info;
    return info && DETAIL_FIELDS.some((field) => isTold(info[field])) ? info : null;
  });
  /**
   * NaN, not 0, when there is no info or it lacks the field, because Number(undefined) is NaN.
   */
  readonly durationSeconds = computed(() => Number(this.info()?.duration_secs));
  readonly view = computed((): ShownTitle => {
    const { info, movie_data } = this.details() ?? {};
    const entry = this.catalogItem();
    const view = viewXtreamFilm({ info, movie_data });
    const named = info?.name ?? movie_data?.name;
    // A film that nobody names still gets a title: for id 42 it is "VOD 42".
    const title = firstText(named, entry?.title, entry?.name) || `VOD ${this.xtreamId()}`;
    // The order of the spreads matters: later keys replace those of the provider's view, and the
    // fallback comes last so that it wins. It is added only once details or a failure are there,
    // or its note would show while the provider is still answering. Spreading false or undefined
    // adds nothing.
    return {
      ...view,
      source: { portal: 'xtream', playlistId: this.store.playlistId() ?? '' },
      title,
      posterUrl: view.posterUrl ?? (entry?.poster_url || null),
      rating: ratingOf({ ...entry, info } as XtreamContentRow),
      ...((this.details() || this.missingReason()) && !this.info() && this.viewWithoutInfo(title)),
    };
  });

  constructor(vodId: Signal<number>, categoryId: Signal<string>) {
    super('movie', vodId, categoryId);
  }

  /**
   * Asks for the details only. The wait depends on the id alone and is not restarted, so once it
   * has passed, a page with a catalogue row does not go back to loading.
   */
  reload(): void {
    this.loaded.reload();
  }

  /** Null when there is no way to play it. */
  async getPlayback(): Promise<ResolvedPlayback | null> {
    const film = this.entry();
    // Read before the first await, like the film itself, so that both belong to the same title
    // even if the address changes meanwhile.
    const declaredAudioCodec = extractDeclaredAudioCodec(this.info()?.audio);
    // The candidates go from the richest to the poorest; the last holds nothing but the id. The
    // category search is passed as a function, so its requests start only if it is called.
    const file = await findFilmFile(
      [this.details(), this.catalogItem() as XtreamVodStream | undefined, { stream_id: film.xtream_id }],
      () => this.findInCategory(film),
    );
    const playback = await this.store.getMoviePlayback(film, file);
    return playback && { ...playback, declaredAudioCodec };
  }

  private viewWithoutInfo(title: string): Partial<ShownTitle> {
    const view = buildVodFallbackView({
      vodId: this.xtreamId(),
      title,
      details: this.details() ?? {},
      catalogItem: this.catalogItem(),
      categoryName: this.category()?.name,
    });
    return { ...view, note: this.missingReason() ?? this.translate('XTREAM.DETAIL_FALLBACK.NOTE') };
  }

  private async findInCategory(film: CatalogueFilm): Promise<XtreamVodStream | null> {
    // Gives null without a request for the file when there are no credentials or the place is not
    // one of an Xtream provider. The category is compared with undefined, so an id of 0 would
    // still be asked for.
    const credentials = this.store.credentials();
    const place = await this.store.placeOf(film);
    const categoryId = place.source === 'xtream' ? place.providerCategoryId : undefined;
    if (!credentials || categoryId === undefined) return null;
    return this.api.getVodStream(credentials, film.xtream_id, categoryId, { suppressErrorLog: true });
  }
}
