import { computed, type Signal, signal } from '@angular/core';
import { createLatestRequestTracker } from '~/core/async/request-order';
import { createLogger } from '~/core/logging/logger';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import type { ParentalLockService } from '~/library/parental-lock/parental-lock.service';

const logger = createLogger('ActivityList');

/** A list of the dashboard. It outlives the page, so that a visit begins with what the last one has shown. */
export class ActivityList {
  private readonly requests = createLatestRequestTracker();
  private readonly known = signal<{ items: UnifiedCollectionItem[]; lockVersion: number } | null>(null);

  readonly isLoaded = computed(() => this.known() !== null);
  readonly items: Signal<readonly UnifiedCollectionItem[]> = computed(() => {
    const known = this.known();
    // What was read before the parental lock closed may be locked by now.
    const isOutdated = this.lock.active() && known?.lockVersion !== this.lock.version();
    return known && !isOutdated ? known.items : [];
  });

  constructor(
    private readonly lock: ParentalLockService,
    private readonly read: () => Promise<UnifiedCollectionItem[]>,
  ) {}

  /** Never rejects: after a failure the list stays as it is. */
  async reload(): Promise<void> {
    const request = this.requests.start();
    await this.lock.hostFollows();
    const lockVersion = this.lock.version();
    try {
      const items = await this.read();
      if (this.requests.isLatest(request)) this.known.set({ items, lockVersion });
    } catch (error) {
      logger.warn('A list of the dashboard could not be read:', error);
      if (this.requests.isLatest(request)) this.known.update((known) => known ?? { items: [], lockVersion });
    }
  }
}
