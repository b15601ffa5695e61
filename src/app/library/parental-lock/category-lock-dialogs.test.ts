import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { CategoryLockMenuComponent } from './category-lock-menu.component';
import { ParentalLockService } from './parental-lock.service';
import {
  StalkerCategoryLockDialogComponent,
  type StalkerCategoryLockDialogData,
} from './stalker-category-lock-dialog.component';

const active = signal(false);
let locked: string[];
let canSave: boolean;
const lock = {
  active,
  lockedStalkerIds: () => locked,
  // Mimics a save that can be refused: with `canSave` false, `locked` stays as it was and the
  // promise resolves to false instead of rejecting.
  setStalkerLocks: (_playlistId: string, _type: string, update: (ids: string[]) => string[]) => {
    if (canSave) locked = update(locked);
    return Promise.resolve(canSave);
  },
};
/**
 * Matches part of the text or of the aria-label. The leading dot in names such as '.LOCK_CATEGORY'
 * matters: without it, the name would also be found inside 'UNLOCK_CATEGORY'.
 */
const press = (name: string): void => {
  const button = Array.from(document.querySelectorAll<HTMLElement>('button')).find((candidate) =>
    [candidate.textContent, candidate.getAttribute('aria-label')].some((text) => text?.includes(name)),
  );
  // Throws when no button matches. The menu test relies on that to retry inside `vi.waitFor`.
  button!.click();
};

beforeEach(() => {
  active.set(false);
  // '1' belongs to Drama, whose id the dialog gets as the number 1; 'gone' matches none of its
  // categories.
  locked = ['1', 'gone'];
  canSave = true;
  TestBed.configureTestingModule({
    providers: [provideTranslateService(), { provide: ParentalLockService, useValue: lock }],
  });
});

describe('the dialog for the categories of a Stalker portal', () => {
  /** Answers what the dialog closes with, once it has. */
  async function open(): Promise<unknown[]> {
    const data: StalkerCategoryLockDialogData = {
      playlistId: 'a',
      contentType: 'vod',
      categories: [
        { category_id: 1, category_name: 'Drama' },
        { category_id: '2', category_name: 'Kids' },
        { category_id: '3', category_name: 'Night', censored: 1 },
      ],
    };
    const dialog = TestBed.inject(MatDialog).open<unknown, unknown, boolean>(
      StalkerCategoryLockDialogComponent,
      {
        data,
      },
    );
    const result: unknown[] = [];
    dialog.afterClosed().subscribe((saved) => result.push(saved));
    // The rows render asynchronously, so pressing a button before they exist would fail.
    await vi.waitFor(() => expect(document.querySelectorAll('[data-row]')).toHaveLength(3));
    return result;
  }

  it('saves its changes and keeps the lock of a category that is not listed', async () => {
    const result = await open();
    press('.UNLOCK_CATEGORY: Drama');
    press('.LOCK_ADULT');
    press('SAVE');
    await vi.waitFor(() => expect(result).toEqual([true]));
    // Starting from ['1', 'gone'], unlocking Drama removes '1', and locking adult categories adds
    // '3', the one marked `censored`. 'gone' survives because the save edits the stored list
    // rather than replacing it with the listed ids.
    expect(locked).toEqual(['gone', '3']);
  });

  it('stays open when saving fails, and closes when the program locks itself', async () => {
    canSave = false;
    const result = await open();
    press('SAVE');
    await vi.waitFor(() => expect(document.querySelector('mat-snack-bar-container')).not.toBeNull());
    expect(result).toEqual([]);
    // The lock becoming active closes the dialog with false, so the caller can tell this from a
    // successful save.
    active.set(true);
    await vi.waitFor(() => expect(result).toEqual([false]));
  });
});

it('offers to lock an open category, and to unlock a locked one', async () => {
  const fixture = TestBed.createComponent(CategoryLockMenuComponent);
  const requests: boolean[] = [];
  fixture.componentInstance.toggleRequested.subscribe((isLocked) => requests.push(isLocked));
  await fixture.whenStable();
  for (const [isLocked, label] of [
    [false, '.LOCK_CATEGORY'],
    [true, '.UNLOCK_CATEGORY'],
  ] as const) {
    // `defaultPrevented` stays false on an event that is not cancelable, whatever the handler
    // does.
    const event = new MouseEvent('contextmenu', { cancelable: true });
    fixture.componentInstance.open(event, isLocked);
    expect(event.defaultPrevented).toBe(true);
    // The menu opens in a later task, so the press is repeated until its item exists.
    await vi.waitFor(() => press(label));
  }
  expect(requests).toEqual([true, false]);
});
