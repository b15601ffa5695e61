/*
 * Checks the service for running recordings against a list in a plain signal, which the tests
 * change to play the host's part. `updatePrograms` writes into that same list, so the service
 * meets the result of its own writes and has to come to rest. Time is faked and stands at the
 * start of the recording, and `TestBed.tick` runs the effects that are due.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { RecordingItem, RecordingProgram } from '~common/downloads/recording';
import { NoticesService } from '~/core/dialogs/notices.service';
import { testProgram } from '~/core/epg/test-program';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { RunningRecordings } from './running-recordings.service';

const running: RecordingItem = {
  ...{ id: 1, channelName: 'One', startedAt: '2030-01-01T20:50:00Z', filePath: '/one.ts' },
  ...{ status: 'recording', fileAvailability: 'available' },
};
const list = signal<readonly RecordingItem[]>([]);
const notices: string[] = [];

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse(running.startedAt) });
  notices.length = 0;
  // The one with id 7 has ended before the service begins, so it must never be announced. It also
  // puts the running one at index 1, where `titles` looks.
  list.set([{ ...running, id: 7, status: 'completed' }, running]);
  const updatePrograms = async (path: string, programs: RecordingProgram[]): Promise<void> =>
    list.update((items) => items.map((item) => (item.filePath === path ? { ...item, programs } : item)));
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      {
        provide: RecordingsService,
        useValue: { recordings: list, activeCount: signal(1), updatePrograms },
      },
      { provide: NoticesService, useValue: { show: (text: string) => notices.push(text) } },
    ],
  });
});
// Otherwise the faked clock would last beyond the test.
afterEach(() => vi.useRealTimers());

it('keeps each programme as it begins, also when nobody tells what is on any more', async () => {
  const recordings = TestBed.inject(RunningRecordings);
  recordings.note('/one.ts', [
    testProgram('2030-01-01T20:00:00Z', '2030-01-01T21:00:00Z', { title: 'News' }),
    testProgram('2030-01-01T21:00:00Z', '2030-01-01T22:00:00Z', { title: 'Harbours' }),
  ]);
  // An empty guide must not wipe out the programmes noted just before.
  recordings.note('/one.ts', []);
  const titles = (): string[] | undefined => {
    TestBed.tick();
    return list()[1].programs?.map(({ title }) => title);
  };
  expect(titles()).toEqual(['News']);
  // Takes the clock from 20:50 to 21:01, just past the start of the second programme. Nothing is
  // noted again in between.
  await vi.advanceTimersByTimeAsync(11 * 60_000);
  expect(titles()).toEqual(['News', 'Harbours']);
});

it.each([
  ['completed', undefined, 'EMBEDDED_MPV.PLAYER.SAVED_TO'],
  ['interrupted', 'The disk is full', 'HOST.DISK_FULL · EMBEDDED_MPV.PLAYER.SAVED_TO'],
  ['failed', 'HTTP 451', 'EMBEDDED_MPV.PLAYER.RECORDING_FAILED · HTTP 451'],
] as const)('says once that a recording has %s', (status, errorMessage, text) => {
  TestBed.inject(RunningRecordings);
  // Lets the service see the recording while it runs; without this run its end would go
  // unannounced.
  TestBed.tick();
  expect(notices).toEqual([]);
  // Both updates carry the final status and differ only in the size of the file, so the second
  // must stay silent.
  for (const fileSizeBytes of [1, 2]) {
    list.update(([old]) => [old, { ...running, status, errorMessage, fileSizeBytes }]);
    TestBed.tick();
  }
  expect(notices).toEqual([text]);
});
