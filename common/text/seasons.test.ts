import { expect, it } from 'vitest';
import { correctSeasonNumber, firstSeasonTitle } from './seasons.ts';

const seasonOf = (rawTitle: string | null, providerSeasonCount = 1) =>
  correctSeasonNumber({ rawTitle, providerSeasonNumber: 1, providerSeasonCount });

it.each([
  ['Dark Season 3', 3],
  ['Dark STAFFEL_02', 2],
  ['Тьма 2-й сезон', 2],
  ['Тьма 2-й сезон'.normalize('NFD'), 2],
  ['Dark (3rd season)', 3],
  ['Dark S03', 3],
  ['Dark S00 Season 0', 1],
  ['Dark, 2 Seasons', 1],
  ['Season 1999', 1],
  ["Ocean's 11", 1],
  ['Apollos 13', 1],
  [null, 1],
])('reads the season of %j as %j', (title, season) => {
  expect(seasonOf(title)).toBe(season);
});

it('believes a source that lists several seasons', () => {
  expect(seasonOf('Dark Season 3', 2)).toBe(1);
});

it('takes the title that names a season', () => {
  expect(firstSeasonTitle(null, 'Dark', 'Dark S02')).toBe('Dark S02');
  expect(firstSeasonTitle(' ', 'Dark', 'Die Dunkelheit')).toBe('Dark');
  expect(firstSeasonTitle(undefined, '')).toBeNull();
});
