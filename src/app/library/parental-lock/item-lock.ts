import type { PortalItemEntry } from '~common/playlists/playlist';
import type { ContentType } from '~common/portals/xtream-records';
import { toTrimmedString } from '~common/text/loose-values';
import { isStalkerRadioItem, stalkerItemContentType } from '~/core/portals/portal-items';
import { type StalkerCategoryType, stalkerLockCategoryType, xtreamLockCategoryType } from './lock-map';
import type { ParentalLockService } from './parental-lock.service';

/** What tells where a favourite or recently viewed title belongs. */
export type LibraryItemPlace =
  /** The group is missing where the entry does not name it. */
  | { source: 'm3u'; playlistId: string; groupTitle?: string }
  | { source: 'stalker'; playlistId: string; item: PortalItemEntry }
  /** The provider's id, in the web version only: the desktop database leaves out locked titles itself. */
  | { source: 'xtream'; playlistId: string; type: ContentType; providerCategoryId?: string | number };

type Lock = Pick<
  ParentalLockService,
  | 'active'
  | 'withholdsEverything'
  | 'isXtreamCategoryLocked'
  | 'isStalkerCategoryLocked'
  | 'isM3uGroupLocked'
  | 'lockedGroupTitles'
  | 'lockedStalkerIds'
>;

/**
 * Whether the parental lock withholds a title of a list that mixes categories. One whose category is not known counts as
 * locked as soon as its source has locked ones.
 */
export function isLockedLibraryItem(lock: Lock, place: LibraryItemPlace): boolean {
  if (!lock.active()) return false;
  if (lock.withholdsEverything()) return true;
  const { playlistId } = place;
  switch (place.source) {
    case 'm3u':
      return place.groupTitle === undefined
        ? lock.lockedGroupTitles(playlistId).length > 0
        : lock.isM3uGroupLocked(playlistId, place.groupTitle);
    case 'xtream': {
      const type = xtreamLockCategoryType(place.type === 'movie' ? 'vod' : place.type);
      return type !== null && lock.isXtreamCategoryLocked(playlistId, type, place.providerCategoryId);
    }
    case 'stalker': {
      const category = stalkerCategoryOf(place.item);
      return stalkerTypesOf(place.item).some((type) =>
        category === null
          ? lock.lockedStalkerIds(playlistId, type).length > 0
          : lock.isStalkerCategoryLocked(playlistId, type, category),
      );
    }
  }
}

/** Portals also file series among the films, so a title's category may be of either type. */
function stalkerTypesOf(item: PortalItemEntry): StalkerCategoryType[] {
  if (stalkerItemContentType(item) !== 'live') return ['vod', 'series'];
  return [isStalkerRadioItem(item) ? 'radio' : 'itv'];
}

/** Null also for the name of a section, which entries without a category were stored with. */
function stalkerCategoryOf(item: PortalItemEntry): string | null {
  const isCategory = (id: string): boolean => {
    return id !== '' && id !== '*' && stalkerLockCategoryType(id.toLowerCase()) === null;
  };
  return [item['tv_genre_id'], item.category_id].map(toTrimmedString).find(isCategory) ?? null;
}
