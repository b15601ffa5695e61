/*
 * Checks how queuing a past programme turns addresses and download answers into notices. The
 * downloads service is a mock that is always available, so the tests control its answer and count
 * the calls that reach it. Each test gets a fresh service and therefore an empty set of pending
 * programmes.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DownloadActionResult } from '~common/downloads/download';
import { NoticesService } from '~/core/dialogs/notices.service';
import { DownloadsService } from '~/library/downloads/downloads.service';
import { ArchiveDownloadsService } from './archive-downloads.service';

const startDownload = vi.fn<(request: object) => Promise<DownloadActionResult>>();
const show = vi.fn<(text: string) => void>();
const request = {
  playlistId: 'home',
  xtreamId: 7,
  title: 'News',
  catchup: { channelName: 'One', startTimestamp: 10, stopTimestamp: 20 },
};
let archive: ArchiveDownloadsService;
const outcomes = (): string[] =>
  show.mock.calls.map(([key]) => key.replace('EPG.PROGRAM_DIALOG.ARCHIVE_DOWNLOAD_', ''));

beforeEach(() => {
  startDownload.mockReset().mockResolvedValue({ success: true });
  show.mockReset();
  TestBed.configureTestingModule({
    providers: [
      { provide: DownloadsService, useValue: { isAvailable: () => true, startDownload } },
      { provide: NoticesService, useValue: { show } },
    ],
  });
  archive = TestBed.inject(ArchiveDownloadsService);
});

// The format must match as a whole, so 'm3u8x' is queued, while the extension matches in either
// case. Both TS_ONLY rows carry a successful answer, which would give QUEUED if the request got as
// far as the download. A null address can't be parsed, and that error ends as FAILED.
it.each<[string | null, DownloadActionResult, string]>([
  ['http://tv.example/7.ts?format=m3u8x', { success: true }, 'QUEUED'],
  ['http://tv.example/7.ts', { success: false, reason: 'already-downloaded' }, 'EXISTS'],
  ['http://tv.example/7.ts', { success: false, error: 'full' }, 'FAILED'],
  ['http://tv.example/7.M3U8', { success: true }, 'TS_ONLY'],
  ['http://tv.example/7?format=m3u8', { success: true }, 'TS_ONLY'],
  [null, { success: true }, 'FAILED'],
])('%s with the answer %o is %s', async (url, answer, outcome) => {
  startDownload.mockResolvedValue(answer);
  await archive.start(request, () => url);
  expect(outcomes()).toEqual([outcome]);
  if (outcome === 'QUEUED') {
    expect(startDownload).toHaveBeenCalledExactlyOnceWith({ ...request, url, contentType: 'catchup' });
  }
});

it('starts a programme once while it is on its way', async () => {
  const url = (): string => 'http://tv.example/7.ts';
  // The first call marks the programme as pending before it waits, so the second returns at once,
  // without a notice.
  await Promise.all([archive.start(request, url), archive.start(request, url)]);
  expect([startDownload.mock.calls.length, outcomes()]).toEqual([1, ['QUEUED']]);
  // The mark is gone once the first attempt ends, so the same programme can be queued again,
  // making two calls in all.
  await archive.start(request, url);
  expect(startDownload).toHaveBeenCalledTimes(2);
});
