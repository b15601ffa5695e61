import type { ContentPlace, StalkerCategoryType } from '~common/content-place';
import type { PortalItemEntry } from '~common/playlists/playlist';
import { toTrimmedString } from '~common/text/loose-values';
import { stalkerItemSection } from '~/core/portals/portal-items';
import { stalkerLockCategoryType, xtreamLockCategoryType } from './lock-map';
import type { ParentalLockService } from './parental-lock.service';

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
 * Whether the parental lock withholds a channel or title now, in a list that mixes categories as well as in a player. One
 * whose category is not known counts as locked as soon as its source has locked ones.
 */
export function isLockedLibraryItem(lock: Lock, place: ContentPlace): boolean {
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
      const categoryIds = [place.providerCategoryId, ...(place.moreCategoryIds ?? [])];
      return type !== null && categoryIds.some((id) => lock.isXtreamCategoryLocked(playlistId, type, id));
    }
    case 'stalker':
      return place.types.some((type) =>
        place.categoryId === undefined
          ? lock.lockedStalkerIds(playlistId, type).length > 0
          : lock.isStalkerCategoryLocked(playlistId, type, place.categoryId),
      );
  }
}

export function stalkerItemPlace(playlistId: string, item: PortalItemEntry): ContentPlace {
  return { source: 'stalker', playlistId, types: stalkerTypesOf(item), categoryId: stalkerCategoryOf(item) };
}

/** Portals also file series among the films, so a title's category may be of either type. */
function stalkerTypesOf(item: PortalItemEntry): StalkerCategoryType[] {
  const section = stalkerItemSection(item);
  return section === 'itv' || section === 'radio' ? [section] : ['vod', 'series'];
}

/** Undefined also for the name of a section, which entries without a category were stored with. */
function stalkerCategoryOf(item: PortalItemEntry): string | undefined {
  const isCategory = (id: string): boolean => {
    return id !== '' && id !== '*' && stalkerLockCategoryType(id.toLowerCase()) === null;
  };
  return [item['tv_genre_id'], item.category_id].map(toTrimmedString).find(isCategory);
}
