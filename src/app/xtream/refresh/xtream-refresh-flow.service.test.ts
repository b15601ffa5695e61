/*
 * Runs the refresh flow against mocks of its surroundings, with the request marks being the real
 * service. The cases differ in where the user is, what he answers and whether the request
 * succeeds.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { type ConfirmDialogData, DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PlaylistContextService } from '~/navigation/active-source/playlist-context.service';
import { XtreamDataSource } from '~/playlists/xtream/xtream-data-source';
import { XtreamRefreshRequests } from '../import/refresh-requests';
import { XtreamStore } from '../store/xtream.store';
import { XtreamRefreshFlowService } from './xtream-refresh-flow.service';

const requestRefresh = vi.fn<(id: string) => Promise<void>>();
const openConfirmDialog = vi.fn<(data: ConfirmDialogData) => void>();
const navigate = vi.fn();
const show = vi.fn();
const routePlaylistId = vi.fn<() => string | null>();
/**
 * The store already holds source "a", the same one that is refreshed, so the flow has to deal with
 * an open source.
 */
const xtream = { playlistId: () => 'a', openPlaylist: vi.fn(), retryContentInitialization: vi.fn() };
beforeEach(() => {
  // The reset also removes the implementations, so the defaults have to be set after it: the
  // request succeeds and the dialog confirms at once. The route's id is left undefined, which
  // stands for a user outside the source.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  requestRefresh.mockResolvedValue();
  openConfirmDialog.mockImplementation(({ onConfirm }) => onConfirm());
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: XtreamDataSource, useValue: { requestRefresh } },
      { provide: DialogService, useValue: { openConfirmDialog } },
      { provide: NoticesService, useValue: { show } },
      { provide: Router, useValue: { navigate } },
      { provide: PlaylistContextService, useValue: { routePlaylistId } },
      { provide: XtreamStore, useValue: xtream },
    ],
  });
});

const refresh = (): Promise<void> =>
  TestBed.inject(XtreamRefreshFlowService).refresh({ _id: 'a', serverUrl: 'http://tv.example.org' });

it('opens the source anew, and says that the user waits for its lists', async () => {
  await refresh();
  expect(xtream.openPlaylist).toHaveBeenCalledWith(null);
  expect(navigate).toHaveBeenCalledWith(['/workspace', 'xtreams', 'a']);
  const requests = TestBed.inject(XtreamRefreshRequests);
  // The mark can be taken only once: the first call gets true and clears it, the second gets
  // false.
  expect([requests.take('a'), requests.take('a')]).toEqual([true, false]);
});

// With the route on the same source, the content is loaded again in place. The store is not
// emptied and no navigation happens, which the two empty call lists show.
it('leaves the user where he is in the source', async () => {
  routePlaylistId.mockReturnValue('a');
  await refresh();
  expect(xtream.retryContentInitialization).toHaveBeenCalledOnce();
  expect([xtream.openPlaylist, navigate].map(({ mock }) => mock.calls)).toEqual([[], []]);
});

it('does nothing when the user declines, and says when it could not begin', async () => {
  // Holds for one call only; the second refresh falls back to the confirming dialog and so reaches
  // the rejected request.
  openConfirmDialog.mockImplementationOnce(({ onCancel }) => onCancel?.());
  await refresh();
  expect(requestRefresh).not.toHaveBeenCalled();
  requestRefresh.mockRejectedValue(new Error('locked'));
  await refresh();
  // Counts both runs: the failure gives the one notice, so declining gave none.
  expect(show).toHaveBeenCalledOnce();
  expect(navigate).not.toHaveBeenCalled();
});
