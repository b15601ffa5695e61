import { effect, inject, untracked } from '@angular/core';
import type { ContentPlace } from '~common/content-place';
import { isLockedLibraryItem } from './item-lock';
import { ParentalLockService } from './parental-lock.service';

/** Calls `leave` as soon as the parental lock withholds what a page shows or plays. */
export function whenLocked(place: () => ContentPlace | null | undefined, leave: () => void): void {
  const lock = inject(ParentalLockService);
  effect(() => {
    const current = place();
    if (current && isLockedLibraryItem(lock, current)) untracked(leave);
  });
}
