import { describe, expect, it } from 'vitest';
import type { TitleMatch } from '~common/portals/xtream-records';
import {
  buildStreamTitleIndex,
  chooseTitleMatch,
  findStreamByTitle,
  indexTitleMatches,
  matchRecommendationsToStreams,
} from './title-match-index';

const match = (
  xtreamId: number,
  trailingYear: number | null,
  type: TitleMatch['type'] = 'movie',
): TitleMatch => ({
  ...{ playlistId: 'a', playlistName: 'A', type, xtreamId, categoryId: 1, providerCategoryId: 10 },
  ...{ queryTitle: 'Dune', trailingYear },
});

it.each([
  [[match(1, 2020), match(2, null), match(3, 2021)], 2021, 3],
  [[match(1, 2020), match(2, null)], 2021, 2],
  [[match(1, 2020), match(2, 1984)], 2021, 1],
  [[match(2, 1984), match(3, null, 'series')], 2021, undefined],
  [[match(1, 1984), match(2, 2021)], null, 1],
])('chooses among %# the copy of the right year', (matches, year, id) => {
  const wanted = { type: 'movie', titles: ['DUNE', 'Dune (2021)'], year } as const;
  expect(chooseTitleMatch(wanted, indexTitleMatches(matches))?.xtreamId).toBe(id);
});

const streams = [
  { xtream_id: 1, name: 'EN - Dune 1984', category_id: '5', stream_icon: '/old' },
  { stream_id: '2', title: 'Amélie', category_id: 6, cover: '/amelie' },
  { series_id: 3, name: 'Heat 4K', categoryId: 7 },
  { xtream_id: 4, name: 'Heat', category_id: '7' },
  { xtream_id: -1, name: 'Brazil', category_id: '7' },
  { xtream_id: 5, name: 'Brazil', category_id: null },
];

it.each([
  ['Dune', 1984, 1],
  ['Dune', 2021, undefined],
  ['Dune 1984', 2021, 1],
  ['AMELIE', null, 2],
  ['Heat', 1995, 3],
  ['Brazil', 1985, undefined],
])('finds %j of %j in a catalogue', (title, year, id) => {
  expect(findStreamByTitle(buildStreamTitleIndex(streams), title, year)?.id).toBe(id);
});

describe('matchRecommendationsToStreams', () => {
  const recommendations = [
    { title: 'Heat', posterUrl: '/heat' },
    { title: 'Unknown' },
    { title: 'Amelie' },
    { title: 'HEAT (1995)' },
    { title: 'Dune', year: 1985 },
  ];

  it('keeps the order of the recommendations, without repeats and the excluded title', () => {
    expect(matchRecommendationsToStreams(recommendations, streams)).toEqual([
      { id: 3, categoryId: '7', title: 'Heat', posterUrl: '/heat' },
      { id: 2, categoryId: '6', title: 'Amelie', posterUrl: '/amelie' },
      { id: 1, categoryId: '5', title: 'Dune', posterUrl: '/old' },
    ]);
    const others = matchRecommendationsToStreams(recommendations, streams, { excludeId: 3, limit: 1 });
    expect(others.map(({ id }) => id)).toEqual([2]);
  });
});
