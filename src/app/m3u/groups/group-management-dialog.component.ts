/*
 * Lets a dialog edit two sets of group titles, hidden and locked, that start from the data it is
 * opened with. The rows for the template are computed from the groups, the search term and both
 * sets, so each toggle shows at once. Nothing leaves the dialog until `save` turns the sets back
 * into arrays and closes with them. Closing in another way gives the opener no result.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { MatButton } from '@angular/material/button';
import { MAT_DIALOG_DATA, type MatDialog, MatDialogModule, MatDialogRef } from '@angular/material/dialog';
import { MatIcon } from '@angular/material/icon';
import { TranslatePipe } from '@ngx-translate/core';
import { normalizeSearchText } from '~common/text/plain-text';
import { AmountPipe } from '~/core/locale/amount.pipe';
import { injectTranslator } from '~/core/locale/translator';
import { CategoryChoicesComponent } from '~/library/parental-lock/category-choices.component';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { type ChannelGroup, groupDisplayName, hasInTitle } from './group-list';

export interface GroupManagementDialogData {
  /** Every group of the source, in the order to show. */
  groups: readonly ChannelGroup[];
  hiddenGroupTitles: readonly string[];
  /** Absent while groups can't be locked. */
  lockedGroupTitles?: readonly string[];
}

export interface GroupManagementResult {
  hiddenGroupTitles: string[];
  /** Absent where they were not to be chosen. */
  lockedGroupTitles?: string[];
}

/** Lets the user choose which groups are shown and which are locked. Closes with the choice only when it is saved. */
@Component({
  selector: 'app-group-management-dialog',
  templateUrl: './group-management-dialog.component.html',
  styleUrl: './group-management-dialog.component.scss',
  imports: [AmountPipe, CategoryChoicesComponent, MatButton, MatDialogModule, MatIcon, TranslatePipe],
})
export class GroupManagementDialogComponent {
  private readonly data = inject<GroupManagementDialogData>(MAT_DIALOG_DATA);
  private readonly dialog = inject<MatDialogRef<unknown, GroupManagementResult>>(MatDialogRef);
  private readonly lock = inject(ParentalLockService);
  private readonly translate = injectTranslator();
  /**
   * Has to stand above `hidden` and `locked`, because their initial values call `known`, which
   * reads it.
   */
  private readonly titles = this.data.groups.map(({ title }) => title);

  /**
   * An empty list still means that groups can be locked; only `undefined` turns locks off.
   */
  protected readonly showLocks = this.data.lockedGroupTitles !== undefined;
  protected readonly totalCount = this.titles.length;
  protected readonly hidden = signal(this.known(this.data.hiddenGroupTitles));
  protected readonly locked = signal(this.known(this.data.lockedGroupTitles ?? []));
  /**
   * Right only because `known` drops stale titles first: with 10 groups and 3 hidden titles, one
   * of them gone from the source, 8 are selected.
   */
  protected readonly selectedCount = computed(() => this.totalCount - this.hidden().size);
  protected readonly searchTerm = signal('');
  protected readonly filteredGroups = computed(() => {
    const text = normalizeSearchText(this.searchTerm().trim());
    return this.data.groups
      .filter((group) => hasInTitle(group, text))
      .map(({ title, channels }) => ({
        id: title,
        name: groupDisplayName(title, this.translate),
        itemCount: channels.length,
        isShown: !this.hidden().has(title),
        isLocked: this.locked().has(title),
      }));
  });

  constructor() {
    // Closes without a result when the lock becomes active, so choices not yet saved are dropped.
    effect(() => {
      if (this.lock.active()) this.dialog.close();
    });
  }

  static open(
    dialogs: MatDialog,
    data: GroupManagementDialogData,
  ): MatDialogRef<GroupManagementDialogComponent, GroupManagementResult> {
    return dialogs.open(GroupManagementDialogComponent, {
      data,
      width: '500px',
      maxWidth: 'calc(100vw - 32px)',
    });
  }

  protected toggleGroup(title: string): void {
    this.hidden.update((titles) => toggled(titles, title));
  }

  protected toggleLock(title: string): void {
    this.locked.update((titles) => toggled(titles, title));
  }

  protected hasFound(isShown: boolean): boolean {
    return this.filteredGroups().some((group) => group.isShown === isShown);
  }

  /**
   * Changes only the groups that the search finds. With A and B hidden and B and C found, showing
   * leaves A hidden, and hiding gives A, B and C.
   */
  protected showFound(isShown: boolean): void {
    const found = new Set(this.filteredGroups().map(({ id }) => id));
    const others = [...this.hidden()].filter((title) => !found.has(title));
    this.hidden.set(new Set(isShown ? others : [...others, ...found]));
  }

  protected save(): void {
    // Filtering the source's titles gives their order there, not the order in which they were
    // toggled.
    const chosen = (titles: ReadonlySet<string>): string[] =>
      this.titles.filter((title) => titles.has(title));
    // Spreading `false` adds no key, so the result lacks `lockedGroupTitles` when locks weren't
    // offered. An empty array, in contrast, means that no group is to be locked.
    this.dialog.close({
      hiddenGroupTitles: chosen(this.hidden()),
      ...(this.showLocks && { lockedGroupTitles: chosen(this.locked()) }),
    });
  }

  /** Leaves out groups that the source has no longer. */
  private known(titles: readonly string[]): ReadonlySet<string> {
    const known = new Set(this.titles);
    return new Set(titles.filter((title) => known.has(title)));
  }
}

/**
 * Returns a new set because a signal compares by identity and would not notify for a set changed
 * in place. `delete` gives false for a title that was absent, which is then added.
 */
function toggled(titles: ReadonlySet<string>, title: string): ReadonlySet<string> {
  const changed = new Set(titles);
  if (!changed.delete(title)) changed.add(title);
  return changed;
}
