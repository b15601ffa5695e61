/*
 * Runs sought titles against a small catalogue and checks the pairs found.
 */
import { expect, it } from 'vitest';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import { findInCatalogue } from './title-match-index';

/**
 * Each id is the position in the list.
 */
const catalogue = ['EN - Dune 1984', 'Amélie', 'Heat 4K', 'Heat', 'Чужой'].map(
  (title, at) => ({ xtream_id: at, title }) as XtreamContentRow,
);

it('finds sought titles in a catalogue, in their order and without repeats', () => {
  const sought = [
    { title: 'Heat' },
    { title: 'Unknown' },
    { title: 'Amelie' },
    { title: 'HEAT (1995)' },
    { title: 'Alien', originalTitle: 'Чужой' },
    { title: 'Dune', year: 1985 },
  ];
  // 'Heat' fits 2 and 3, both without a year, so catalogue order decides for 2. Dune of 1985
  // accepts 1984.
  const found = findInCatalogue(sought, catalogue);
  expect(found.map(({ sought: { title }, item }) => [title, item.xtream_id])).toEqual([
    ['Heat', 2],
    ['Amelie', 1],
    ['Alien', 4],
    ['Dune', 0],
  ]);
});
