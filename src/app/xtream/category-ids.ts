import type { XtreamCategoryRow } from '~common/portals/xtream-records';

/** Addresses and titles name a category by its row, locks by the provider's id. Undefined when it is not among them. */
export function toProviderCategoryId(
  categories: readonly Pick<XtreamCategoryRow, 'id' | 'xtream_id'>[],
  categoryId: unknown,
): number | undefined {
  const id = Number(categoryId);
  return categories.find((category) => category.id === id)?.xtream_id;
}
