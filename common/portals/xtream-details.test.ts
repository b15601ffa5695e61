import { describe, expect, it } from 'vitest';
import { readXtreamFilm, readXtreamSeries } from './xtream-details.ts';

it('keeps of a film what its server knows', () => {
  const info = { name: 'Tom &amp; Jerry', rating: 'N/A', releasedate: '0000', duration: '0', genre: 'Crime' };
  const movie_data = { stream_id: 7, name: 'Tom &amp; Jerry' };
  expect(readXtreamFilm({ info: { ...info, backdrop_path: 'http://a/1.jpg' }, movie_data })).toEqual({
    info: { name: 'Tom & Jerry', genre: 'Crime', backdrop_path: ['http://a/1.jpg'] },
    movie_data: { stream_id: 7, name: 'Tom & Jerry' },
  });
  for (const answer of [{ info: [], movie_data }, null, [], 'none'])
    expect(readXtreamFilm(answer).info).toBeUndefined();
  expect(() => readXtreamFilm({ user_info: { auth: 0 } })).toThrow('does not accept the account');
});

describe('the episodes of a series', () => {
  const one = { id: 1, episode_num: 1 };
  const special = { id: 3, episode_num: 1, season: 0 };
  const two = { id: 2, episode_num: 1, season: 2 };

  it.each([
    ['a record', { 1: [one], Specials: [two] }, { 1: [one], Specials: [two] }],
    ['a list of seasons', [[one], [two]], { 1: [one], 2: [two] }],
    [
      'a list that begins with the specials',
      [[special], [{ ...two, season: '1' }]],
      { 0: [special], 1: [{ ...two, season: '1' }] },
    ],
    [
      'all in one list',
      [one, special, two, { ...one, season: 2 }],
      { 0: [special], 1: [one], 2: [two, { ...one, season: 2 }] },
    ],
    ['numbered episodes', { 1: { 1: one, 3: two } }, { 1: [one, two] }],
    ['an empty list', [], {}],
    ['nothing', null, {}],
    ['a season without a list', { 1: null }, { 1: [] }],
  ])('come as %s', (_name, episodes, expected) => {
    expect(readXtreamSeries({ episodes }).episodes).toEqual(expected);
  });
});
