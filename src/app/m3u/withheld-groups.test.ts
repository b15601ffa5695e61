/*
 * Checks which group titles the parental lock keeps back, depending on whether it is active,
 * whether its locks are known, and which list is open.
 */
import { expect, it } from 'vitest';
import { withheldGroupTitles } from './withheld-groups';

const lockOf = (active: boolean, withholdsEverything = false): Parameters<typeof withheldGroupTitles>[0] => ({
  active: (() => active) as never,
  withholdsEverything: (() => withholdsEverything) as never,
  // Only list `a` has a locked group, so `b` shows that locks don't spill over.
  lockedGroupTitles: (id) => (id === 'a' ? ['Films'] : []),
});

it.each([
  ['the locked groups', lockOf(true), 'a', ['Films']],
  ['nothing once the PIN was entered', lockOf(false), 'a', []],
  ['nothing of another list', lockOf(true), 'b', []],
  ['everything while the locks are not known', lockOf(true, true), 'b', ['Films', 'News', '']],
  ['all favourites of all lists', lockOf(true), 'global-favorites', ['Films', 'News', '']],
])('withholds %s', (_case, lock, playlistId, expected) => {
  const withheld = withheldGroupTitles(lock, playlistId);
  expect(['Films', 'News', ''].filter((title) => withheld.has(title))).toEqual(expected);
  // The set that withholds everything must also report a size above zero, not just answer `has`
  // with true.
  expect(withheld.size > 0).toBe(expected.length > 0);
});
