import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { StalkerRequest } from '~common/portals/portal-requests';
import type { DataService } from '~/core/data/data.service';
import { StalkerAuthApi } from './stalker-auth-api';
import type { StalkerDevice } from './stalker-device';

const DEVICE: StalkerDevice = {
  portalUrl: 'http://tv.example/server/load.php',
  macAddress: '00:1a:79:00:00:01',
  identity: { serialNumber: 'AB12', deviceId2: 'D2' },
};
const LOGIN = { username: ' me ', password: ' p ' };

describe('StalkerAuthApi', () => {
  let answers: Record<string, unknown[]>;
  const sent: StalkerRequest[] = [];
  const dataService = {
    sendIpcEvent: async (_: string, request: StalkerRequest) => {
      sent.push(request);
      const [answer, ...rest] = answers[request.params['action']];
      if (rest.length > 0) answers[request.params['action']] = rest;
      return typeof answer === 'string' ? answer : { js: answer };
    },
  } as unknown as DataService;
  const logger = { debug: vi.fn(), info: vi.fn(), warn: vi.fn(), error: vi.fn() };
  const api = new StalkerAuthApi(dataService, logger);
  beforeEach(() => {
    sent.length = 0;
    answers = { handshake: [{ token: 'T', random: 'r' }], get_profile: [{ status: 0 }], do_auth: [true] };
  });

  it('presents the box as it is known', async () => {
    const account_info = { login: 'me' };
    answers['get_profile'] = [{ status: '0', block_msg: '<p></p>', watchdog_timeout: '60', account_info }];
    expect(await api.authenticate(DEVICE)).toMatchObject({
      token: 'T',
      accountInfo: account_info,
      watchdogTimeoutSeconds: 60,
    });
    expect(sent[0].params).toEqual({
      type: 'stb',
      action: 'handshake',
      token: '',
      prehash: 'D0840DF5DE82186EDD17121FE132AE02056D561F',
      JsHttpRequest: '1-xml',
    });
    expect(sent[1]).toMatchObject({ token: 'T', serialNumber: 'AB12' });
    expect(sent[1].params).toMatchObject({
      stb_type: 'MAG250',
      sn: 'AB12',
      device_id2: 'D2',
      not_valid_token: '0',
    });
    expect(sent[1].params).not.toHaveProperty('device_id');
    expect(JSON.parse(sent[1].params['metrics'])).toEqual({
      mac: DEVICE.macAddress,
      model: 'MAG250',
      type: 'STB',
      random: 'r',
      sn: 'AB12',
    });
  });

  it('logs in when the profile asks for it', async () => {
    answers['get_profile'] = [{ status: '2' }, { status: 0, msg: '<b>Welcome</b>' }];
    answers['do_auth'] = [1];
    expect(await api.authenticate(DEVICE, { credentials: LOGIN })).toMatchObject({ greeting: 'Welcome' });
    expect(sent.map(({ params }) => [params['action'], params['auth_second_step']])).toEqual([
      ['handshake', undefined],
      ['get_profile', '0'],
      ['do_auth', undefined],
      ['get_profile', '1'],
    ]);
    expect(sent[2].params).toMatchObject({ login: 'me', password: ' p ', device_id2: 'D2' });
  });

  it.each([
    ['a login that is not known', { get_profile: [{ status: 2, msg: 'Hi' }] }, {}, 'login-required', 'Hi'],
    [
      'a blank user name',
      { get_profile: [{ status: 2 }] },
      { username: ' ', password: 'p' },
      'login-required',
    ],
    ['a wrong password', { get_profile: [{ status: 2 }], do_auth: [false] }, LOGIN, 'login-rejected'],
    ['a second login', { get_profile: [{ status: 2 }] }, LOGIN, 'login-rejected'],
    ['a blocked box', { get_profile: [{ status: 1 }] }, {}, 'blocked'],
    [
      'a message',
      { get_profile: [{ msg: 'Pay&nbsp;<b>now</b>', block_msg: 'Device id known. No conflict' }] },
      {},
      'blocked',
      'Pay now — Device id known. No conflict',
    ],
    [
      'another box that the profile welcomes',
      { get_profile: [{ status: 0, msg: 'Device conflict' }] },
      {},
      'device-conflict',
      'Device conflict',
    ],
    [
      'another box',
      { get_profile: [{ msg: 'Your device_ID does not match', block_msg: 'Your device_ID does not match' }] },
      {},
      'device-conflict',
      'Your device_ID does not match',
    ],
    ['the handshake', { handshake: ['Access denied!'] }, {}, 'auth-failed', 'Access denied.'],
  ])('tells of %s', async (_, changed, credentials, kind, portalText?: string) => {
    answers = { ...answers, ...changed };
    await expect(api.authenticate(DEVICE, { credentials })).rejects.toMatchObject({ kind, portalText });
  });

  it.each([
    [{ token: 'old', not_valid: 0 }, true],
    [{ token: 'old', not_valid: '1' }, false],
    [{ token: 'new' }, false],
  ])('offers an old token; %j takes it: %s', async (handshake, isReused) => {
    answers['handshake'] = [handshake];
    const options = { storedToken: 'old', skipProfileWhenReused: true };
    expect(await api.authenticate(DEVICE, options)).toMatchObject({ reusedStoredToken: isReused });
    expect(sent).toHaveLength(isReused ? 1 : 2);
  });

  it('stops before the next request when it is aborted', async () => {
    const abort = new AbortController();
    vi.spyOn(dataService, 'sendIpcEvent').mockImplementationOnce(async () => {
      abort.abort();
      return { js: { token: 'T' } };
    });
    await expect(api.authenticate(DEVICE, { signal: abort.signal })).rejects.toThrow(
      'Stalker authentication was aborted',
    );
    expect(sent).toEqual([]);
  });
});
