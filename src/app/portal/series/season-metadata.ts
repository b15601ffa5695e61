/*
 * Looks up the season that is open and adds what is found to the provider's episodes. The selected
 * season becomes a question, the resource asks the service, and its answer is gathered in `known`,
 * from which the merged episodes, the overviews and the posters are derived. A season that was
 * opened before thus keeps its texts when another is selected. Call it where injection is
 * possible.
 */
import { computed, inject, linkedSignal, resource, type Signal } from '@angular/core';
import type { XtreamEpisode } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';
import { correctSeasonNumber } from '~common/text/seasons';
import { hasSameContent } from '~/core/same-content';
import { tmdbSmallPosterUrl } from '~/library/metadata/artwork';
import { mergeTmdbEpisodes } from '~/library/metadata/merge-episodes';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { TmdbSeason } from '~/library/metadata/tmdb-records';
import { withOwnTitles } from './episode-titles';
import type { SeasonTexts } from './shown-series';

export interface SeasonMetadata {
  /** The provider's, with what the service knows of them. */
  episodes: Signal<Record<string, XtreamEpisode[]>>;
  overviews: Signal<SeasonTexts>;
  posters: Signal<SeasonTexts>;
}

interface KnownSeasons {
  tmdbId: number;
  found?: { key: string; season: TmdbSeason };
}

/** What the metadata service knows of the seasons that the user has opened. Everything is by the provider's season. */
export function createSeasonMetadata({
  tmdbId: givenId,
  title,
  episodes,
  selectedSeason,
}: {
  /** Of the series in the metadata service. */
  tmdbId: () => unknown;
  /** May name the season where the provider has only one. */
  title: () => string | number | null | undefined;
  episodes: Signal<Record<string, XtreamEpisode[]>>;
  selectedSeason: Signal<string | undefined>;
}): SeasonMetadata {
  const service = inject(TmdbEnrichmentService);
  // An id that is missing or no number becomes 0, and with 0 nothing is asked.
  const tmdbId = computed(() => Number(givenId()) || 0);
  // Undefined leaves the resource idle: no season chosen, a season without episodes, no id, no
  // finite number, or the service switched off. Comparing by content keeps a new but equal
  // question from loading again.
  const question = computed(
    () => {
      const key = selectedSeason();
      const [first] = (key !== undefined && episodes()[key]) || [];
      const providerSeasonNumber = Number(first?.season ?? key);
      if (key === undefined || !first || !tmdbId() || !Number.isFinite(providerSeasonNumber))
        return undefined;
      const number = correctSeasonNumber({
        rawTitle: toTrimmedString(title()),
        providerSeasonNumber,
        providerSeasonCount: Object.keys(episodes()).length,
      });
      return service.isEnabled() ? { tmdbId: tmdbId(), key, number } : undefined;
    },
    { equal: hasSameContent },
  );
  const season = resource({
    params: question,
    loader: async ({ params: { tmdbId, key, number } }) => {
      const season = await service.getSeason(tmdbId, number);
      return season ? { key, season } : undefined;
    },
  });
  // Gathers answers under the provider's key as long as the id stays the same; another id starts
  // empty. Without a new answer the same object is returned, so what depends on it is not computed
  // again.
  const known = linkedSignal<KnownSeasons, Readonly<Record<string, TmdbSeason>>>({
    source: () => ({ tmdbId: tmdbId(), found: season.hasValue() ? season.value() : undefined }),
    computation: ({ tmdbId, found }, previous) => {
      const known = previous?.source.tmdbId === tmdbId ? previous.value : {};
      return found && known[found.key] !== found.season ? { ...known, [found.key]: found.season } : known;
    },
  });
  // Blank texts are dropped, so such a season has no key at all.
  const textsOf = (read: (season: TmdbSeason) => string | null | undefined): SeasonTexts =>
    Object.fromEntries(
      Object.entries(known()).flatMap(([key, season]) => {
        const text = read(season)?.trim();
        return text ? [[key, text]] : [];
      }),
    );
  // Seasons nobody has opened yet are merged with an empty list, so each season of the provider
  // stays in the result.
  return {
    episodes: computed(() =>
      Object.fromEntries(
        Object.entries(episodes()).map(([key, provided]) => [
          key,
          mergeTmdbEpisodes(withOwnTitles(provided, title()), known()[key]?.episodes ?? []),
        ]),
      ),
    ),
    overviews: computed(() => textsOf(({ overview }) => overview)),
    posters: computed(() => textsOf(({ poster_path }) => tmdbSmallPosterUrl(poster_path))),
  };
}
