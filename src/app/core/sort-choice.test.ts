/*
 * Checks that a chosen order survives a new instance, and that an unlisted stored text gives the
 * first option.
 */
import { expect, it } from 'vitest';
import { DATED_LIST_ORDERS, SortChoice } from './sort-choice';

it('keeps the order over a restart, and ignores one that it does not know', () => {
  const open = () => new SortChoice('sources-sort-mode', DATED_LIST_ORDERS);
  open().choose('name-desc');
  expect(open().mode()).toBe('name-desc');
  // Plain objects inherit this name, so a lookup by key would accept it; the search through the
  // options doesn't.
  localStorage.setItem('sources-sort-mode', 'toString');
  expect(open().mode()).toBe('custom');
});
