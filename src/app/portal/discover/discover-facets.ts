/*
 * Translates between the query of a discover page and the facets it stands for. `discoverQueryOf`
 * writes the query for one chosen facet and `parseDiscoverFacets` reads it back, so both must use
 * the same parameter names. Since anybody can edit an address, reading turns whatever is malformed
 * into null.
 */
import type { ParamMap } from '@angular/router';
import { toPositiveIdString } from '~common/text/loose-values';
import type { DiscoverFacets } from '~/library/metadata/tmdb-lists';
import type { TmdbMediaType } from '~/library/metadata/tmdb-records';

/** What the titles of a discover page have in common, with the names under which the user chose it. */
export interface DiscoverSelection extends Required<DiscoverFacets> {
  type: TmdbMediaType;
  genreLabel: string | null;
  countryLabel: string | null;
}

export type DiscoverFacetChoice =
  | { kind: 'year'; year: number }
  | { kind: 'genre'; genre: { id: number; name: string } }
  | { kind: 'country'; country: { code: string; name: string } };

export function parseDiscoverFacets(query: ParamMap): DiscoverSelection {
  const textOf = (name: string): string => {
    // A parameter given twice is ambiguous and counts as absent, like an empty one.
    const values = query.getAll(name);
    return values.length === 1 ? values[0].trim() : '';
  };
  const [year, genre, country] = [textOf('year'), textOf('genre'), textOf('country')];
  // The digits are tested first because `Number` would also take "1e3", as 1000. An id of 0 ends
  // as null.
  const genreId = /^\d+$/.test(genre) ? Number(toPositiveIdString(genre)) || null : null;
  const countryCode = /^[a-z]{2}$/i.test(country) ? country.toUpperCase() : null;
  return {
    type: textOf('type') === 'tv' ? 'tv' : 'movie',
    year: /^[1-9]\d{3}$/.test(year) ? Number(year) : null,
    genreId,
    genreLabel: (genreId && textOf('genreLabel')) || null,
    countryCode,
    countryLabel: (countryCode && textOf('countryLabel')) || null,
  };
}

export function hasDiscoverFacets({ year, genreId, countryCode }: DiscoverFacets): boolean {
  // `??` passes over null but would stop at 0; the parser gives neither a year nor a genre of 0.
  return Boolean(year ?? genreId ?? countryCode);
}

/** The query of the page with this in common. */
export function discoverQueryOf(type: TmdbMediaType, choice: DiscoverFacetChoice): Record<string, string> {
  switch (choice.kind) {
    case 'year':
      return { type, year: String(choice.year) };
    case 'genre':
      return { type, genre: String(choice.genre.id), genreLabel: choice.genre.name };
    case 'country':
      return { type, country: choice.country.code, countryLabel: choice.country.name };
  }
}
