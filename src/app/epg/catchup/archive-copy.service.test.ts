/*
 * Checks which archive addresses reach the clipboard and which notice follows. Only the clipboard,
 * the notices and, in one test, the parental lock are faked, so the copy service runs together
 * with the real address-copying service behind it. The mocks are shared by the tests and reset
 * before each one.
 */
import { Clipboard } from '@angular/cdk/clipboard';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { ArchiveCopyService, type ArchiveUrlSource } from './archive-copy.service';

const [copy, show] = [vi.fn<(text: string) => boolean>(), vi.fn<(text: string) => void>()];
/**
 * Cuts the common prefix off the translation keys, so the tests compare only the outcome.
 */
const outcomes = (): string[] => show.mock.calls.map(([key]) => key.replace('EPG.PROGRAM_DIALOG.', ''));

beforeEach(() => {
  copy.mockReset().mockReturnValue(true);
  show.mockReset();
  TestBed.configureTestingModule({
    providers: [
      { provide: Clipboard, useValue: { copy } },
      { provide: NoticesService, useValue: { show } },
    ],
  });
});

// An address may come directly or as a promise, and both are awaited alike. The rtmp case shows
// that a valid address still fails when its protocol isn't http or https.
it.each<[string, ArchiveUrlSource, string]>([
  ['a web address', () => 'https://tv.example/1.ts', 'ARCHIVE_URL_COPIED'],
  ['another kind of address', async () => 'rtmp://tv.example/1', 'ARCHIVE_URL_FAILED'],
  ['no address', () => null, 'ARCHIVE_URL_FAILED'],
  ['a failure', () => Promise.reject(new Error('offline')), 'ARCHIVE_URL_FAILED'],
])('reports %s', async (_, getUrl, outcome) => {
  await TestBed.inject(ArchiveCopyService).copy(getUrl, 'a');
  expect(outcomes()).toEqual([outcome]);
  expect(copy).toHaveBeenCalledTimes(outcome === 'ARCHIVE_URL_COPIED' ? 1 : 0);
});

it('gives the login of an account only to who may have all of it', async () => {
  const requestFullAccess = vi.fn(async () => false);
  // Must come before the service is injected, as providers can't be overridden once the injector
  // exists.
  TestBed.overrideProvider(ParentalLockService, { useValue: { requestFullAccess } });
  const service = TestBed.inject(ArchiveCopyService);
  const withLogin = (): string => 'http://tv.example/timeshift/ann/secret/60/2030-01-01:20-00/1.ts';
  await service.copy(withLogin, 'a');
  // A refusal is silent: nothing is copied, and no failure notice appears either.
  expect([copy.mock.calls.length, outcomes()]).toEqual([0, []]);
  requestFullAccess.mockResolvedValue(true);
  await service.copy(withLogin, 'a');
  expect(copy).toHaveBeenCalledWith(withLogin());
  expect(requestFullAccess).toHaveBeenCalledWith('a');
});

it('copies only what was asked for last', async () => {
  const service = TestBed.inject(ArchiveCopyService);
  // Filled in as soon as the first copy starts, because the service calls the address source
  // before its first wait.
  let answerFirst: (url: string) => void = () => undefined;
  const first = service.copy(() => new Promise((resolve) => (answerFirst = resolve)), 'a');
  await service.copy(() => 'https://tv.example/2.ts', 'a');
  // The older request gets its answer after the newer one has finished. It must neither replace
  // the clipboard's content nor add a second notice.
  answerFirst('https://tv.example/1.ts');
  await first;
  expect(copy.mock.calls).toEqual([['https://tv.example/2.ts']]);
  expect(outcomes()).toEqual(['ARCHIVE_URL_COPIED']);
});
