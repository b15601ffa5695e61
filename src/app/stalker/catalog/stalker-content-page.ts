import { toTrimmedString } from '~common/text/loose-values';
import { type WithheldIds, WITHHOLD_ALL } from '~/library/parental-lock/lock-map';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { StalkerRow } from '../items/stalker-catalog-items';
import type { StalkerContentType } from '../protocol/stalker-request';

const NOTHING_LOCKED: WithheldIds = new Set<string>();

/** The categories of a section that are withheld now. */
export function lockedStalkerKeys(
  lock: Pick<ParentalLockService, 'active' | 'withholdsEverything' | 'lockedStalkerIds'>,
  playlistId: string | undefined,
  type: StalkerContentType,
): WithheldIds {
  if (!playlistId || !lock.active()) return NOTHING_LOCKED;
  return lock.withholdsEverything()
    ? WITHHOLD_ALL
    : new Set<string | number>(lock.lockedStalkerIds(playlistId, type));
}

/** An item without a category is shown as long as not everything is withheld. */
export function withoutLockedStalkerItems<Row extends StalkerRow>(
  rows: readonly Row[],
  type: StalkerContentType,
  locked: WithheldIds,
): readonly Row[] {
  if (locked.size === 0) return rows;
  const field = type === 'itv' || type === 'radio' ? 'tv_genre_id' : 'category_id';
  return rows.filter((row) => {
    const category = toTrimmedString(row[field]);
    return category === '' ? locked !== WITHHOLD_ALL : !locked.has(category);
  });
}

const LISTINGS: Record<StalkerContentType, (category: string) => Record<string, string>> = {
  vod: (category) => ({ genre: '0', category, sortby: 'added' }),
  series: (category) => ({ category, sortby: 'added' }),
  itv: (category) => ({ category, genre: category, sortby: 'added' }),
  radio: (category) => ({ category, sortby: 'number' }),
};

/** What a portal is asked with for a page of a category. */
export function contentPageRequest(
  type: StalkerContentType,
  category: string,
  search: string,
  page: number,
): Record<string, string> {
  return {
    action: 'get_ordered_list',
    type,
    ...LISTINGS[type](category),
    ...(search !== '' && { search }),
    p: String(page),
  };
}
