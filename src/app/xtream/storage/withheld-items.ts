/*
 * Filters a section's categories and titles by the state of the parental lock at the time of the
 * call. The input is not changed, but it is returned itself when nothing is locked, so callers
 * must copy before they modify.
 */
import { toCategoryNumber } from '~common/portals/xtream-categories';
import type { CategoryType, XtreamCategoryRow, XtreamContentRow } from '~common/portals/xtream-records';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';

type Lock = Pick<ParentalLockService, 'active' | 'withholdsEverything' | 'lockedXtreamIds'>;

export interface ShownContent {
  readonly categories: readonly XtreamCategoryRow[];
  readonly titles: readonly XtreamContentRow[];
}

/** Leaves out the categories that the parental lock withholds now, and all titles that are in one of them. */
export function withoutLockedContent(
  content: ShownContent,
  lock: Lock,
  playlistId: string,
  type: CategoryType,
): ShownContent {
  if (!lock.active()) return content;
  if (lock.withholdsEverything()) return { categories: [], titles: [] };
  const lockedIds = new Set(lock.lockedXtreamIds(playlistId, type));
  if (lockedIds.size === 0) return content;

  const isLocked = ({ xtream_id }: XtreamCategoryRow): boolean => lockedIds.has(xtream_id);
  // Titles name their main category by row id and further ones by the provider's number. With row
  // 101 for number 7 locked, both category_id "101" and more_categories [7] withhold a title.
  const lockedRows = new Set(content.categories.filter(isLocked).map(({ id }) => id));
  return {
    categories: content.categories.filter((category) => !isLocked(category)),
    titles: content.titles.filter(
      ({ category_id, more_categories }) =>
        !lockedRows.has(toCategoryNumber(category_id)) && !more_categories?.some((id) => lockedIds.has(id)),
    ),
  };
}
