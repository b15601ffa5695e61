/*
 * Lets the user tick categories of one portal and content type, and stores the result in one go.
 * The ticks live in a local set of ids, filled from the lock service at the start; the rows and
 * the count are derived from it, and toggling replaces it. Only save() hands the outcome back to
 * the service, so closing the dialog in another way leaves the stored locks as they were.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { TranslatePipe } from '@ngx-translate/core';
import type { StalkerCategoryType } from '~common/content-place';
import { readFlag } from '~common/portals/fields';
import { toTrimmedString } from '~common/text/loose-values';
import { normalizeSearchText } from '~common/text/plain-text';
import { NoticesService } from '~/core/dialogs/notices.service';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { CategoryChoicesComponent } from './category-choices.component';
import { ParentalLockService } from './parental-lock.service';

export interface StalkerCategoryLockDialogData {
  playlistId: string;
  contentType: StalkerCategoryType;
  /** All of this type, without the list of all. */
  categories: { category_id: string | number; category_name: string; censored?: unknown }[];
}

/** Locks and unlocks several categories of a Stalker portal at once. Closes with true when they were saved. */
@Component({
  selector: 'app-stalker-category-lock-dialog',
  templateUrl: './stalker-category-lock-dialog.component.html',
  styleUrl: './stalker-category-lock-dialog.component.scss',
  imports: [AmountPipe, CategoryChoicesComponent, MatButton, MatDialogModule, TranslatePipe],
})
export class StalkerCategoryLockDialogComponent {
  private readonly data = inject<StalkerCategoryLockDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown, boolean>>(MatDialogRef);
  private readonly lock = inject(ParentalLockService);
  private readonly notices = inject(NoticesService);

  /**
   * Portals give ids as numbers or as text; they are brought to one form so that they can be found
   * in the set of locked ids.
   */
  private readonly categories = this.data.categories.map((category) => ({
    id: toTrimmedString(category.category_id),
    name: category.category_name,
    isAdult: readFlag(category.censored),
  }));
  private readonly adultIds = this.categories.filter(({ isAdult }) => isAdult).map(({ id }) => id);
  private readonly lockedIds = signal<ReadonlySet<string>>(
    new Set(this.lock.lockedStalkerIds(this.data.playlistId, this.data.contentType)),
  );

  protected readonly hasAdultCategories = this.adultIds.length > 0;
  protected readonly searchTerm = signal('');
  protected readonly isSaving = signal(false);
  protected readonly rows = computed(() => {
    // Names and term go through the same normalizing before they are compared. A term that comes
    // out empty keeps all rows, since any text includes ''.
    const term = normalizeSearchText(this.searchTerm());
    return this.categories
      .filter(({ name }) => normalizeSearchText(name).includes(term))
      .map((category) => ({ ...category, isLocked: this.lockedIds().has(category.id) }));
  });
  /**
   * Counted through the categories and not by the size of the set, which can also hold locks of
   * categories that are not in this list. The search does not change the count.
   */
  protected readonly lockedCount = computed(
    () => this.categories.filter(({ id }) => this.lockedIds().has(id)).length,
  );

  constructor() {
    // Also runs once at the start, so the dialog closes even if the lock was already active when
    // it opened. The ticks made so far are dropped.
    effect(() => {
      if (this.lock.active()) this.dialog.close(false);
    });
  }

  protected toggle(id: string): void {
    // Works on a copy, because a signal compares by reference and would not report a set that was
    // changed in place.
    const ids = new Set(this.lockedIds());
    // delete() answers whether the id was there: a locked one is taken out, any other is added.
    if (!ids.delete(id)) ids.add(id);
    this.lockedIds.set(ids);
  }

  protected lockAdult(): void {
    // Only adds, so locks chosen by hand stay, and adult categories hidden by the search are
    // locked too.
    this.lockedIds.update((ids) => new Set([...ids, ...this.adultIds]));
  }

  protected async save(): Promise<void> {
    this.isSaving.set(true);
    const { playlistId, contentType } = this.data;
    const listed = new Set(this.categories.map(({ id }) => id));
    // With 3 and 9 stored, 3 and 5 listed and only 5 ticked, this gives [5]. The update below then
    // keeps 9, which is not listed, drops 3 and stores [9, 5].
    const locked = [...listed].filter((id) => this.lockedIds().has(id));
    // A category that the portal left out this time keeps its lock.
    const isSaved = await this.lock.setStalkerLocks(playlistId, contentType, (current) => [
      ...current.filter((id) => !listed.has(id)),
      ...locked,
    ]);
    this.isSaving.set(false);
    // After a failure the dialog stays open with its ticks, so the user can save again.
    if (isSaved) this.dialog.close(true);
    else this.notices.show('PARENTAL_LOCK.SAVE_FAILED', { action: 'CLOSE', error: true });
  }
}
