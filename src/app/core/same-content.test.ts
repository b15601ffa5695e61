/*
 * Pins the comparison of plain values by content, through nested records and lists.
 */
import { describe, expect, it } from 'vitest';
import { hasSameContent } from './same-content';

describe('hasSameContent', () => {
  // In the third pair both sides have one key and read undefined for it; only the check that the
  // key exists tells them apart.
  it.each([
    [{ a: 1, list: [{ id: 1 }] }, { a: 1, list: [{ id: 1 }] }, true],
    [{ a: 1, list: [{ id: 1 }] }, { a: 1, list: [{ id: 2 }] }, false],
    [{ a: undefined }, { b: undefined }, false],
    [{ a: null }, { a: {} }, false],
    [[1, 2], [1], false],
    [NaN, NaN, true],
    ['1', 1, false],
  ])('%j and %j', (first, second, same) => {
    expect(hasSameContent(first, second)).toBe(same);
  });
});
