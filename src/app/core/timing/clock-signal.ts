import { DestroyRef, inject, type Signal, signal } from '@angular/core';

/** The current time in epoch milliseconds, renewed while the surrounding view or service lives. */
export function clockSignal(periodMs = 30_000): Signal<number> {
  const now = signal(Date.now());
  const timer = setInterval(() => now.set(Date.now()), periodMs);
  inject(DestroyRef).onDestroy(() => clearInterval(timer));
  return now.asReadonly();
}
