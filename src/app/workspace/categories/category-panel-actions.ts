/*
 * Carries out the locking, unlocking and managing of categories for the panel that creates it,
 * working on two signals it is handed: the place shown and its source. A request for the context
 * menu goes through openLockMenu, which remembers the category, to toggleLock, which uses it up.
 * manageCategories asks for the PIN, lets the source load the dialog and opens it, checking after
 * each wait that the user is still at the same place.
 */
import { computed, DestroyRef, inject, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { MatDialog } from '@angular/material/dialog';
import type { CategoryLockMenuComponent } from '~/library/parental-lock/category-lock-menu.component';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import type {
  CategoryContextMenuRequest,
  CategoryRecord,
} from '~/widgets/categories/category-view.component';
import { CategoryLockActionService, type CategoryLockTarget } from './category-lock-action.service';
import { type CategoryPanelSource, type CategoryPlace, isAllCategory } from './category-panel';

/** What the panel of categories offers besides choosing one. To be made where a component may inject. */
export class CategoryPanelActions {
  private readonly dialogs = inject(MatDialog);
  private readonly destroyRef = inject(DestroyRef);
  private readonly lock = inject(ParentalLockService);
  private readonly categoryLock = inject(CategoryLockActionService);
  private lockTarget: CategoryLockTarget | null = null;

  readonly withholdsAll = this.lock.withholdsEverything;
  readonly withheldCount = computed(() => this.source()?.lockedCount() ?? 0);

  constructor(
    private readonly place: Signal<CategoryPlace>,
    private readonly source: Signal<CategoryPanelSource | null>,
  ) {}

  /** Also while the open lock shows the category. */
  readonly isLocked = (item: CategoryRecord): boolean =>
    this.categoryLock.enabled() && !isAllCategory(item) && this.categoryLock.isLocked(this.targetOf(item));

  unlock(): void {
    void this.lock.requestUnlock();
  }

  /** Opens the menu that locks the category, unless the lock is switched off. */
  openLockMenu({ item, event }: CategoryContextMenuRequest, menu: CategoryLockMenuComponent): void {
    if (!this.categoryLock.enabled() || isAllCategory(item)) return;
    // toggleLock gets only the new state, so the category the menu was opened for has to be kept
    // until then.
    this.lockTarget = this.targetOf(item);
    menu.open(event, this.isLocked(item));
  }

  toggleLock(isLocked: boolean): void {
    const target = this.lockTarget;
    // Cleared before saving, so that one opening of the menu leads to one change at most; a
    // further call finds null and does nothing.
    this.lockTarget = null;
    if (target) void this.categoryLock.setLocked(target, isLocked);
  }

  /** Opens the dialog for all categories, if the user is still there after the PIN and the loading. */
  async manageCategories(): Promise<void> {
    // Read once and compared by identity later: the panel makes a new place object on each change
    // of its inputs, so leaving and coming back also counts as having moved on.
    const [place, source] = [this.place(), this.source()];
    const isCurrent = (): boolean =>
      !this.destroyRef.destroyed && this.place() === place && source?.management() === 'enabled';
    // The first check spares the user a PIN prompt that could lead nowhere.
    if (!isCurrent() || !(await this.lock.requestUnlock()) || !isCurrent()) return;
    const dialog = await source?.loadManagementDialog();
    if (!dialog || !isCurrent()) return;
    this.dialogs
      .open(dialog.component, {
        data: dialog.data,
        width: '500px',
        maxWidth: 'calc(100vw - 32px)',
      })
      .afterClosed()
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((isSaved) => isSaved && dialog.onSaved?.());
  }

  private targetOf(item: CategoryRecord): CategoryLockTarget {
    const { context, section } = this.place();
    return { ...context, section, item };
  }
}
