/*
 * Covers editing the lock map, where ids are normalised and unlocking may be refused, and reading
 * a stored value back. The edits return new maps, so the shared `map` serves several tests
 * unchanged.
 */
import { describe, expect, it } from 'vitest';
import type { ParentalLockMap } from '~common/bridge/bridge-records';
import {
  editLockMap,
  m3uGroups,
  NO_LOCKS,
  readLockMap,
  stalkerCategories,
  xtreamCategories,
} from './lock-map';

const map: ParentalLockMap = { version: 1, playlists: { a: { m3u: ['News', ''], xtream: { live: [7] } } } };

describe('editLockMap', () => {
  it('keeps valid ids, each once', () => {
    // '007' becomes 7, 'x' and '' are dropped as no numbers, and the second 8 merges with the
    // first.
    const xtream = editLockMap(NO_LOCKS, 'b', xtreamCategories('live'), () => ['007', 8, 'x', '', 8], false);
    expect(xtream?.playlists).toEqual({ b: { xtream: { live: [7, 8] } } });
    const stalker = editLockMap(NO_LOCKS, 'b', stalkerCategories('itv'), () => [12, '*', ' ', '12'], false);
    expect(stalker?.playlists).toEqual({ b: { stalker: { itv: ['12'] } } });
    // Group titles are kept untrimmed, and '' is a valid one: the group of channels without a
    // group.
    const m3u = editLockMap(NO_LOCKS, 'b', m3uGroups, () => ['', ' News ', null], false);
    expect(m3u?.playlists).toEqual({ b: { m3u: ['', ' News '] } });
  });

  it('takes a lock away only when it may', () => {
    const unlockNews = (mayUnlock: boolean): ParentalLockMap | null =>
      editLockMap(map, 'a', m3uGroups, (titles) => titles.filter((title) => title !== 'News'), mayUnlock);
    // Null means refused, as 'News' is in the current list but missing from the new one.
    expect(unlockNews(false)).toBeNull();
    expect(unlockNews(true)?.playlists['a']).toEqual({ m3u: [''], xtream: { live: [7] } });
  });

  it('forgets a source without locks', () => {
    const withoutGroups = editLockMap(map, 'a', m3uGroups, () => [], true)!;
    // The first edit leaves the Xtream lock in place; emptying that too removes the playlist's
    // entry altogether.
    expect(editLockMap(withoutGroups, 'a', xtreamCategories('live'), () => [], true)).toEqual(NO_LOCKS);
  });
});

// Undefined alone reads as "no locks". Other unusable values give null, even when a single list
// has entries of the wrong type, such as '7' where numbers belong.
it.each([
  [undefined, NO_LOCKS],
  [map, map],
  [null, null],
  ['{}', null],
  [{ version: 2, playlists: {} }, null],
  [{ version: 1 }, null],
  [{ version: 1, playlists: { a: { m3u: 'News' } } }, null],
  [{ version: 1, playlists: { a: { xtream: { live: ['7'] } } } }, null],
])('reads %j as %j', (value, expected) => {
  expect(readLockMap(value)).toEqual(expected);
});
