/*
 * Collects the metadata of the seasons that a user opens, one request per question. The selected
 * season and the series' TMDB id form a question, a resource fetches the answer, and a linked
 * signal adds it to those already known. The collection lasts as long as the TMDB id stays the
 * same. It must be called in an injection context.
 */
import { computed, inject, linkedSignal, resource, type Signal } from '@angular/core';
import type { XtreamEpisode, XtreamSeriesDetails } from '~common/portals/xtream-answers';
import { correctSeasonNumber } from '~common/text/seasons';
import { hasSameContent } from '~/core/same-content';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { TmdbSeason } from '~/library/metadata/tmdb-records';

interface KnownSeasons {
  tmdbId: number;
  found?: { key: string; season: TmdbSeason };
}

/** What the metadata service knows of the seasons that the user has opened, by season. */
export function createSeasonMetadata({
  info,
  episodes,
  selectedSeason,
}: {
  info: Signal<XtreamSeriesDetails | null>;
  episodes: Signal<Record<string, XtreamEpisode[]>>;
  selectedSeason: Signal<string | undefined>;
}): Signal<Readonly<Record<string, TmdbSeason>>> {
  const service = inject(TmdbEnrichmentService);
  // 0 stands for "no id", whether it is missing or not a number, and no question is asked then.
  const tmdbId = computed(() => Number(info()?.tmdb_id) || 0);
  const question = computed(
    () => {
      const key = selectedSeason();
      const [first] = (key !== undefined && episodes()[key]) || [];
      // The season number of the first episode goes before the key under which the episodes are
      // listed.
      const providerSeasonNumber = Number(first?.season ?? key);
      if (key === undefined || !first || !tmdbId() || !Number.isFinite(providerSeasonNumber))
        return undefined;
      const number = correctSeasonNumber({
        rawTitle: info()?.name,
        providerSeasonNumber,
        providerSeasonCount: Object.keys(episodes()).length,
      });
      // An undefined question leaves the resource idle. The answer is filed under the provider's
      // `key`, while the service is asked for the corrected `number`.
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
  return linkedSignal<KnownSeasons, Readonly<Record<string, TmdbSeason>>>({
    // `hasValue` guards the read, as there is no value during loading or after an error; what is
    // known then stays as it is.
    source: () => ({ tmdbId: tmdbId(), found: season.hasValue() ? season.value() : undefined }),
    computation: ({ tmdbId, found }, previous) => {
      // Another TMDB id starts from an empty record, so seasons of two series don't mix.
      const known = previous?.source.tmdbId === tmdbId ? previous.value : {};
      // With season 1 known and season 2 found, a new record holds both. With nothing new the same
      // object is returned, and dependents aren't notified.
      return found && known[found.key] !== found.season ? { ...known, [found.key]: found.season } : known;
    },
  }).asReadonly();
}
