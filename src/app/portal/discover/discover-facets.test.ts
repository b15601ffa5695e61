/*
 * Checks both directions between a discover page's query and its facets. The table feeds raw
 * queries, good and malformed, to the parser, and the last test parses what `discoverQueryOf` has
 * written.
 */
import { convertToParamMap } from '@angular/router';
import { expect, it } from 'vitest';
import { discoverQueryOf, hasDiscoverFacets, parseDiscoverFacets } from './discover-facets';

/**
 * What a query without any usable facet gives. The rows of the table name only what differs from
 * it.
 */
const nothing = {
  ...{ type: 'movie', year: null, genreId: null, genreLabel: null, countryCode: null, countryLabel: null },
};

// A bad value counts as absent instead of failing the page, and a label goes with its id or code:
// genre 0 loses "Drama" too.
it.each([
  [
    { type: 'tv', year: ' 1999 ' },
    { type: 'tv', year: 1999 },
  ],
  [{ type: 'film', year: '99' }, {}],
  [{ year: '0999' }, {}],
  [{ year: ['1999', '2000'] }, {}],
  [{ genre: '18' }, { genreId: 18 }],
  [
    { genre: '18', genreLabel: 'Drama' },
    { genreId: 18, genreLabel: 'Drama' },
  ],
  [{ genre: '0', genreLabel: 'Drama' }, {}],
  [{ genre: '1e3' }, {}],
  [
    { country: 'fr', countryLabel: 'France' },
    { countryCode: 'FR', countryLabel: 'France' },
  ],
  [{ country: 'fra', countryLabel: 'France' }, {}],
])('reads %j', (query, expected) => {
  const facets = parseDiscoverFacets(convertToParamMap(query));
  expect(facets).toEqual({ ...nothing, ...expected });
  // The type alone is no facet, so a row expecting only `type` or nothing must give false.
  expect(hasDiscoverFacets(facets)).toBe(Object.keys(expected).some((name) => name !== 'type'));
});

it('reads what it has written', () => {
  const read = (...choice: Parameters<typeof discoverQueryOf>) =>
    parseDiscoverFacets(convertToParamMap(discoverQueryOf(...choice)));
  expect(read('tv', { kind: 'year', year: 1999 })).toMatchObject({ type: 'tv', year: 1999 });
  expect(read('movie', { kind: 'genre', genre: { id: 18, name: 'Drama' } })).toMatchObject({
    ...{ type: 'movie', genreId: 18, genreLabel: 'Drama' },
  });
  expect(read('tv', { kind: 'country', country: { code: 'FR', name: 'France' } })).toMatchObject({
    ...{ countryCode: 'FR', countryLabel: 'France' },
  });
});
