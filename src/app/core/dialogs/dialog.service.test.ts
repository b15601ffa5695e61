/*
 * Opens real dialogs in the document through the service and checks when `onConfirm` runs and
 * where the focus goes. The tests open one with `open`, act on it and wait with `closed` before
 * they look at the outcome, since a dialog opens and closes over time. They share the document and
 * one spy, so both are put in order after each test.
 */
import { TestBed } from '@angular/core/testing';
import { MatDialog } from '@angular/material/dialog';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { type ConfirmDialogData, DialogService } from './dialog.service';

describe('DialogService', () => {
  const onConfirm = vi.fn();
  // Searches anew on each call, so it also finds buttons rendered since. The label must match
  // exactly, apart from spaces around it.
  const button = (label: string): HTMLButtonElement => {
    const buttons = Array.from(document.querySelectorAll('button'));
    return buttons.find(({ textContent }) => textContent?.trim() === label)!;
  };
  const open = async (options: Partial<ConfirmDialogData> = {}): Promise<void> => {
    TestBed.inject(DialogService).openConfirmDialog({
      title: 'Remove source?',
      message: 'Home TV is removed.',
      confirmLabel: 'Remove',
      onConfirm,
      ...options,
    });
    // No translations are loaded, so the cancel button shows its key. Once it has the focus, the
    // dialog is ready for clicks and keys.
    await vi.waitFor(() => expect(document.activeElement).toBe(button('NO')));
  };
  const closed = (): Promise<void> =>
    vi.waitFor(() => expect(document.querySelector('[role=dialog]')).toBeNull());

  beforeEach(() => {
    TestBed.configureTestingModule({ providers: [provideTranslateService()] });
    // Only elements with a size can take the focus, and here nothing is laid out.
    vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(80);
  });
  afterEach(async () => {
    // Closes what a failed test left open; otherwise the next one would find two dialogs.
    TestBed.inject(MatDialog).closeAll();
    await closed();
    onConfirm.mockReset();
    vi.restoreAllMocks();
  });

  it('confirms once, after the dialog has closed', async () => {
    await open();
    // Looks at the document at the very moment of the call. A check after `closed` couldn't tell
    // whether the callback had come too early.
    onConfirm.mockImplementation(() => expect(document.querySelector('[role=dialog]')).toBeNull());
    button('Remove').click();
    await closed();
    expect(onConfirm).toHaveBeenCalledOnce();
  });

  it.each([
    ['the cancel button', () => button('NO').click()],
    [
      'Escape',
      () => document.body.dispatchEvent(new KeyboardEvent('keydown', { keyCode: 27, bubbles: true })),
    ],
    ['a click outside', () => document.querySelector<HTMLElement>('.cdk-overlay-backdrop')!.click()],
  ])('confirms nothing after %s', async (_name, cancel) => {
    await open();
    cancel();
    await closed();
    expect(onConfirm).not.toHaveBeenCalled();
  });

  it('leaves the focus on the button of the menu that asked', async () => {
    document.body.insertAdjacentHTML(
      'beforeend',
      '<button aria-controls="menu">More</button><div role="menu" id="menu"><button>Remove it</button></div>',
    );
    button('Remove it').focus();
    await open();
    // The entry that had the focus goes while the dialog is open, so the focus can't return to it.
    // `More` was found at opening, by its `aria-controls`.
    document.getElementById('menu')!.remove();
    button('NO').click();
    await closed();
    expect(document.activeElement).toBe(button('More'));
    button('More').remove();
  });
});
