/*
 * Checks the rules from watched titles to shown recommendations: choosing seeds, merging their
 * lists, recognising what is known and selecting what can be played. The helpers build complete
 * records, of which each test overrides only the fields that matter to it.
 */
import { expect, it } from 'vitest';
import type { TitleMatch } from '~common/portals/xtream-records';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import {
  buildExclusionIndex,
  mergeRecommendations,
  pickSeeds,
  type Recommendation,
  selectRecommendations,
} from './recommendation-rules';

const watched = (name: string, fields: Partial<UnifiedCollectionItem> = {}): UnifiedCollectionItem => ({
  ...{ uid: `xtream::a::${name}`, sourceType: 'xtream', contentType: 'movie' },
  ...{ playlistId: 'a', playlistName: 'A', name },
  ...fields,
});
const title = (tmdbId: number, name = `Film ${tmdbId}`, year: number | null = 2000): Recommendation => ({
  ...{ tmdbId, mediaType: 'movie', title: name, originalTitle: null },
  ...{ year, posterUrl: null, rating: null, seedTitle: 'Seed' },
});
const match = (queryTitle: string, xtreamId: number): TitleMatch => ({
  ...{ playlistId: 'a', playlistName: 'A', type: 'movie', xtreamId, queryTitle },
  ...{ categoryId: 1, providerCategoryId: 1, trailingYear: null },
});

// The nameless item yields no identity to look up and is skipped without using up one of the three
// places. Both copies of A share an identity, so C still gets in.
it('begins with the titles watched last, a copy in another source counting once', () => {
  const nameless = watched('', { sourceType: 'stalker', stalkerItem: { id: 1 } });
  const seeds = pickSeeds([
    nameless,
    watched('A'),
    watched('A', { playlistId: 'b' }),
    watched('B'),
    watched('C'),
  ]);
  expect(seeds.map(({ name }) => name)).toEqual(['A', 'B', 'C']);
});

// The first places give 1 and 3, the second 2 and a repeated 1, the third only 4. The empty list
// adds nothing.
it('takes turns between the lists', () => {
  const merged = mergeRecommendations([[title(1), title(2)], [title(3), title(1), title(4)], []]);
  expect(merged.map(({ tmdbId }) => tmdbId)).toEqual([1, 3, 2, 4]);
});

// A year missing on either side matches any year, as the second Dune and Alien show. Arrival was
// watched as a series, so the film of that name is still unknown.
it.each([
  ['Dune', 2021, true],
  ['Dune', null, true],
  ['Dune', 1984, false],
  ['Heat', 1995, true],
  ['Heat', 1972, false],
  ['Alien', 1979, true],
  ['Arrival', 2016, false],
])('knows whether %s of %s was watched', (name, year, isKnown) => {
  const isWatched = buildExclusionIndex([
    watched('EN - Dune', { releaseYear: 2021 }),
    watched('Heat (1995)', { releaseYear: 1995 }),
    watched('Alien'),
    watched('Arrival', { contentType: 'series' }),
  ]);
  expect(isWatched(title(1, name, year))).toBe(isKnown);
});

it('shows only what can be watched, each copy once, and nothing rather than a few', () => {
  const titles = [1, 2, 3, 4, 5, 6, 7].map((id) => title(id));
  // Film 6 points to the same copy as film 5, and film 7 has no match. That leaves five titles,
  // just enough to be shown.
  const matches = [1, 2, 3, 4, 5, 6].map((id) => match(`Film ${id}`, id === 6 ? 5 : id));
  const select = (isKnown: (one: { tmdbId: number }) => boolean): number[] =>
    selectRecommendations(titles, matches, isKnown).map(({ title: { tmdbId } }) => tmdbId);
  expect(select(() => false)).toEqual([1, 2, 3, 4, 5]);
  // With film 1 known only four remain, one below the minimum, so the whole list is dropped.
  expect(select(({ tmdbId }) => tmdbId === 1)).toEqual([]);
});
