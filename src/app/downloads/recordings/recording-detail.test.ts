/*
 * Exercises the detail page of one recording against a fake RecordingsService made of plain
 * signals. A shared helper builds the page and hands back those signals, the router spy and the
 * rendered element. Each test then writes a new list, waits for the fixture to settle, and checks
 * the page or the navigation.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import type { RecordingItem } from '~common/downloads/recording';
import { RecordingsService } from '~/library/downloads/recordings.service';
import { RecordingDetailComponent } from './recording-detail.component';

/**
 * Programme times come from the array index: News, at index 0, runs 20:00 to 21:00, and Harbours,
 * at index 1, runs 21:00 to 22:00.
 */
const recording: RecordingItem = {
  ...{ id: 4, channelName: 'One', startedAt: '2026-12-31T20:00:00Z', filePath: '/r.ts' },
  ...{ status: 'completed', fileAvailability: 'available' },
  programs: ['News', 'Harbours'].map((title, hour) => ({
    title,
    start: `2026-12-31T2${hour}:00:00Z`,
    stop: `2026-12-31T2${hour + 1}:00:00Z`,
  })),
};

async function open() {
  const recordings = signal([recording]);
  const isLoadingRecordings = signal(false);
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideTranslateService(),
      {
        provide: RecordingsService,
        useValue: {
          ...{ recordings, isLoadingRecordings, hasAuthoritativeRecordingList: signal(true) },
          // Loading does nothing, so the list changes only when a test sets the signal.
          loadRecordings: async () => {},
        },
      },
    ],
  });
  // Replaced because no routes are registered: a real navigation to the downloads page would find
  // no match and reject.
  const leave = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  const fixture = TestBed.createComponent(RecordingDetailComponent);
  // The id goes in as text although the recording's own id is the number 4.
  fixture.componentRef.setInput('recordingId', '4');
  await fixture.whenStable();
  const page = fixture.nativeElement as HTMLElement;
  return { recordings, isLoadingRecordings, leave, fixture, page };
}

it('shows the programmes of a recording, and what is wrong with it', async () => {
  const { recordings, fixture, page } = await open();
  expect(Array.from(page.querySelectorAll('li b'), (title) => title.textContent)).toEqual([
    'News',
    'Harbours',
  ]);
  recordings.set([{ ...recording, status: 'interrupted', errorMessage: 'The disk is full' }]);
  await fixture.whenStable();
  // No translations are loaded, so the page shows the bare keys and the test can look for them.
  expect(page.textContent).toContain('HOST.DISK_FULL');
  recordings.set([{ ...recording, status: 'failed', fileAvailability: 'missing' }]);
  await fixture.whenStable();
  expect(page.textContent).toContain('DOWNLOADS.RECORDING_DETAIL.MISSING_BODY');
});

it('leaves once when the recording is gone, however often the list comes', async () => {
  const { recordings, isLoadingRecordings, leave, fixture } = await open();
  // Each pass sets a fresh empty array, which the signal treats as a change even though the
  // content is the same. The first pass already makes the recording absent with loading finished;
  // the other two must not cause a second navigation.
  for (const isLoading of [false, true, false]) {
    recordings.set([]);
    isLoadingRecordings.set(isLoading);
    await fixture.whenStable();
  }
  expect(leave).toHaveBeenCalledExactlyOnceWith(['/workspace/downloads'], { replaceUrl: true });
});
