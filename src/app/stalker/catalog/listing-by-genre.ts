import { computed } from '@angular/core';
import type { StalkerRow } from '../items/stalker-catalog-items';
import { type StalkerListing, stalkerItemDedupKey } from './stalker-listing';

/** The lists of several genres as one, read one after the other. */
export class ListingByGenre<Row extends StalkerRow> {
  private readonly current = computed(() => this.listings.find((listing) => listing.hasMore()));

  readonly rows = computed((): readonly Row[] => {
    const rows = this.listings.flatMap((listing) => listing.rows());
    return [...new Map(rows.map((row) => [stalkerItemDedupKey(row), row])).values()];
  });
  /** Not known before the last genre has been read. */
  readonly total = computed(() => this.rows().length);
  readonly hasMore = computed(() => this.current() !== undefined);
  readonly isLoading = computed(() => this.current()?.isLoading() ?? false);
  /** Why the next page didn't come. The next call tries it again. */
  readonly error = computed(() => this.current()?.error() ?? null);

  constructor(private readonly listings: readonly StalkerListing<Row>[]) {}

  async readOn(): Promise<void> {
    await this.current()?.readOn();
  }
}
