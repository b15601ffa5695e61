import type { XtreamCategoryRow } from '~common/portals/xtream-records';
import { normalizeSearchText } from '~common/text/plain-text';
import type { CategoryChoice } from '~/library/parental-lock/category-choices.component';

/** A category while the user decides about it. */
export interface ManagedCategoryRow extends Required<CategoryChoice> {
  readonly id: number;
  readonly xtreamId: number;
  /** What is stored. */
  readonly wasShown: boolean;
}

export function toManagedCategories(
  categories: readonly XtreamCategoryRow[],
  itemCounts: ReadonlyMap<number, number>,
  lockedIds: readonly number[],
): ManagedCategoryRow[] {
  return categories.map(({ id, xtream_id: xtreamId, name, hidden }) => ({
    id,
    xtreamId,
    name,
    wasShown: !hidden,
    isShown: !hidden,
    itemCount: itemCounts.get(id) ?? 0,
    isLocked: lockedIds.includes(xtreamId),
  }));
}

export function findCategories(rows: readonly ManagedCategoryRow[], term: string): ManagedCategoryRow[] {
  const text = normalizeSearchText(term);
  return rows.filter(({ name }) => normalizeSearchText(name).includes(text));
}

/** The rows whose visibility has to be stored, as it is to be. */
export function changedCategoryIds(rows: readonly ManagedCategoryRow[], isShown: boolean): number[] {
  return rows.filter((row) => row.isShown === isShown && row.wasShown !== isShown).map(({ id }) => id);
}

/** Categories that the provider left out this time keep their lock. */
export function lockedCategoryIds(rows: readonly ManagedCategoryRow[], current: readonly number[]): number[] {
  const listed = new Set(rows.map(({ xtreamId }) => xtreamId));
  const locked = rows.filter(({ isLocked }) => isLocked).map(({ xtreamId }) => xtreamId);
  return [...current.filter((id) => !listed.has(id)), ...locked];
}
