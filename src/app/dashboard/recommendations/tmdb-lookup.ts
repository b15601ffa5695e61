/*
 * Turns a library item into metadata queries and runs them in turn until one yields details. One
 * private builder feeds both exports: the identity is the serialised list of queries, so items
 * with equal queries share it, and the search walks the same list. Live items and items without a
 * title yield no query, hence the identity '[]' and a null result.
 */
import { yearFromReleaseOrTitle } from '~common/text/years';
import { stalkerItemTmdbMeta } from '~/core/portals/portal-items';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { TmdbMediaType, TmdbTitleDetails } from '~/library/metadata/tmdb-records';
import type { TitleQuery } from '~/library/metadata/tmdb-title-choice';

export interface TmdbLookup {
  mediaType: TmdbMediaType;
  query: TitleQuery;
}

/** How to find a film or series in the metadata service, the likeliest way first. */
function buildTmdbLookupCandidates(item: UnifiedCollectionItem): TmdbLookup[] {
  if (item.contentType === 'live') return [];
  const told = item.stalkerItem && stalkerItemTmdbMeta(item.stalkerItem);
  // An empty title from the portal also gives way to the item's own name, hence || here, while the
  // fields below use ?? and fall back on null or undefined alone.
  const title = told?.title || item.name.trim();
  if (title === '') return [];
  const query: TitleQuery = {
    title,
    originalTitle: told?.originalTitle ?? item.originalTitle,
    year: told?.year ?? item.releaseYear ?? yearFromReleaseOrTitle(null, title),
    tmdbId: told?.tmdbId ?? item.tmdbId,
  };
  if (item.contentType === 'series') return [{ mediaType: 'tv', query }];
  // Portals also file series among the films.
  const maybeSeries = item.sourceType === 'stalker' && !query.tmdbId;
  return [{ mediaType: 'movie', query }, ...(maybeSeries ? [{ mediaType: 'tv' as const, query }] : [])];
}

/** The same for copies of a title in several sources. */
export function tmdbLookupIdentity(item: UnifiedCollectionItem): string {
  return JSON.stringify(buildTmdbLookupCandidates(item));
}

export async function findTitleDetails(
  tmdb: TmdbEnrichmentService,
  item: UnifiedCollectionItem,
): Promise<TmdbTitleDetails | null> {
  for (const { mediaType, query } of buildTmdbLookupCandidates(item)) {
    // One request at a time: a doubtful film is looked up as a series only after the film search
    // came back empty. A rejected request ends the whole search.
    const details = await (mediaType === 'tv' ? tmdb.enrichTv(query) : tmdb.enrichMovie(query));
    if (details) return details;
  }
  return null;
}
