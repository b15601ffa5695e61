import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { DownloadItem } from '~common/downloads/download';
import { provideTranslateService } from '@ngx-translate/core';
import { RuntimeService } from '~/core/bridge/runtime.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { ParentalLockService } from '../parental-lock/parental-lock.service';
import { DownloadsService } from './downloads.service';
import { standInHost } from '../../../testing/desktop-host';

const film = (id: number, providerCategoryId: number): DownloadItem => ({
  ...{ id, playlistId: 'home', contentType: 'vod', xtreamId: id, title: `Film ${id}`, url: 'http://x/1.mkv' },
  ...{
    status: 'completed',
    fileAvailability: 'available',
    filePath: `/${id}.mkv`,
    createdAt: '',
    updatedAt: '',
  },
  place: { source: 'xtream', playlistId: 'home', type: 'movie', providerCategoryId },
});

async function open() {
  const active = signal(true);
  const bridge = {
    downloadsGetList: async () => [film(1, 7), film(2, 8)],
    downloadsGetDefaultFolder: async () => '/films',
    downloadsStart: vi.fn(async () => ({ success: true })),
    downloadsRemove: vi.fn(async () => ({ success: true })),
    downloadsClearCompleted: vi.fn(async () => ({ success: true })),
  };
  standInHost(bridge);
  const isXtreamCategoryLocked = (_id: string, _type: string, category: unknown): boolean => category === 7;
  const lock = { active, withholdsEverything: () => false, isXtreamCategoryLocked };
  TestBed.configureTestingModule({
    providers: [
      provideTranslateService(),
      { provide: RuntimeService, useValue: { supportsDownloads: true } },
      { provide: ParentalLockService, useValue: lock },
    ],
  });
  const downloads = TestBed.inject(DownloadsService);
  await downloads.loadDownloads();
  return { active, bridge, downloads };
}

it('neither shows nor clears what the parental lock withholds', async () => {
  const { active, bridge, downloads } = await open();
  expect(downloads.downloads().map(({ id }) => id)).toEqual([2]);
  await downloads.clearCompleted();
  expect(bridge.downloadsRemove.mock.calls).toEqual([[2]]);
  expect(bridge.downloadsClearCompleted).not.toHaveBeenCalled();
  active.set(false);
  expect(downloads.downloads()).toHaveLength(2);
});

it('tells the host how many connections the account allows', async () => {
  const { bridge, downloads } = await open();
  const account = { serverUrl: 'http://tv.example:8080', username: 'me', password: 'secret' };
  TestBed.inject(AccountConnections).note(account, { user_info: { max_connections: '3' } });
  const { playlistId, contentType, xtreamId, title } = film(3, 8);
  const url = 'http://tv.example:8080/movie/me/secret/3.mkv';
  await downloads.startDownload({ playlistId, contentType, xtreamId, title, url });
  expect(bridge.downloadsStart).toHaveBeenCalledWith(
    expect.objectContaining({ maxConnections: 3, downloadFolder: '/films' }),
  );
});
