import { linkedSignal, type Signal } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import type { XtreamTitleKey } from '../store/favorites.feature';

type CategoryId = XtreamContentRow['category_id'];

/**
 * The category of the title on a page: that of its entry in the catalogue, else that of the address. It stays when the
 * parental lock takes the entry away, for by it the page learns that it has to close.
 */
export function createTitleCategory(
  key: () => XtreamTitleKey | null,
  catalogItem: () => XtreamContentRow | undefined,
  addressCategoryId: () => string,
): Signal<CategoryId> {
  return linkedSignal<{ key: XtreamTitleKey | null; listed?: CategoryId; address: string }, CategoryId>({
    source: () => ({ key: key(), listed: catalogItem()?.category_id, address: addressCategoryId() }),
    computation: ({ key, listed, address }, previous) =>
      listed ?? (previous?.source.key === key ? previous?.value : undefined) ?? address,
  }).asReadonly();
}
