import { computed, inject } from '@angular/core';
import { readYear } from '~common/portals/fields';
import type { TmdbCredit } from '~common/title-metadata';
import { hasSameContent } from '~/core/same-content';
import { TmdbEnrichmentService } from '~/library/metadata/tmdb-enrichment.service';
import type { TmdbMediaType } from '~/library/metadata/tmdb-records';
import { type DiscoverFacetChoice, discoverQueryOf } from './discover-facets';

/** The source and the kind of the title on a page. */
export interface DiscoverLinkContext {
  portal: 'xtream' | 'stalker';
  playlistId: string;
  mediaType: TmdbMediaType;
}

export interface DiscoverLink {
  link: readonly (string | number)[];
  queryParams?: Record<string, string>;
}

/** Where tags and people of a title's page lead; null for those that lead nowhere. */
export interface DiscoverNavigator {
  year(text: string | number | null | undefined): DiscoverLink | null;
  genre(genre: { id: number; name: string }): DiscoverLink | null;
  country(country: { code: string; name: string }): DiscoverLink | null;
  person(credit: TmdbCredit): DiscoverLink | null;
}

const PROVIDERS = { xtream: 'xtreams', stalker: 'stalker' } as const;

/** Leads from the page of a title to others of its year, genre, country or people, by what the metadata service knows. */
export function createDiscoverNavigator(context: () => DiscoverLinkContext | null): DiscoverNavigator {
  const metadata = inject(TmdbEnrichmentService);
  const source = computed(
    () => {
      const found = metadata.isEnabled() ? context() : null;
      if (!found?.playlistId) return null;
      const root = ['/workspace', PROVIDERS[found.portal], found.playlistId];
      return { root, mediaType: found.mediaType };
    },
    { equal: hasSameContent },
  );
  const discover = (choice: DiscoverFacetChoice): DiscoverLink | null => {
    const from = source();
    return from && { link: [...from.root, 'discover'], queryParams: discoverQueryOf(from.mediaType, choice) };
  };
  return {
    year: (text) => {
      const year = readYear(String(text ?? ''));
      return year === null ? null : discover({ kind: 'year', year });
    },
    genre: (genre) => discover({ kind: 'genre', genre }),
    country: (country) => discover({ kind: 'country', country }),
    person: ({ tmdbPersonId }) => {
      const from = source();
      return from && tmdbPersonId ? { link: [...from.root, 'actor', tmdbPersonId] } : null;
    },
  };
}
