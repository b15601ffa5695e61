import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import type { DesktopPushes } from '~common/bridge/desktop-bridge';
import { OPEN_VLC_PLAYER, XTREAM_REQUEST } from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { DesktopDataService } from './desktop-data.service';
import { PlaylistRequests } from './playlist-requests';
import { standInHost } from '../../../testing/desktop-host';

const REQUEST = { url: 'http://tv.example.org', params: { action: 'get_series' } };

const xtreamRequest = vi.fn();
const openInVlc = vi.fn();
const show = vi.fn();
let playerFails: (event: DesktopPushes['onPlayerError']) => void;
let service: DesktopDataService;
beforeEach(() => {
  vi.resetAllMocks();
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'debug').mockReturnValue();
  const onPlayerError = (listener: typeof playerFails): void => void (playerFails = listener);
  standInHost({ xtreamRequest, openInVlc, onPlayerError });
  TestBed.configureTestingModule({
    providers: [
      { provide: NoticesService, useValue: { show } },
      { provide: SettingsStore, useValue: {} },
      { provide: PlaylistRequests, useValue: {} },
    ],
  });
  service = TestBed.inject(DesktopDataService);
});

const notices = (): unknown[] => show.mock.calls.map(([key, { params }]) => [key, params]);

it('rejects only for a check of a source, which judges the failure itself', async () => {
  const details = { status: 403, code: 'provider-protection' };
  xtreamRequest.mockRejectedValue(Object.assign(new Error('Forbidden'), details));
  expect(await service.sendIpcEvent(XTREAM_REQUEST, REQUEST)).toEqual({
    type: 'ERROR',
    ...details,
    message: 'Forbidden',
  });
  const probe = { deadlineAt: 1 };
  await expect(service.sendIpcEvent(XTREAM_REQUEST, { ...REQUEST, probe })).rejects.toThrow('Forbidden');
  expect(notices()).toEqual([['HOST.XTREAM_FAILED', { reason: 'Forbidden' }]]);
});

it('hands streams to players and says why one does not start', async () => {
  openInVlc.mockResolvedValueOnce({ id: '1' });
  const launch = { url: 'http://tv.example.org/1', referer: null, startTime: 90 };
  expect(await service.sendIpcEvent(OPEN_VLC_PLAYER, launch)).toEqual({ id: '1' });
  const [url, title, , , referer, , , startTime] = openInVlc.mock.lastCall ?? [];
  expect([url, title, referer, startTime]).toEqual([launch.url, '', undefined, 90]);

  openInVlc.mockRejectedValueOnce(new Error('not found'));
  await expect(service.sendIpcEvent(OPEN_VLC_PLAYER, launch)).rejects.toThrow('not found');
  playerFails({ player: 'VLC', error: 'The stream ended' });
  expect(notices()).toEqual([
    ['HOST.PLAYER_LAUNCH_FAILED', { player: 'VLC', reason: 'not found' }],
    ['HOST.PLAYER_ERROR', { player: 'VLC', reason: 'The stream ended' }],
  ]);
});
