/*
 * Builds the menu of a watched title from its last known position: resume, mark as watched, remove
 * from the history. Each entry carries a function that does nothing until it is chosen. Both
 * changes go through one helper that reports failures, so an entry's run never has to be awaited.
 */
import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import type { UnifiedCollectionItem } from '~/library/collections/collection-item';
import { buildCollectionItemLink } from '~/library/links/collection-links';
import { isPositionWatched } from '~/library/positions/position-progress';
import { DashboardDataService } from '../activity/dashboard-data.service';
import { resumeTarget } from '../activity/watch-positions';
import type { DashboardRailAction } from './dashboard-rail-card';

const logger = createLogger('DashboardCardActions');

/** What the menu of a watched title offers. */
@Injectable({ providedIn: 'root' })
export class DashboardCardActions {
  private readonly data = inject(DashboardDataService);
  private readonly notices = inject(NoticesService);
  private readonly router = inject(Router);

  /** Reads signals. */
  ofWatchedTitle(item: UnifiedCollectionItem): DashboardRailAction[] {
    const position = this.data.positions.of(item);
    const resume = resumeTarget(position);
    const actions: DashboardRailAction[] = [];
    if (resume) {
      const { link, state } = buildCollectionItemLink('recent', item, resume);
      const run = (): void => void this.router.navigate(link, { state });
      // A film gives the plain word 'film' as its target; any other target describes an episode.
      const labelKey = resume === 'film' ? 'XTREAM.RESUME' : 'XTREAM.RESUME_EPISODE';
      actions.push({ icon: 'play_arrow', labelKey, run });
    }
    // Marking stores the length as the position, so it needs a known length. With 0 or none,
    // markWatched would return without storing anything.
    if (position?.durationSeconds && !isPositionWatched(position)) {
      const run = (): void => void this.change(this.data.markWatched(item));
      actions.push({ icon: 'check_circle', labelKey: 'XTREAM.MARK_WATCHED', run });
    }
    // Needs no position, so even a title without one can be removed.
    actions.push({
      icon: 'delete',
      labelKey: 'WORKSPACE.DASHBOARD.REMOVE_FROM_HISTORY',
      destructive: true,
      run: () => void this.change(this.data.removeFromHistory(item)),
    });
    return actions;
  }

  /**
   * Takes a change that is already running. Awaiting it inside the try is what catches its
   * rejection; the callers discard the returned promise.
   */
  private async change(change: Promise<void>): Promise<void> {
    try {
      await change;
    } catch (error) {
      logger.error('A title of the history could not be changed:', error);
      this.notices.show('WORKSPACE.DASHBOARD.ACTION_FAILED', { duration: 5000, error: true });
    }
  }
}
