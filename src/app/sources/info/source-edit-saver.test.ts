/*
 * Checks how edits of a source are saved, with a real store and reducer and with mocks for the
 * services around them. The cases look at the three places where a save leaves its mark: the
 * returned outcome, the record in the store and the notices. An ordinary edit of a list goes
 * through updatePlaylistMeta, while a portal's connection goes through the editor, which resolves
 * it first and applies it afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { beforeEach, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { NoticesService } from '~/core/dialogs/notices.service';
import { EpgSourcesService } from '~/core/epg-sources/epg-sources.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { PlaylistRefreshActionService } from '~/playlists/refresh/playlist-refresh-action.service';
import { STALKER_PLAYLIST_CONNECTION_EDITOR } from '~/playlists/stalker-connection-editor';
import { PlaylistActions } from '~/playlists/store/playlist.actions';
import { playlistReducer } from '~/playlists/store/playlist.reducer';
import { selectAllPlaylists } from '~/playlists/store/playlist.selectors';
import { SourceEditSaver } from './source-edit-saver';

const LIST: PlaylistMeta = { _id: 'a', title: 'News', url: 'http://a.example/list.m3u' };
const PORTAL: PlaylistMeta = {
  _id: 'b',
  portalUrl: 'http://b.example/c/',
  macAddress: '00:1A:79:00:00:01',
  username: 'me',
};

const updatePlaylistMeta = vi.fn();
const editor = { resolveConnection: vi.fn(), applyResolvedConnection: vi.fn() };
const refresh = vi.fn();
const synchronize = vi.fn();
const show = vi.fn();
let saver: SourceEditSaver;
beforeEach(() => {
  // This drops the answers given with mockResolvedValue() too, so each case has to set its own;
  // until then the mocks return undefined.
  vi.resetAllMocks();
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      { provide: PlaylistsService, useValue: { updatePlaylistMeta } },
      { provide: STALKER_PLAYLIST_CONNECTION_EDITOR, useValue: editor },
      { provide: PlaylistRefreshActionService, useValue: { canRefresh: () => true, refresh } },
      { provide: NoticesService, useValue: { show } },
      { provide: EpgSourcesService, useValue: { synchronize } },
      { provide: SettingsStore, useValue: { epgUrl: () => ['http://a.example/common.xml'] } },
    ],
  });
  saver = TestBed.inject(SourceEditSaver);
  // Both records are in the store before a save, so a case can tell a replaced record from an
  // untouched one.
  TestBed.inject(Store).dispatch(PlaylistActions.loadPlaylistsSuccess({ playlists: [LIST, PORTAL] }));
});

const listed = (id: string): PlaylistMeta | undefined =>
  TestBed.inject(Store)
    .selectSignal(selectAllPlaylists)()
    .find(({ _id }) => _id === id);

it('offers to read a list again that has a new address', async () => {
  const changed = { ...LIST, url: 'http://b.example/list.m3u' };
  updatePlaylistMeta.mockResolvedValue(changed);
  expect(await saver.save(LIST, { url: changed.url }, () => true)).toEqual({ isDone: true });
  expect(listed('a')).toEqual(changed);
  // The notice's second argument carries its action. Calling onAction() by hand takes the place of
  // the user's click.
  const [[text, { onAction }]] = show.mock.calls;
  onAction();
  // The refresh has to get the changed record with the new address, not the one that the save
  // started from.
  expect([text, refresh.mock.calls]).toEqual(['HOME.PLAYLISTS.UPDATE_SUCCESS', [[changed]]]);
});

it('has the host forget a guide that was switched off', async () => {
  const source = { ...LIST, epgUrls: ['http://a.example/own.xml'] };
  updatePlaylistMeta.mockResolvedValue(source);
  synchronize.mockResolvedValue(undefined);
  // A new title leaves the guides alone, so there is nothing to synchronize.
  await saver.save(source, { title: 'Films' }, () => true);
  expect(synchronize).not.toHaveBeenCalled();
  await saver.save(source, { epgUrls: [] }, () => true);
  // With the list's own guide gone from epgUrls, only the one from the settings is left to pass
  // on.
  expect(synchronize).toHaveBeenCalledExactlyOnceWith(['http://a.example/common.xml']);
});

it('says when the source was removed meanwhile', async () => {
  // The answer null means that there was no record left to update.
  updatePlaylistMeta.mockResolvedValue(null);
  expect(await saver.save(LIST, { title: 'Films' }, () => true)).toEqual({
    isDone: false,
    message: 'HOME.PLAYLISTS.REMOVED',
  });
  // The store keeps its record and no notice appears, because the message goes back with the
  // outcome.
  expect([listed('a'), show.mock.calls]).toEqual([LIST, []]);
});

it('stores a connection that the portal accepts, without the fields that were emptied', async () => {
  // Both steps hand back the playlist that they were given, so the record in the store shows how
  // the saver merged the changes into it.
  editor.resolveConnection.mockImplementation(async (playlist) => ({ status: 'resolved', playlist }));
  editor.applyResolvedConnection.mockImplementation(async (playlist) => playlist);
  await saver.save(PORTAL, { username: undefined, macAddress: '00:1A:79:00:00:02' }, () => true);
  // The emptied username is gone, the portal address is kept though it was not among the changes,
  // and updateDate may be any number.
  expect(listed('b')).toEqual({
    _id: 'b',
    portalUrl: PORTAL.portalUrl,
    macAddress: '00:1A:79:00:00:02',
    updateDate: expect.any(Number),
  });
  // A changed connection takes the editor's way alone, without the ordinary update.
  expect(updatePlaylistMeta).not.toHaveBeenCalled();
});

// Each row says whether the dialog is open and which notices are expected. An open dialog can show
// the returned message itself; once it is closed, a notice has to carry the same text.
it.each([
  [true, []],
  [false, ['No answer']],
])('says why a connection was not stored; with the dialog open: %s', async (isOpen, notices) => {
  editor.resolveConnection.mockResolvedValue({ status: 'unreachable', message: 'No answer' });
  const outcome = await saver.save(PORTAL, { macAddress: '00:1A:79:00:00:02' }, () => isOpen);
  expect(outcome).toEqual({ isDone: false, message: 'No answer' });
  expect(show.mock.calls.map(([text]) => text)).toEqual(notices);
  // A connection that could not be resolved must not be applied, and the store keeps the old one.
  expect([listed('b'), editor.applyResolvedConnection.mock.calls]).toEqual([PORTAL, []]);
});
