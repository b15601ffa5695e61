import { inject } from '@angular/core';
import { type ActivatedRouteSnapshot, type CanActivateFn, Router } from '@angular/router';
import { isLockedLibraryItem } from '~/library/parental-lock/item-lock';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { categoryTypeOf, contentTypeOf, type XtreamSection } from '~/playlists/xtream/sections';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { toProviderCategoryId } from '../category-ids';

/** Asks for the PIN before a locked category opens, or a title of one, whatever category its address names. */
export function xtreamCategoryLockGuard(section: XtreamSection): CanActivateFn {
  return async (route) => {
    const lock = inject(ParentalLockService);
    const router = inject(Router);
    const dataSource = inject(XtreamDataSource);
    await lock.initialize();
    const playlistId = sourceOf(route);
    if (!lock.active() || !playlistId) return true;

    const categories = await dataSource.getAllCategories(playlistId, categoryTypeOf(section));
    const type = contentTypeOf(section);
    const isLocked = (categoryId: unknown, moreCategoryIds?: number[]): boolean => {
      const providerCategoryId = toProviderCategoryId(categories, categoryId);
      const place = { source: 'xtream', playlistId, type, providerCategoryId, moreCategoryIds } as const;
      return isLockedLibraryItem(lock, place);
    };
    const categoryId = Number(route.paramMap.get('categoryId'));
    const titleId = Number(route.paramMap.get('titleId'));
    // 0 stands for titles without a category, which nobody can lock.
    let mustAsk = categoryId > 0 && isLocked(categoryId);
    if (!mustAsk && titleId > 0) {
      const title = await dataSource.getContentByXtreamId(titleId, playlistId, type);
      mustAsk = !title || isLocked(title.category_id, title.more_categories);
    }
    return (
      !mustAsk ||
      (await lock.requestUnlock()) ||
      router.createUrlTree(['/workspace', 'xtreams', playlistId, section])
    );
  };
}

function sourceOf({ pathFromRoot }: ActivatedRouteSnapshot): string | undefined {
  return (
    pathFromRoot.map(({ paramMap }) => paramMap.get('id')).find((id) => id !== null && id !== '') ?? undefined
  );
}
