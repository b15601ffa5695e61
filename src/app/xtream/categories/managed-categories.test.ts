/*
 * Checks how stored categories become editable rows and how edited rows become the ids to store.
 * The tests that edit work on copies, so the shared rows stay as they are.
 */
import { describe, expect, it } from 'vitest';
import type { XtreamCategoryRow } from '~common/portals/xtream-records';
import {
  changedCategoryIds,
  findCategories,
  lockedCategoryIds,
  toManagedCategories,
} from './managed-categories';

/**
 * Only 101 has a count, so the others get 0. Of the locks, 2 belongs to row 102 and 9 to no row
 * here.
 */
const rows = toManagedCategories(
  [
    { id: 101, xtream_id: 1, name: 'Sport' },
    { id: 102, xtream_id: 2, name: 'Español', hidden: true },
    { id: 103, xtream_id: 3, name: 'News' },
  ] as XtreamCategoryRow[],
  new Map([[101, 12]]),
  [2, 9],
);

describe('managed categories', () => {
  it('are found without regard to accents and case', () => {
    expect(findCategories(rows, 'sp').map(({ name, itemCount }) => [name, itemCount])).toEqual([
      ['Sport', 12],
      ['Español', 0],
    ]);
  });

  it('are stored where the user has changed them', () => {
    // 102 turns from hidden to shown and 103 the other way; 101 stays shown and is in neither
    // list.
    const changed = rows.map((row) => ({ ...row, isShown: row.id !== 103 }));
    expect([true, false].map((isShown) => changedCategoryIds(changed, isShown))).toEqual([[102], [103]]);
  });

  it('keep the locks of categories that are not listed', () => {
    const changed = rows.map((row) => ({ ...row, isLocked: row.id === 101 }));
    // 9 is unlisted and stays, 2 is listed but unlocked and goes, and 101 adds its provider id 1.
    expect(lockedCategoryIds(changed, [2, 9])).toEqual([9, 1]);
  });
});
