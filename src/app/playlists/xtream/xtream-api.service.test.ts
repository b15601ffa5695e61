import { TestBed } from '@angular/core/testing';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { DataService } from '~/core/data/data.service';
import { XtreamApiService } from './xtream-api.service';

const ACCOUNT = { serverUrl: 'http://TV.example.org/player_api.php/', username: 'me ', password: ' secret' };

const send = vi.fn();
let api: XtreamApiService;
beforeEach(() => {
  send.mockReset();
  TestBed.configureTestingModule({
    providers: [{ provide: DataService, useValue: { sendIpcEvent: send } }],
  });
  api = TestBed.inject(XtreamApiService);
});

const sentActions = (): unknown[] => send.mock.calls.map(([, { params }]) => params.action);

it('sends everything as text, to the server itself', async () => {
  send.mockResolvedValue({ payload: { epg_listings: [] } });
  await api.getShortEpg(ACCOUNT, 7, 3, { suppressErrorLog: true });
  expect(send).toHaveBeenCalledExactlyOnceWith('XTREAM_REQUEST', {
    url: 'http://tv.example.org',
    params: { action: 'get_short_epg', username: 'me', password: 'secret', stream_id: '7', limit: '3' },
    suppressErrorLog: true,
  });
});

it('sends nothing to an address that is no server', async () => {
  const account = { ...ACCOUNT, serverUrl: 'http://me:secret@tv.example.org' };
  await expect(api.getVodInfo(account, 1)).rejects.toThrow('URL credentials are not supported');
  expect(send).not.toHaveBeenCalled();
});

it('fails where the server refuses, whatever the status', async () => {
  send.mockResolvedValue({ payload: { user_info: { auth: 0 } } });
  await expect(api.getVodStream(ACCOUNT, 1, 2)).rejects.toMatchObject({ code: 'xtream-inactive' });
  send.mockResolvedValue({ type: 'ERROR', status: 403, message: 'Forbidden' });
  await expect(api.getVodStream(ACCOUNT, 1, 2)).rejects.toThrow('Forbidden');
});

describe('account', () => {
  it('comes from the first answer that tells about the user', async () => {
    send
      .mockRejectedValueOnce(new Error('offline'))
      .mockResolvedValueOnce({ payload: { user_info: { auth: 1 } } });
    expect(await api.getAccountInfo(ACCOUNT)).toEqual({ user_info: { auth: 1 } });
    expect(sentActions()).toEqual(['get_account_info', undefined]);
  });

  it('is the last answer when none does, and a failure when that is empty', async () => {
    send.mockResolvedValue({ payload: { server_info: {} } });
    expect(await api.getAccountInfo(ACCOUNT)).toEqual({ server_info: {} });
    send.mockResolvedValue({ payload: null });
    await expect(api.getAccountInfo(ACCOUNT)).rejects.toThrow('Failed to fetch Xtream account info');
  });
});

it('finds what is on and next in the guide of a whole day', async () => {
  const hour = Math.floor(Date.now() / 3_600_000);
  const day = [-3, -2, -1, 0, 1, 2].map((hours) => ({
    id: hours,
    start_timestamp: (hour + hours) * 3600,
    stop_timestamp: (hour + hours + 1) * 3600,
  }));
  send.mockResolvedValue({ payload: { epg_listings: day } });
  expect((await api.getShortEpg(ACCOUNT, 7, 2)).map(({ id }) => id)).toEqual(['0', '1']);
});

it('asks for the whole guide in its other spelling when the first gives nothing', async () => {
  const entry = { start_timestamp: 1767290400, stop_timestamp: 1767294000 };
  send.mockResolvedValueOnce({ type: 'ERROR', message: 'Not Found' });
  send.mockResolvedValueOnce({ payload: { epg_listings: [entry] } });
  expect(await api.getFullEpg(ACCOUNT, 7)).toHaveLength(1);
  expect(sentActions()).toEqual(['get_simple_data_table', 'get_simple_date_table']);
});
