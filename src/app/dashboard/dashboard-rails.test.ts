/*
 * Checks that settledRails cuts the list at the first rail that loads without content, while an
 * empty rail that has loaded, or a filled one that loads again, cuts nothing.
 */
import { expect, it } from 'vitest';
import { type DashboardRail, settledRails } from './dashboard-rails';

const card = {} as NonNullable<DashboardRail['cards']>[number];
const rails: Record<string, Partial<DashboardRail>> = {
  full: { cards: [card] },
  empty: { cards: [] },
  awaited: { cards: [], isLoading: true },
  'read again': { cards: [card], isLoading: true },
};

it.each([
  ['full, empty, read again, full', 4],
  ['full, awaited, full', 1],
  ['awaited, full', 0],
])('of %s the first %i are shown', (names, count) => {
  const all = names.split(', ').map((name) => ({ id: name, label: name, ...rails[name] }));
  expect(settledRails(all)).toEqual(all.slice(0, count));
});
