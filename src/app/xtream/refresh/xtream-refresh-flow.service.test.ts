import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Store } from '@ngrx/store';
import { provideTranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DatabaseOperationOptions } from '~/core/database/database-operation';
import { DatabaseService } from '~/core/database/database.service';
import { type ConfirmDialogData, DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { PlaybackPositionBridge } from '~/library/positions/playback-position-bridge';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PendingRestoreService } from '~/playlists/refresh/pending-restore.service';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { XtreamRefreshFlowService } from './xtream-refresh-flow.service';

const playlist = { _id: 'a', serverUrl: 'http://tv.example.org' };
const film = (xtreamId: number) => ({ contentType: 'movie' as const, xtreamId });
const position = { contentXtreamId: 1, contentType: 'vod' as const, positionSeconds: 9 };

const deleteXtreamPlaylistContent =
  vi.fn<(id: string, options: DatabaseOperationOptions) => Promise<unknown>>();
const getAllPlaybackPositions = vi.fn();
const updatePlaylistMeta = vi.fn();
const openConfirmDialog = vi.fn<(data: ConfirmDialogData) => void>();
const dispatch = vi.fn();
const navigate = vi.fn();
const show = vi.fn();
const report = vi.fn();
beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  localStorage.clear();
  openConfirmDialog.mockImplementation(({ onConfirm }) => onConfirm());
  getAllPlaybackPositions.mockResolvedValue([position]);
  updatePlaylistMeta.mockImplementation((patch) => of(patch));
  deleteXtreamPlaylistContent.mockImplementation(async (_, { operationId = '', onEvent }) => {
    onEvent?.({
      operationId,
      operation: 'delete-xtream-content',
      status: 'progress',
      phase: 'deleting-content',
      current: 5,
      total: 9,
    });
    return { hiddenCategories: [], favorites: [film(2)], recentlyViewed: [] };
  });
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: DatabaseService, useValue: { deleteXtreamPlaylistContent } },
      { provide: PlaybackPositionBridge, useValue: { getAllPlaybackPositions } },
      { provide: PlaylistsService, useValue: { updatePlaylistMeta } },
      { provide: DialogService, useValue: { openConfirmDialog } },
      { provide: NoticesService, useValue: { show } },
      { provide: Store, useValue: { dispatch } },
      { provide: Router, useValue: { navigate } },
    ],
  });
});

const refresh = (): Promise<void> => TestBed.inject(XtreamRefreshFlowService).refresh(playlist, report);

it('keeps what the user made of the catalogue, with what still waits from a refresh before', async () => {
  const parked = TestBed.inject(PendingRestoreService);
  parked.park('a', { hiddenCategories: [], favorites: [film(1)], recentlyViewed: [], playbackPositions: [] });
  await refresh();
  expect(parked.get('a')).toMatchObject({ favorites: [film(2), film(1)], playbackPositions: [position] });
  const [patch] = updatePlaylistMeta.mock.lastCall ?? [];
  expect(dispatch).toHaveBeenCalledWith(
    PlaylistActions.updatePlaylistMeta({ playlist: patch, persist: false }),
  );
  expect(navigate).toHaveBeenCalledWith(['/workspace', 'xtreams', 'a']);
  expect(report.mock.calls.map(([preparation]) => preparation?.phase)).toEqual([
    'collecting-user-data',
    'deleting-content',
    undefined,
  ]);
});

it('deletes nothing when the positions cannot be read, or the user declines', async () => {
  getAllPlaybackPositions.mockRejectedValue(new Error('locked'));
  await refresh();
  expect(show).toHaveBeenCalledOnce();
  openConfirmDialog.mockImplementation(({ onCancel }) => onCancel?.());
  await refresh();
  expect(deleteXtreamPlaylistContent).not.toHaveBeenCalled();
  expect(report).toHaveBeenLastCalledWith(undefined);
});
