/*
 * Lets the user edit a working copy of a section's categories and writes it back on save. Loading
 * merges the stored categories, the title counts of the catalogue and the parental locks into one
 * signal of rows, from which the search, the counts and the state of the bulk actions derive.
 * Edits touch only that signal, so closing without saving stores nothing. Saving writes visibility
 * first and locks second, and the dialog closes with true only if neither reports a failure.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatProgressSpinner } from '@angular/material/progress-spinner';
import { TranslatePipe } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { changeInHost } from '~/core/bridge/bridge-access';
import { NoticesService } from '~/core/dialogs/notices.service';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { createLogger } from '~/core/logging/logger';
import { CategoryChoicesComponent } from '~/library/parental-lock/category-choices.component';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { categoryTypeOf, type XtreamSection } from '~/playlists/xtream/sections';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { countTitles } from '../store/catalog-list';
import { XtreamStore } from '../store/xtream.store';
import {
  changedCategoryIds,
  findCategories,
  lockedCategoryIds,
  type ManagedCategoryRow,
  toManagedCategories,
} from './managed-categories';

export interface CategoryManagementDialogData {
  playlistId: string;
  contentType: XtreamSection;
}

/**
 * Chooses which categories of a section are shown and which are locked, as far as the program can do either. Closes
 * with true when that was saved.
 */
@Component({
  selector: 'app-category-management-dialog',
  templateUrl: './category-management-dialog.component.html',
  styleUrl: './category-management-dialog.component.scss',
  imports: [
    AmountPipe,
    CategoryChoicesComponent,
    MatButton,
    MatDialogModule,
    MatProgressSpinner,
    TranslatePipe,
  ],
})
export class CategoryManagementDialogComponent {
  private readonly data = inject<CategoryManagementDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  private readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);
  private readonly dataSource = inject(XtreamDataSource);
  private readonly catalogue = inject(XtreamStore);
  private readonly logger = createLogger('CategoryManagementDialog');
  private readonly type = categoryTypeOf(this.data.contentType);

  /**
   * Where this is false, store() sends no visibility to the host.
   */
  protected readonly supportsVisibility = inject(RuntimeService).supportsXtreamSqliteDataSource;
  /**
   * Stays false until load() has found the lock enabled and its locks readable. store() checks it
   * too, so locks that could not be read are not overwritten with what the rows say.
   */
  protected readonly showLocks = signal(false);
  protected readonly isLoading = signal(true);
  protected readonly isSaving = signal(false);
  protected readonly searchTerm = signal('');
  private readonly categories = signal<readonly ManagedCategoryRow[]>([]);
  protected readonly rows = computed(() => findCategories(this.categories(), this.searchTerm()));

  /**
   * The three counts cover all categories, whatever the search leaves in rows.
   */
  protected readonly totalCount = computed(() => this.categories().length);
  protected readonly shownCount = computed(() => this.categories().filter(({ isShown }) => isShown).length);
  protected readonly lockedCount = computed(
    () => this.categories().filter(({ isLocked }) => isLocked).length,
  );
  /**
   * This and canHideAll look at the rows found by the search, not at all categories: with only
   * shown categories among the matches there is nothing left to show, even if others are hidden.
   */
  protected readonly canShowAll = computed(
    () => !this.isSaving() && this.rows().some(({ isShown }) => !isShown),
  );
  protected readonly canHideAll = computed(
    () => !this.isSaving() && this.rows().some(({ isShown }) => isShown),
  );

  constructor() {
    // Closes the dialog as soon as the parental lock becomes active, or right away if it already
    // is. Unsaved edits are dropped.
    effect(() => {
      if (this.lock.active()) this.dialog.close(false);
    });
    void this.load();
  }

  /**
   * Serves a single row as well as a whole search result, since rows are matched by id. Changed
   * rows are copied and not mutated, so the signal notices, and wasShown keeps the stored state
   * that store() compares with.
   */
  protected change(rows: readonly ManagedCategoryRow[], change: Partial<ManagedCategoryRow>): void {
    const ids = new Set(rows.map(({ id }) => id));
    this.categories.update((all) => all.map((row) => (ids.has(row.id) ? { ...row, ...change } : row)));
  }

  /**
   * store() answers a message key instead of throwing when a write to the host fails. The dialog
   * then stays open with the edits in place, so the user can save again.
   */
  protected async save(): Promise<void> {
    this.isSaving.set(true);
    const failureKey = await this.store();
    this.isSaving.set(false);
    if (!failureKey) this.dialog.close(true);
    else this.notices.show(failureKey, { action: 'CLOSE', duration: 3000, error: true });
  }

  private async load(): Promise<void> {
    const { playlistId, contentType } = this.data;
    try {
      // The locks are made readable before lockedXtreamIds() reads them below; with the lock
      // disabled that step is skipped.
      this.showLocks.set(this.lock.enabled() && (await this.lock.ensureLocksReadable()));
      const categories = await this.dataSource.getAllCategories(playlistId, this.type);
      // Of hidden ones too, which the list beside the page leaves out.
      const itemCounts = countTitles(this.catalogue.getContentByType()(contentType), contentType, categories);
      // These are the provider's ids and not row ids; toManagedCategories compares them with
      // xtream_id.
      const lockedIds = this.lock.lockedXtreamIds(playlistId, this.type);
      this.categories.set(toManagedCategories(categories, itemCounts, lockedIds));
    } catch (error) {
      this.logger.error('Error loading categories', error);
    }
    // Also reached after a failure, so the dialog does not wait forever; the rows are then empty,
    // as they are set last.
    this.isLoading.set(false);
  }

  /** Answers what to tell the user when something could not be stored. */
  private async store(): Promise<string | undefined> {
    // One snapshot serves both steps, so an edit made during the awaits cannot end up in only one
    // of them.
    const rows = this.categories();
    try {
      // Newly hidden rows go first, then newly shown ones, each group in one call and only if it
      // has rows. If 103 was hidden and 102 shown, the calls carry [103] with true and [102] with
      // false, because the last argument says hidden, not shown.
      for (const isShown of this.supportsVisibility ? [false, true] : []) {
        const ids = changedCategoryIds(rows, isShown);
        if (ids.length > 0) await changeInHost('dbUpdateCategoryVisibility', ids, !isShown);
      }
    } catch (error) {
      this.logger.error('Error updating category visibility:', error);
      return 'HOME.PLAYLISTS.UPDATE_FAILED';
    }
    // Leaving the locks alone is no failure, so undefined lets save() finish normally. The lock is
    // asked again here because it may have become active during the awaits above.
    if (!this.showLocks() || this.lock.active()) return undefined;
    // The new list is worked out from the locks as they are at the time of writing, not from those
    // read when the dialog opened.
    const areLocksStored = await this.lock.setXtreamLocks(this.data.playlistId, this.type, (current) =>
      lockedCategoryIds(rows, current),
    );
    return areLocksStored ? undefined : 'PARENTAL_LOCK.SAVE_FAILED';
  }
}
