import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import type { RecordingItem } from '~common/downloads/recording';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { RecordingsService } from './recordings.service';
import { standInHost } from '../../../testing/desktop-host';

it('hides recordings of channels that the parental lock withholds', async () => {
  const recording = (id: number, groupTitle: string): RecordingItem => ({
    ...{ id, channelName: groupTitle, startedAt: '', filePath: `/${id}.ts` },
    ...{ status: 'recording', fileAvailability: 'available' },
    place: { source: 'm3u', playlistId: 'list', groupTitle },
  });
  // Has to be in place before the service is injected, because its constructor already reads the
  // list.
  standInHost({ recordingsGetList: async () => [recording(1, 'Night'), recording(2, 'News')] });
  // A signal, so that switching the lock off later recomputes the list without another load.
  const active = signal(true);
  const isM3uGroupLocked = (_id: string, group: string): boolean => group === 'Night';
  const lock = { active, withholdsEverything: () => false, isM3uGroupLocked };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: RuntimeService, useValue: { supportsRecordings: true } },
      { provide: ParentalLockService, useValue: lock },
    ],
  });
  const recordings = TestBed.inject(RecordingsService);
  await recordings.loadRecordings();
  expect(recordings.recordings().map(({ id }) => id)).toEqual([2]);
  // Both recordings are running, but the count is taken from the visible list, so the withheld one
  // is left out.
  expect(recordings.activeCount()).toBe(1);
  active.set(false);
  expect(recordings.recordings()).toHaveLength(2);
});
