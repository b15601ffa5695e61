import { expect, it } from 'vitest';
import { titleYear, yearFromReleaseOrTitle, yearsWithinOne } from './years.ts';

it.each([
  ['Dune 2021 (1984) HD', 1984],
  ['Dune [ 2021 }', 2021],
  ['Dune（2021）', 2021],
  ['Dune 2021 1080p', 2021],
  ['2012', null],
  [null, null],
])('reads the year of the name %j as %j', (name, year) => {
  expect(titleYear(name)).toBe(year);
});

it('prefers the release date, and takes whole words only', () => {
  expect(yearFromReleaseOrTitle('01.05.2019', 'Dune 1984')).toBe(2019);
  expect(yearFromReleaseOrTitle('20190501', 'Dune 1984')).toBe(1984);
  expect(yearFromReleaseOrTitle('0000-00-00', undefined)).toBeNull();
});

it('holds nothing against a missing year', () => {
  expect([yearsWithinOne(2000, 2001), yearsWithinOne(2000, null), yearsWithinOne(2000, 2002)]).toEqual([
    true,
    true,
    false,
  ]);
});
