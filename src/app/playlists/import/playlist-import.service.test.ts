import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { provideStore, Store } from '@ngrx/store';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistsService } from '../records/playlists.service';
import { playlistReducer } from '../store/playlist.reducer';
import { selectAllPlaylists } from '../store/playlist.selectors';
import { PlaylistImportService } from './playlist-import.service';

const playlists = {
  addPlaylist: vi.fn(),
  importPlaylist: vi.fn(),
  deletePlaylist: vi.fn(),
  updatePlaylistMeta: vi.fn(),
};
const navigate = vi.fn();
const show = vi.fn();
let service: PlaylistImportService;
beforeEach(() => {
  // The mocks are shared by all tests, so their calls and answers must go before each one.
  // Afterwards they return undefined until a test gives them an answer.
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: PlaylistsService, useValue: playlists },
      { provide: SettingsStore, useValue: { getTrustOptions: () => ({}) } },
      { provide: NoticesService, useValue: { show } },
      { provide: Router, useValue: { navigate } },
    ],
  });
  service = TestBed.inject(PlaylistImportService);
});

/**
 * Counts what reached the store, which happens only when a source is opened.
 */
const listed = (): number => TestBed.inject(Store).selectSignal(selectAllPlaylists)().length;

it('lists and opens what was stored', async () => {
  const portal = { _id: 'a', macAddress: '00:1A:79:00:00:00' };
  playlists.addPlaylist.mockResolvedValue(portal);
  playlists.importPlaylist.mockResolvedValue({ _id: 'b' });
  expect(await service.add(portal)).toBe(true);
  expect(await service.addM3u({ text: '#EXTM3U', title: 'tv' })).toBe(true);
  // The MAC address makes the first record a Stalker portal; the second has no portal fields and
  // opens as an M3U list.
  expect(navigate.mock.calls).toEqual([[['/workspace', 'stalker', 'a']], [['/workspace', 'playlists', 'b']]]);
  expect(listed()).toBe(2);
});

it('gives each source a title of its own', async () => {
  // The service goes on with the record that this call resolves to, so the patch is handed back
  // with its id and new title.
  playlists.updatePlaylistMeta.mockImplementation(async (patch: PlaylistMeta) => patch);
  // One after the other, because each title is compared with those already in the store. For 'c'
  // both the plain title and "(2)" are taken, which leaves "(3)".
  for (const _id of ['a', 'b', 'c']) await service.add({ _id, title: 'tv.example' });
  const titles = TestBed.inject(Store)
    .selectSignal(selectAllPlaylists)()
    .map(({ title }) => title);
  expect(titles.sort()).toEqual(['tv.example', 'tv.example (2)', 'tv.example (3)']);
});

it('says why a source was not added, or lets the caller say it', async () => {
  playlists.addPlaylist.mockRejectedValue(new Error('full'));
  playlists.importPlaylist.mockRejectedValue(new Error('no channels'));
  expect(await service.add({ _id: 'a' })).toBe(false);
  // This error has no storage text of its own, so the general key is shown.
  expect(show.mock.calls.map(([key]) => key)).toEqual(['HOME.SOURCE_FORM.ADD_FAILED']);
  await expect(service.addM3u({ text: '', title: 'tv' })).rejects.toThrow('no channels');
  // The single notice comes from the portal; the failed M3U import shows none and leaves that to
  // its caller.
  expect([listed(), navigate.mock.calls.length, show.mock.calls.length]).toEqual([0, 0, 1]);
});

it('removes a list again that is no longer wanted', async () => {
  playlists.importPlaylist.mockResolvedValue({ _id: 'b' });
  playlists.deletePlaylist.mockResolvedValue({ cleanupWarnings: 0 });
  // The caller is asked only after the import, when the list is already stored and has to be
  // deleted again.
  expect(await service.addM3u({ text: '#EXTM3U', title: 'tv' }, () => false)).toBe(false);
  expect(playlists.deletePlaylist).toHaveBeenCalledWith('b');
  expect([listed(), navigate.mock.calls.length]).toEqual([0, 0]);
});
