/*
 * Pins the texts that a movie's raw record turns into, above all where a value is zero, null or
 * absent.
 */
import { expect, it } from 'vitest';
import { movieFacts } from './movie-facts';

it.each([
  [95, ['1 h 35 min']],
  [120, ['2 h']],
  [45, ['45 min']],
  [0, []],
  [null, []],
])('says that %s minutes are %j', (runtime, tags) => {
  expect(movieFacts({ id: 1, runtime }).tags).toEqual(tags);
});

it('leaves out what nobody knows', () => {
  // An average without votes stays unshown; with three votes, 8 appears with one decimal.
  expect(movieFacts({ id: 1, vote_average: 8, vote_count: 0 }).rating).toBe('');
  expect(movieFacts({ id: 1, vote_average: 8, vote_count: 3 }).rating).toBe('8.0');
  expect(movieFacts(null)).toMatchObject({ title: '', posterUrl: null, tags: [], cast: [], directors: '' });
});
