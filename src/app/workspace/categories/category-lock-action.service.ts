import { inject, Injectable } from '@angular/core';
import { NoticesService } from '~/core/dialogs/notices.service';
import {
  stalkerCategories,
  stalkerLockCategoryType,
  xtreamCategories,
  xtreamLockCategoryType,
} from '~/library/parental-lock/lock-map';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type { WorkspaceProvider, WorkspaceSection } from '~/navigation/workspace-route';
import type { CategoryRecord } from '~/widgets/categories/category-view.component';

/** A category of a section of a source. */
export interface CategoryLockTarget {
  provider: WorkspaceProvider;
  playlistId: string;
  section: WorkspaceSection;
  item: CategoryRecord;
}

interface CategoryLock {
  isLocked: boolean;
  /** Answers whether the change is stored. */
  change(isLocked: boolean): Promise<boolean>;
}

/** Locks single categories, after the PIN where it is needed. */
@Injectable({ providedIn: 'root' })
export class CategoryLockActionService {
  private readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);

  /** Whether the parental lock is switched on, open or not. */
  readonly enabled = this.lock.enabled;

  isLocked(target: CategoryLockTarget): boolean {
    return this.lockOf(target)?.isLocked ?? false;
  }

  /** Answers whether the change is stored. A PIN that isn't entered ends it without a word. */
  async setLocked(target: CategoryLockTarget, isLocked: boolean): Promise<boolean> {
    if (!(await this.lock.requestUnlock())) return false;
    const isStored = await this.persist(target, isLocked);
    if (!isStored) this.notices.show('PARENTAL_LOCK.SAVE_FAILED', { action: 'CLOSE', error: true });
    return isStored;
  }

  async persist(target: CategoryLockTarget, isLocked: boolean): Promise<boolean> {
    return (await this.lockOf(target)?.change(isLocked)) ?? false;
  }

  /** Null for what can't be locked. */
  private lockOf({ provider, playlistId, section, item }: CategoryLockTarget): CategoryLock | null {
    if (provider === 'xtreams') {
      const type = xtreamLockCategoryType(section);
      const id = type && xtreamCategories(type).toId(item.xtream_id ?? item.category_id);
      if (type === null || id === null) return null;
      return {
        isLocked: this.lock.lockedXtreamIds(playlistId, type).includes(id),
        change: (isLocked) => this.lock.setXtreamLocks(playlistId, type, withOrWithout(id, isLocked)),
      };
    }
    const type = stalkerLockCategoryType(section);
    const id = type && stalkerCategories(type).toId(item.category_id ?? item.id);
    if (type === null || id === null) return null;
    return {
      isLocked: this.lock.lockedStalkerIds(playlistId, type).includes(id),
      change: (isLocked) => this.lock.setStalkerLocks(playlistId, type, withOrWithout(id, isLocked)),
    };
  }
}

function withOrWithout<Id>(id: Id, isIncluded: boolean): (ids: readonly Id[]) => readonly Id[] {
  return (ids) => [...ids.filter((other) => other !== id), ...(isIncluded ? [id] : [])];
}
