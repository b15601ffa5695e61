import { TestBed } from '@angular/core/testing';
import { provideStore, Store } from '@ngrx/store';
import { provideTranslateService, TranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { type ConfirmDialogData, DialogService } from '~/core/dialogs/dialog.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { BrowserStorageError } from '~/core/storage/browser-database';
import { PlaylistImportService } from '../import/playlist-import.service';
import { PlaylistsService } from '../records/playlists.service';
import { PlaylistBusyService } from '../refresh/playlist-busy.service';
import { PlaylistRequestError } from '../storage/parsed-playlist-request';
import { PlaylistActions } from '../store/playlist.actions';
import { playlistReducer } from '../store/playlist.reducer';
import { selectAllPlaylists } from '../store/playlist.selectors';
import { PlaylistRequests } from './playlist-requests';

const URL = 'https://tv.example.org/list.m3u';
const UNREACHABLE = 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.CONNECTION_ERROR';
const stored: PlaylistMeta = { _id: 'a', title: 'TV', url: URL, count: 1 };

const runtime = { isDesktopShell: false };
const addM3u = vi.fn();
const refreshPlaylists = vi.fn();
const updateSettings = vi.fn();
const show = vi.fn();
const openConfirmDialog = vi.fn<(data: ConfirmDialogData) => void>();
let requests: PlaylistRequests;
beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  runtime.isDesktopShell = false;
  updateSettings.mockResolvedValue(undefined);
  const settings = {
    getTrustOptions: () => ({}),
    trustedInsecureTlsHosts: () => ['other.example'],
    updateSettings,
  };
  TestBed.configureTestingModule({
    providers: [
      provideStore({ playlistState: playlistReducer }),
      provideTranslateService({ lang: 'en' }),
      { provide: RuntimeService, useValue: runtime },
      { provide: PlaylistImportService, useValue: { addM3u } },
      { provide: PlaylistsService, useValue: { refreshPlaylists } },
      { provide: SettingsStore, useValue: settings },
      { provide: NoticesService, useValue: { show } },
      { provide: DialogService, useValue: { openConfirmDialog } },
    ],
  });
  TestBed.inject(TranslateService).setTranslation('en', {
    HOME: { PLAYLISTS: { REFRESH_XTREAM_FAILED: 'Not refreshed. {{reason}}' } },
  });
  requests = TestBed.inject(PlaylistRequests);
  TestBed.inject(Store).dispatch(PlaylistActions.playlistAdded({ playlist: stored }));
});

const add = (url = URL): Promise<boolean> => requests.add({ url, title: 'TV' }, vi.fn());
const notices = (): unknown[] => show.mock.calls.map(([text]) => text);

describe('a list that cannot be added', () => {
  it.each([
    [new PlaylistRequestError('Unauthorized', 401), 'HOME.URL_UPLOAD.ERROR_401'],
    [new PlaylistRequestError('Not Found', 404), 'HOME.URL_UPLOAD.ERROR_404'],
    [new PlaylistRequestError('No channels', 422), 'HOME.SOURCE_FORM.INVALID_PLAYLIST'],
    [new PlaylistRequestError('No host', 502, 'ENOTFOUND'), `${UNREACHABLE} (ENOTFOUND)`],
    [new PlaylistRequestError('Bad Gateway', 502, '502'), `${UNREACHABLE} (502)`],
    [new PlaylistRequestError('Server Error', 502, '500'), 'HOME.URL_UPLOAD.ERROR_FETCH_FAILED (500)'],
    [new PlaylistRequestError('Not allowed', 400, 'private-host'), 'HOST.NOT_ALLOWED'],
    [new BrowserStorageError('full'), 'STORAGE.FULL'],
    [new Error('The playlist worker could not run'), 'HOME.SOURCE_FORM.ADD_FAILED'],
  ])('says why: %s', async (error, text) => {
    addM3u.mockRejectedValue(error);
    expect(await add()).toBe(false);
    expect(notices()).toEqual([text]);
  });
});

it('says of a login in the address that it is wrong', async () => {
  addM3u.mockRejectedValue(new PlaylistRequestError('Unauthorized', 401));
  await add('http://me:wrong@tv.example.org/list.m3u');
  expect(notices()).toEqual(['HOME.XTREAM_PLAYLIST.CONNECTION_TEST.INACTIVE']);
});

describe('a host with a bad certificate', () => {
  const refusal = { code: 'invalid-tls-certificate', host: 'TV.example.org' };
  beforeEach(() => {
    runtime.isDesktopShell = true;
    addM3u.mockRejectedValueOnce(refusal).mockResolvedValue(true);
  });

  it('is asked again once the user trusts it', async () => {
    openConfirmDialog.mockImplementation(({ onConfirm }) => onConfirm());
    expect(await add()).toBe(true);
    expect(updateSettings).toHaveBeenCalledWith({
      trustedInsecureTlsHosts: ['other.example', 'tv.example.org'],
    });
  });

  it('is left alone otherwise', async () => {
    openConfirmDialog.mockImplementation(({ onCancel }) => onCancel?.());
    expect(await add()).toBe(false);
    expect([addM3u.mock.calls.length, notices(), updateSettings.mock.calls]).toEqual([1, [], []]);
  });
});

it('opens a list that is not kept under the given name', async () => {
  const dispatch = vi.spyOn(TestBed.inject(Store), 'dispatch');
  const read = vi.fn().mockResolvedValue({ _id: 'b', title: 'list' });
  const list = { url: URL, title: ' TV ', userAgent: 'Box', isTemporary: true };
  expect(await requests.add(list, read)).toBe(true);
  const playlist = { _id: 'b', title: 'TV', filename: 'TV', userAgent: 'Box' };
  expect(dispatch).toHaveBeenCalledWith(
    PlaylistActions.handleAddingPlaylistByUrl({ playlist, isTemporary: true }),
  );
  expect(addM3u).not.toHaveBeenCalled();
});

describe('a refresh', () => {
  it('marks the list while it lasts, and shows what came of it', async () => {
    const busy = TestBed.inject(PlaylistBusyService);
    refreshPlaylists.mockImplementation(async () => {
      expect(busy.isBusy('a')).toBe(true);
      return { playlists: [{ ...stored, count: 2 }], outcomes: [{ playlistId: 'a', status: 'updated' }] };
    });
    await requests.refresh(stored);
    expect(TestBed.inject(Store).selectSignal(selectAllPlaylists)()).toMatchObject([{ count: 2 }]);
    expect([busy.isBusy('a'), notices()]).toEqual([false, ['HOME.PLAYLISTS.REFRESH_SUCCESS']]);
  });

  it.each([
    [{ status: 'failed', failure: { status: 403 } }, ['Not refreshed. HOME.URL_UPLOAD.ERROR_403']],
    [{ status: 'failed', failure: { status: 503 } }, [`Not refreshed. ${UNREACHABLE}`]],
    [{ status: 'failed', failure: { code: 'storage-full' } }, ['Not refreshed. STORAGE.FULL']],
    [{ status: 'failed', failure: {} }, ['HOME.PLAYLISTS.REFRESH_FAILED']],
    [{ status: 'skipped' }, []],
  ])('that ends with %j shows %j', async (outcome, texts) => {
    refreshPlaylists.mockResolvedValue({ playlists: [], outcomes: [outcome] });
    await requests.refresh(stored);
    expect(notices()).toEqual(texts);
  });

  it('says why the only list could not be read at the start, and which file is gone', async () => {
    const outcomes = [{ playlistId: 'a', title: 'TV', status: 'failed', failure: { code: 'ENOENT' } }];
    vi.spyOn(console, 'warn').mockReturnValue();
    refreshPlaylists.mockResolvedValue({ playlists: [], outcomes });
    await requests.refreshAtStart([{ _id: 'a', filePath: '/tv.m3u' }]);
    expect(notices()).toEqual(['Not refreshed. HOST.FILE_UNREADABLE']);
  });

  it('says that a part of the program is missing after an update', async () => {
    refreshPlaylists.mockRejectedValue(Object.assign(new Error('missing'), { code: 'part-missing' }));
    await requests.refresh(stored);
    expect(notices()).toEqual(['Not refreshed. STARTUP.PART_MISSING']);
  });

  it('of several lists at the start shows one notice, also when it breaks down', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const outcomes = [
      { playlistId: 'a', title: 'TV', status: 'updated' },
      { playlistId: 'b', title: 'Films', status: 'failed' },
    ];
    refreshPlaylists
      .mockResolvedValueOnce({ playlists: [], outcomes })
      .mockRejectedValueOnce(new Error('gone'));
    expect(await requests.refreshAtStart([stored, { _id: 'b' }])).toEqual({ outcomes });
    expect(warn).toHaveBeenCalledWith(expect.anything(), expect.anything(), 'Films (failed)');
    expect(await requests.refreshAtStart([stored])).toBeUndefined();
    expect(notices()).toEqual([
      'HOME.PLAYLISTS.AUTO_REFRESH_UPDATE_PARTIAL',
      'HOME.PLAYLISTS.REFRESH_FAILED',
    ]);
    expect(TestBed.inject(PlaylistBusyService).busyIds().size).toBe(0);
  });
});
