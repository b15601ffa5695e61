/*
 * Tests the download actions against a fake downloads service whose operations all give the same
 * preset answer. The operations called and the notices shown go into one log, so a test can check
 * what ran and in which order. No real dialog opens: the data passed to it is kept, and a test
 * confirms by calling onConfirm itself.
 */
import { TestBed } from '@angular/core/testing';
import type { DownloadActionResult, DownloadItem } from '~common/downloads/download';
import { type ConfirmDialogData, DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { StreamAddressCopies } from '~/library/parental-lock/stream-address-copies.service';
import { provideTranslateService } from '@ngx-translate/core';
import { DownloadActionsService } from './download-actions.service';

const film = { id: 1, status: 'completed', filePath: '/film.mkv' } as DownloadItem;

/**
 * An Error makes every operation reject; anything else is what it resolves with. `copied` is the
 * outcome of copying an address.
 */
function setUp(answer: Partial<DownloadActionResult> | Error, copied = 'copied') {
  const log: string[] = [];
  const operation = (name: string) => async () => {
    // Logged before the answer is given, so an operation that fails leaves its name too.
    log.push(name);
    if (answer instanceof Error) throw answer;
    return answer;
  };
  const names = ['playDownload', 'retryDownload', 'removeDownload', 'clearCompleted'];
  const downloads = Object.fromEntries(names.map((name) => [name, operation(name)]));
  let dialog: ConfirmDialogData | undefined;
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      DownloadActionsService,
      { provide: DownloadsService, useValue: downloads },
      { provide: StreamAddressCopies, useValue: { copy: () => Promise.resolve(copied) } },
      { provide: NoticesService, useValue: { show: (text: string) => log.push(text) } },
      {
        provide: DialogService,
        useValue: { openConfirmDialog: (data: ConfirmDialogData) => (dialog = data) },
      },
    ],
  });
  // openDialog is a function because the dialog data arrives only after setUp has returned; a
  // plain value would stay undefined.
  return { actions: TestBed.inject(DownloadActionsService), log, openDialog: () => dialog };
}

it.each<[string, Partial<DownloadActionResult> | Error, string[]]>([
  ['success', { success: true }, ['playDownload']],
  ['file-missing', { success: false, reason: 'file-missing' }, ['playDownload', 'DOWNLOADS.FILE_NOT_FOUND']],
  ['failed', { success: false, error: 'no' }, ['playDownload', 'DOWNLOADS.FILE_ACTION_ERROR']],
  ['failed', new Error('no'), ['playDownload', 'DOWNLOADS.FILE_ACTION_ERROR']],
])('playing ends as %s after %j', async (outcome, answer, expected) => {
  const { actions, log } = setUp(answer);
  expect(await actions.run({ type: 'play', item: film })).toBe(outcome);
  expect(log).toEqual(expected);
});

it('runs one action for each item at a time', async () => {
  const { actions, log } = setUp({ success: false, error: 'no room' });
  // Not awaited, so the item is still pending when the second call comes in.
  const first = actions.run({ type: 'retry', item: film });
  expect(await actions.run({ type: 'retry', item: film })).toBe('ignored');
  expect(await first).toBe('failed');
  expect(log).toEqual(['retryDownload', 'DOWNLOADS.ACTION_FAILED: no room']);
  // A failure must release the id too, or the item could not be tried again.
  expect(actions.pendingIds().size).toBe(0);
});

it('removes after a question', async () => {
  const { actions, log, openDialog } = setUp({ success: true });
  // Opening the question counts as 'ignored', since nothing has been removed yet.
  expect(await actions.run({ type: 'remove', item: film })).toBe('ignored');
  expect(log).toEqual([]);
  openDialog()?.onConfirm();
  // There is no await after onConfirm, so this also requires that the removal is called
  // synchronously.
  expect(log).toEqual(['removeDownload']);
});

it.each([
  ['copied', ['DOWNLOADS.URL_COPIED']],
  ['refused', []],
  ['failed', ['DOWNLOADS.URL_COPY_FAILED']],
])('says of an address that is %s: %j', async (outcome, expected) => {
  const { actions, log } = setUp({}, outcome);
  await actions.run({ type: 'copy-url', item: film });
  expect(log).toEqual(expected);
});
