import { inject, Injectable } from '@angular/core';
import type { TitleMatch } from '~common/portals/xtream-records';
import { desktopBridge } from '~/core/bridge/bridge-access';
import { createLogger } from '~/core/logging/logger';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { namesOf, type SoughtNames } from './title-index';

/** Finds films and series by title in the catalogues of all Xtream sources. */
@Injectable({ providedIn: 'root' })
export class TitleMatchService {
  private readonly parentalLock = inject(ParentalLockService);
  private readonly logger = createLogger('TitleMatchService');

  readonly isAvailable = desktopBridge() !== undefined;

  /** Includes locked titles, which `visibleMatches` leaves out. Empty after a failure. */
  async matchTitles(titles: readonly SoughtNames[]): Promise<TitleMatch[]> {
    if (titles.length === 0 || this.parentalLock.withholdsEverything()) return [];
    try {
      return (await desktopBridge()?.dbMatchTitles(titles.flatMap(namesOf))) ?? [];
    } catch (error) {
      this.logger.warn('Cross-playlist title matching failed:', error);
      return [];
    }
  }

  /** Follows the parental lock where it is read in a computed value. */
  visibleMatches(matches: readonly TitleMatch[]): TitleMatch[] {
    return matches.filter(({ playlistId, type, providerCategoryId, moreCategoryIds = [] }) => {
      const lockType = type === 'movie' ? 'movies' : 'series';
      return ![providerCategoryId, ...moreCategoryIds].some((id) =>
        this.parentalLock.isXtreamCategoryLocked(playlistId, lockType, id),
      );
    });
  }
}
