import { Injectable, signal } from '@angular/core';

/** Tells lists of the web version when favourites and history have got titles that were stored without. */
@Injectable({ providedIn: 'root' })
export class CompletedTitles {
  private readonly times = signal(0);
  readonly version = this.times.asReadonly();

  announce(): void {
    this.times.update((times) => times + 1);
  }
}
