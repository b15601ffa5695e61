/*
 * Looks up films, series, seasons and people at TMDB, and answers with null or a shorter list when
 * a lookup fails or the service is off. The public methods do their work inside orNull, which
 * checks the setting and turns a failure into a logged warning, so the private methods may throw.
 * For a title, the provider's id is tried first and checked against the names, then a search by
 * name, then the titles' other names. Most answers go through the shared cache, keyed by language
 * where the language matters; misses and discoveries are held in memory by the service itself.
 */
import { computed, inject, Injectable } from '@angular/core';
import { toPositiveIdString } from '~common/text/loose-values';
import { normalizeTitle } from '~common/text/title-forms';
import { yearsWithinOne } from '~common/text/years';
import { createLogger } from '~/core/logging/logger';
import { SettingsStore } from '~/core/settings/settings.store';
import { lacksTexts, withTextsOf } from './merge-episodes';
import { TmdbApiService, TmdbRequestError } from './tmdb-api.service';
import { TmdbCacheService } from './tmdb-cache.service';
import {
  type DiscoverFacets,
  type DiscoveredTitle,
  toDiscoveredTitles,
  toTrendingTitle,
  type TrendingTitle,
} from './tmdb-lists';
import {
  type TmdbMediaType,
  type TmdbNames,
  type TmdbPage,
  type TmdbPersonDetails,
  type TmdbSeason,
  type TmdbTitle,
  type TmdbTitleDetails,
  tmdbYear,
} from './tmdb-records';
import { chooseTmdbTitle, resembles, type TitleQuery, titleSearches } from './tmdb-title-choice';

const DAY_MS = 86_400_000;
const MONTH_MS = 30 * DAY_MS;
const MOST_DISCOVER_PAGES = 5;
/**
 * Counts distinct combinations of type, facets and language. The 31st pushes out the one that was
 * added first.
 */
const MOST_DISCOVERIES = 30;
/**
 * Looking at other names can cost one request for each candidate, so this bounds the cost of a
 * search that finds nothing by the main names.
 */
const MOST_CANDIDATES = 3;

/** Codes of the interface that the metadata service calls otherwise. */
const LANGUAGES: Partial<Record<string, string>> = { zh: 'zh-CN', zhtw: 'zh-TW', by: 'be', ary: 'ar' };

/**
 * What the film metadata service knows of films, series and people, in the interface language. Nothing here rejects;
 * while the service is switched off, nothing is asked.
 */
@Injectable({ providedIn: 'root' })
export class TmdbEnrichmentService {
  private readonly settings = inject(SettingsStore);
  private readonly api = inject(TmdbApiService);
  private readonly cache = inject(TmdbCacheService);
  private readonly logger = createLogger('TmdbEnrichmentService');

  /** Ids given by providers that the service does not have, and searches without a result. */
  private readonly unknown = new Set<string>();
  /**
   * Holds promises rather than lists, so that callers who ask for the same thing while it is still
   * loading share one set of requests.
   */
  private readonly discoveries = new Map<string, Promise<DiscoveredTitle[]>>();

  /**
   * Needs both the switch and a key that is not blank. orNull reads it on each call, so a changed
   * setting takes effect at the next lookup.
   */
  readonly isEnabled = computed(() => {
    const { enabled, apiKey } = this.settings.tmdb();
    return enabled && apiKey.trim() !== '';
  });
  /**
   * A code without an entry in LANGUAGES passes unchanged, while zh becomes zh-CN. The result is
   * part of most cache keys, so switching the language leads to fresh answers instead of texts in
   * the old one.
   */
  readonly language = computed(() => {
    const language = this.settings.language();
    return LANGUAGES[language] ?? language;
  });

  enrichMovie(query: TitleQuery): Promise<TmdbTitleDetails | null> {
    return this.enrich('movie', query);
  }

  enrichTv(query: TitleQuery): Promise<TmdbTitleDetails | null> {
    return this.enrich('tv', query);
  }

  /** Where a text is not translated, it is in the language that the series was made in. */
  getSeason(tmdbId: number, seasonNumber: number): Promise<TmdbSeason | null> {
    const language = this.language();
    return this.orNull('TMDB season enrichment failed:', () =>
      this.cache.remember(`season:${tmdbId}:${seasonNumber}:${language}`, MONTH_MS, async () => {
        const ask = (language: string) =>
          this.api.get<TmdbSeason>(`/tv/${tmdbId}/season/${seasonNumber}`, { language });
        const season = await ask(language);
        if (!lacksTexts(season)) return season;
        // The season itself does not say what language the series was made in, so this comes from
        // the series' details, which enrichTv caches under the same key.
        const { original_language: original } = await this.getDetails('tv', tmdbId);
        // The prefix test covers regional codes: for zh-CN and an original zh, a second request
        // would bring nothing new, so the season stays as it is. For de and an original en, the
        // English season fills the gaps.
        return !original || language.startsWith(original) ? season : withTextsOf(season, await ask(original));
      }),
    );
  }

  /** The films and series most asked for this week. */
  async getTrendingWeek(count = 18): Promise<TrendingTitle[]> {
    const language = this.language();
    const lists = (['movie', 'tv'] as const).map(async (kind) => {
      // Each list has its own orNull, so when the films fail the series are still shown, and the
      // other way round.
      const page = await this.orNull('TMDB trending failed:', () =>
        this.cache.remember(`trending:${kind}:${language}`, DAY_MS, () =>
          this.api.get<TmdbPage>(`/trending/${kind}/week`, { language }),
        ),
      );
      return (page?.results ?? []).map((title) => toTrendingTitle(kind, title));
    });
    // Both kinds are ranked together by popularity, and the cut comes last. The count is not part
    // of the cache key, because the cache holds whole pages and callers with different counts can
    // share them.
    return (await Promise.all(lists))
      .flat()
      .filter(({ title }) => title !== '')
      .sort((a, b) => b.popularity - a.popularity)
      .slice(0, count);
  }

  /** Popular titles of a year, genre or country. */
  async discoverTitles(type: TmdbMediaType, facets: DiscoverFacets): Promise<DiscoveredTitle[] | null> {
    const { year, genreId, countryCode } = facets;
    // In an array, JSON.stringify writes undefined as null, so a facet left out and one set to
    // null share an entry.
    const key = JSON.stringify([type, year, genreId, countryCode, this.language()]);
    return this.orNull('TMDB discover failed:', async () => {
      const titles = this.discoveries.get(key) ?? this.discover(type, facets);
      this.discoveries.set(key, titles);
      // A Map keeps the order of insertion, and setting an existing key again does not move it.
      // The first key is therefore the one added earliest, not the one used least recently.
      const [oldest] = this.discoveries.keys();
      if (this.discoveries.size > MOST_DISCOVERIES) this.discoveries.delete(oldest);
      try {
        // The await has to stand inside the try; a bare return would let the rejection pass by the
        // catch, and the failed promise would stay in the map.
        return await titles;
      } catch (error) {
        // Forgets the failure so that the next call asks again, then passes the error on to orNull
        // for logging.
        this.discoveries.delete(key);
        throw error;
      }
    });
  }

  /** With the titles that the person worked on. */
  async getPersonDetails(personId: number): Promise<TmdbPersonDetails | null> {
    // Fractions, NaN, zero and negative numbers end here, before the cache or the service is
    // asked.
    if (!Number.isInteger(personId) || personId <= 0) return null;
    const language = this.language();
    return this.orNull('TMDB person enrichment failed:', () =>
      this.cache.remember(`person:${personId}:${language}`, MONTH_MS, () =>
        this.api.get<TmdbPersonDetails>(`/person/${personId}`, {
          language,
          append_to_response: 'combined_credits',
        }),
      ),
    );
  }

  /**
   * The one place where errors stop. The check comes before ask is called, so while the service is
   * off not even the cache is read. The failure text is only the start of the log entry.
   */
  private async orNull<T>(failure: string, ask: () => Promise<T>): Promise<T | null> {
    if (!this.isEnabled()) return null;
    try {
      return await ask();
    } catch (error) {
      this.logger.warn(failure, error);
      return null;
    }
  }

  private enrich(kind: TmdbMediaType, query: TitleQuery): Promise<TmdbTitleDetails | null> {
    return this.orNull(`TMDB ${kind} enrichment failed:`, async () => {
      const id = toPositiveIdString(query.tmdbId);
      const given = id ? await this.getDetailsIfKnown(kind, Number(id)) : null;
      // Providers give films the ids of others.
      const isNamed = Boolean(query.title || query.originalTitle);
      // Without any name in the query, the id is all there is to go by and is accepted as it is.
      // Otherwise the title behind the id has to pass the same choice as a search result, by its
      // own names or its other ones.
      if (given && (!isNamed || (await this.choose(kind, query, [given])))) return given;
      // The search has the next word. Only if it finds nothing does the rejected title get a
      // second chance, by the looser test of a shared word and a fitting year.
      return (await this.findDetails(kind, query)) ?? (given && resembles(query, given) ? given : null);
    });
  }

  /**
   * Rejects when the request fails, so callers have to run inside orNull or catch the error
   * themselves.
   */
  private getDetails(kind: TmdbMediaType, id: number): Promise<TmdbTitleDetails> {
    const language = this.language();
    return this.cache.remember(`${kind}:${id}:${language}`, MONTH_MS, () =>
      this.api.get<TmdbTitleDetails>(`/${kind}/${id}`, {
        language,
        append_to_response: 'credits,videos,recommendations',
      }),
    );
  }

  private async getDetailsIfKnown(kind: TmdbMediaType, id: number): Promise<TmdbTitleDetails | null> {
    const key = `${kind}:${id}`;
    if (this.unknown.has(key)) return null;
    try {
      return await this.getDetails(kind, id);
    } catch (error) {
      // Only a 404 proves that the id does not exist. Other errors, such as a lost connection, may
      // pass, so they are thrown on and the id is not marked as unknown.
      if (!(error instanceof TmdbRequestError && error.status === 404)) throw error;
      this.unknown.add(key);
      return null;
    }
  }

  private async findDetails(kind: TmdbMediaType, query: TitleQuery): Promise<TmdbTitleDetails | null> {
    const names = [query.title, query.originalTitle].map((name) => normalizeTitle(name).exact);
    // Language and year belong to the key because both shape the search. The prefix keeps these
    // keys apart from those of ids, which share the set of unknown ones.
    const key = ['title', kind, this.language(), ...names, query.year ?? ''].join(':');
    if (this.unknown.has(key)) return null;
    // Only the id is remembered here. The details have an entry of their own, shared with lookups
    // by id.
    const id = await this.cache.remember(
      key,
      MONTH_MS,
      async () => (await this.search(kind, query))?.id ?? null,
    );
    if (id !== null) return this.getDetails(kind, id);
    this.unknown.add(key);
    return null;
  }

  private async search(kind: TmdbMediaType, query: TitleQuery): Promise<TmdbTitle | null> {
    const found: TmdbTitle[] = [];
    // The searches run one after another, surest first, so a hit saves the remaining requests.
    for (const { text, year } of titleSearches(query)) {
      const { results = [] } = await this.api.get<TmdbPage>(`/search/${kind}`, {
        query: text,
        language: this.language(),
        ...(year !== null && { [YEAR_FILTER[kind]]: year }),
      });
      const title = chooseTmdbTitle(query, results);
      if (title) return title;
      found.push(...results);
    }
    // Reached when no single search had a title with a matching name. The results of all of them
    // are then looked at again with their other names.
    return this.choose(kind, query, found);
  }

  /** Looks at all names of the likeliest: providers name films in languages of their own. */
  private async choose<Title extends TmdbTitle>(
    kind: TmdbMediaType,
    query: TitleQuery,
    results: readonly Title[],
  ): Promise<Title | null> {
    const named = chooseTmdbTitle(query, results);
    if (named) return named;
    // Filtering by year first keeps the few allowed candidates for titles that could still match.
    const candidates = results.filter((title) => yearsWithinOne(tmdbYear(title), query.year));
    for (const title of candidates.slice(0, MOST_CANDIDATES)) {
      const otherNames = await this.getOtherNames(kind, title.id);
      // The names are added to a copy for the comparison only; the caller gets the title as it
      // came in.
      if (chooseTmdbTitle(query, [{ ...title, otherNames }])) return title;
    }
    return null;
  }

  private getOtherNames(kind: TmdbMediaType, id: number): Promise<string[]> {
    // No language in the key: the answer carries the translations into all languages at once.
    return this.cache.remember(`names:${kind}:${id}`, MONTH_MS, async () => {
      const { translations, alternative_titles } = await this.api.get<TmdbNames>(`/${kind}/${id}`, {
        append_to_response: 'translations,alternative_titles',
      });
      // Films have their translated name under title and their alternative names under titles;
      // series use name and results. Reading both forms serves either kind.
      const names = [
        ...(translations?.translations ?? []).map(({ data }) => data?.title || data?.name),
        ...(alternative_titles?.titles ?? alternative_titles?.results ?? []).map(({ title }) => title),
      ];
      return [...new Set(names.filter((name) => name !== undefined && name !== null))];
    });
  }

  private async discover(kind: TmdbMediaType, facets: DiscoverFacets): Promise<DiscoveredTitle[]> {
    const query = {
      language: this.language(),
      sort_by: 'popularity.desc',
      ...(facets.year && { [YEAR_FILTER[kind]]: facets.year }),
      ...(facets.genreId && { with_genres: facets.genreId }),
      ...(facets.countryCode && { with_origin_country: facets.countryCode }),
    };
    const ask = (page: number) => this.api.get<TmdbPage>(`/discover/${kind}`, { ...query, page });
    // The first page has to come alone, as it tells how many there are. With 12 in total, pages is
    // 5 and pages 2 to 5 are then asked for together; with 1 or 0, nothing more is. If one page
    // fails, the whole discovery fails.
    const first = await ask(1);
    const pages = Math.min(first.total_pages ?? 1, MOST_DISCOVER_PAGES);
    const others = Array.from({ length: Math.max(0, pages - 1) }, (_, index) => ask(index + 2));
    return toDiscoveredTitles(kind, [first, ...(await Promise.all(others))]);
  }
}

/**
 * Films and series take the year under different parameter names. The constant may stand below the
 * class because it is read only when a method runs, after the module has loaded.
 */
const YEAR_FILTER = { movie: 'primary_release_year', tv: 'first_air_date_year' } as const;
