import { linkedSignal, type Signal } from '@angular/core';
import type { XtreamContentRow } from '~common/portals/xtream-records';
import type { XtreamTitleKey } from '../store/favorites.feature';

type TitleCategories = Pick<XtreamContentRow, 'category_id' | 'more_categories'>;

/**
 * The categories of the title on a page: those of its entry in the catalogue, else that of the address. They stay when the
 * parental lock takes the entry away, for by them the page learns that it has to close.
 */
export function createTitleCategories(
  key: () => XtreamTitleKey | null,
  catalogItem: () => XtreamContentRow | undefined,
  addressCategoryId: () => string,
): Signal<TitleCategories> {
  return linkedSignal<{ key: XtreamTitleKey | null; listed?: TitleCategories }, TitleCategories>({
    source: () => ({ key: key(), listed: catalogItem(), address: addressCategoryId() }),
    computation: ({ key, listed }, previous) => {
      if (listed) return { category_id: listed.category_id, more_categories: listed.more_categories };
      const isSame = previous !== undefined && previous.source.key === key;
      return isSame ? previous.value : { category_id: addressCategoryId() };
    },
  }).asReadonly();
}
