import { DestroyRef, inject } from '@angular/core';

/** Calls back each time the device has its network again, as long as the caller lives. */
export function whenBackOnline(callback: () => void): void {
  addEventListener('online', callback);
  inject(DestroyRef).onDestroy(() => removeEventListener('online', callback));
}
