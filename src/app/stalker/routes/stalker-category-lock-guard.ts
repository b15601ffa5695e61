import { inject } from '@angular/core';
import { type CanActivateFn, Router } from '@angular/router';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';

/** Asks for the PIN before a locked category opens. */
export function stalkerCategoryLockGuard(type: 'vod' | 'series'): CanActivateFn {
  return async ({ paramMap, pathFromRoot }) => {
    const lock = inject(ParentalLockService);
    const router = inject(Router);
    await lock.initialize();
    const playlistId = pathFromRoot.map((route) => route.paramMap.get('id')).find(Boolean);
    const categoryId = paramMap.get('categoryId');
    if (!lock.active() || !playlistId || !categoryId) return true;
    return (
      !lock.isStalkerCategoryLocked(playlistId, type, categoryId) ||
      (await lock.requestUnlock()) ||
      router.createUrlTree(['/workspace', 'stalker', playlistId, type])
    );
  };
}
