import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, expect, it, vi } from 'vitest';
import { DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistsService } from '../records/playlists.service';
import { PlaylistBusyService } from '../refresh/playlist-busy.service';
import { PlaylistActions } from '../store/playlist.actions';
import { playlistReducer } from '../store/playlist.reducer';
import { selectAllPlaylists } from '../store/playlist.selectors';
import { PlaylistDeleteActionService } from './playlist-delete-action.service';

const deletePlaylist = vi.fn();
const show = vi.fn();
let confirmed: Promise<void>;
beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  const openConfirmDialog = ({ onConfirm }: { onConfirm: () => Promise<void> }): void =>
    void (confirmed = onConfirm());
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService(),
      { provide: PlaylistsService, useValue: { deletePlaylist } },
      { provide: DialogService, useValue: { openConfirmDialog } },
      { provide: NoticesService, useValue: { show } },
      { provide: SettingsStore, useValue: { epgUrl: () => [] } },
    ],
  });
});

it.each([
  [async () => ({ cleanupWarnings: 1 }), 'SUCCESS', 0],
  [() => Promise.reject(new Error('locked')), 'FAILED', 1],
])('takes a source off the list only when it is gone', async (answer, notice, left) => {
  const store = TestBed.inject(Store);
  const busy = TestBed.inject(PlaylistBusyService);
  store.dispatch(PlaylistActions.playlistAdded({ playlist: { _id: 'a' } }));
  deletePlaylist.mockImplementation(() => {
    expect(busy.isBusy('a')).toBe(true);
    return answer();
  });
  TestBed.inject(PlaylistDeleteActionService).confirmAndDelete({ _id: 'a' });
  await confirmed;
  expect(store.selectSignal(selectAllPlaylists)()).toHaveLength(left);
  expect(show.mock.calls.map(([key]) => key)).toEqual([`HOME.PLAYLISTS.REMOVE_DIALOG.${notice}`]);
  expect(busy.isBusy('a')).toBe(false);
});
