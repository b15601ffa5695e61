/*
 * Covers the two ways in which an export ends without a file: full access is refused, or the list
 * yields nothing to write.
 */
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { NoticesService } from '~/core/dialogs/notices.service';
import { ParentalLockService } from '~/library/parental-lock/parental-lock.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistExportService } from './playlist-export.service';

const exportM3u = vi.fn();
const requestFullAccess = vi.fn();
const show = vi.fn();
beforeEach(() => {
  // The mocks are shared by the tests, so their calls and results are cleared first. The console
  // spy has to follow, or the reset would undo its silence.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      { provide: PlaylistsService, useValue: { exportM3u } },
      { provide: ParentalLockService, useValue: { requestFullAccess } },
      { provide: NoticesService, useValue: { show } },
    ],
  });
});

it('writes no locked groups without the PIN', async () => {
  requestFullAccess.mockResolvedValue(false);
  await TestBed.inject(PlaylistExportService).exportPlaylist({ _id: 'a', title: 'A' });
  // A refusal ends quietly: nothing is read and no notice appears.
  expect([exportM3u.mock.calls, show.mock.calls]).toEqual([[], []]);
});

it('says when a list cannot be read', async () => {
  requestFullAccess.mockResolvedValue(true);
  // No pieces count as a failure, so the service throws and its own catch shows the notice.
  exportM3u.mockResolvedValue([]);
  await TestBed.inject(PlaylistExportService).exportPlaylist({ _id: 'a', title: 'A' });
  expect(show.mock.calls.map(([text]) => text)).toEqual(['HOME.PLAYLISTS.EXPORT_FAILED']);
});
