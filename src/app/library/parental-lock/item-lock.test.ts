/*
 * Checks `isLockedLibraryItem` over a table of places from three kinds of source, with Stalker
 * places built from stored items by `stalkerItemPlace`. The lock passed in is a small object whose
 * answers come from the real `lock-map` functions applied to one fixed map. Playlist 'a' has locks
 * and 'b' has none, which separates an unknown category in a source with locks from one in a
 * source without.
 */
import { expect, it } from 'vitest';
import type { ContentPlace } from '~common/content-place';
import type { PortalItemEntry } from '~common/playlists/playlist';
import { isLockedLibraryItem, stalkerItemPlace } from './item-lock';
import { lockedIdsOf, m3uGroups, stalkerCategories, xtreamCategories } from './lock-map';

const map = {
  version: 1,
  playlists: {
    a: { m3u: ['Adults'], xtream: { movies: [7] }, stalker: { vod: ['5'], itv: ['9'] } },
  },
} as const;
const locks = structuredClone(map) as never;

/**
 * The two flags are set independently of the map, so each place can be tried in every lock state
 * that matters.
 */
function lock(active: boolean, withholdsEverything: boolean): Parameters<typeof isLockedLibraryItem>[0] {
  return {
    active: () => active,
    withholdsEverything: () => withholdsEverything,
    lockedGroupTitles: (id) => lockedIdsOf(locks, id, m3uGroups),
    lockedStalkerIds: (id, type) => lockedIdsOf(locks, id, stalkerCategories(type)),
    isM3uGroupLocked: (id, title) => lockedIdsOf(locks, id, m3uGroups).includes(title),
    isStalkerCategoryLocked: (id, type, category) =>
      lockedIdsOf(locks, id, stalkerCategories(type)).includes(String(category)),
    // The map holds Xtream ids as numbers while a place may carry text, so '7' has to become 7 to
    // match.
    isXtreamCategoryLocked: (id, type, category) =>
      lockedIdsOf(locks, id, xtreamCategories(type)).includes(Number(category)),
  } as Parameters<typeof isLockedLibraryItem>[0];
}

const stalker = (item: PortalItemEntry, playlistId = 'a'): ContentPlace => stalkerItemPlace(playlistId, item);

// An absent group title counts as locked because 'a' has locked groups, while the title '' is a
// known group that isn't locked. For Stalker items, '*' and section names are no categories: with
// `tv_genre_id` '*' and `category_id` 'itv' nothing usable remains, so the locked '9' in the itv
// list is enough. The same holds for 'vod' in 'a', but not in 'b'.
it.each<[ContentPlace, boolean]>([
  [{ source: 'm3u', playlistId: 'a', groupTitle: 'Adults' }, true],
  [{ source: 'm3u', playlistId: 'a', groupTitle: '' }, false],
  [{ source: 'm3u', playlistId: 'a' }, true],
  [{ source: 'm3u', playlistId: 'b' }, false],
  [{ source: 'xtream', playlistId: 'a', type: 'movie', providerCategoryId: '7' }, true],
  [{ source: 'xtream', playlistId: 'a', type: 'live', providerCategoryId: 7 }, false],
  [{ source: 'xtream', playlistId: 'a', type: 'movie' }, false],
  [{ source: 'xtream', playlistId: 'a', type: 'movie', providerCategoryId: 1, moreCategoryIds: [7] }, true],
  [stalker({ category_id: 5 }), true],
  [stalker({ category_id: 5, is_series: 1 }), true],
  [stalker({ category_id: '6' }), false],
  [stalker({ category_id: 'vod' }), true],
  [stalker({ category_id: 'vod' }, 'b'), false],
  [stalker({ category_id: 'itv', tv_genre_id: '9' }), true],
  [stalker({ category_id: 'itv', tv_genre_id: '8' }), false],
  [stalker({ category_id: 'itv', tv_genre_id: '*' }), true],
  [stalker({ category_id: 'radio' }), false],
])('%j is locked: %s', (place, expected) => {
  expect(isLockedLibraryItem(lock(true, false), place)).toBe(expected);
  // Withholding everything is decided before the place is looked at, so even the rows expecting
  // false are locked here.
  expect(isLockedLibraryItem(lock(true, true), place)).toBe(true);
  expect(isLockedLibraryItem(lock(false, false), place)).toBe(false);
});
