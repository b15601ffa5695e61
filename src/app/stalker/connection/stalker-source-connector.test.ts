import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, it, vi } from 'vitest';
import { UNREACHABLE_KEY } from '~/core/portals/provider-reach';
import { PlaylistImportService } from '~/playlists/import/playlist-import.service';
import { PORTAL, setUpStalkerClient } from '../../../testing/stalker-portal';
import { stalkerAuthErrorMessage } from '../protocol/stalker-error-texts';
import { StalkerSession } from '../session/stalker-session';
import { StalkerSourceConnector } from './stalker-source-connector';

const SOURCE = {
  _id: 'new',
  portalUrl: 'http://tv.example/stalker_portal/c',
  macAddress: '00:1A:79:00:00:01',
};

const add = vi.fn();
let client: ReturnType<typeof setUpStalkerClient>;
let connector: StalkerSourceConnector;
beforeEach(() => {
  add.mockReset().mockResolvedValue(true);
  client = setUpStalkerClient();
  TestBed.overrideProvider(PlaylistImportService, { useValue: { add } });
  connector = TestBed.inject(StalkerSourceConnector);
});

it('adds a portal with the session that it gave', async () => {
  const account = { login: 'me', expire_date: '2030-01-01', status: 1, tariff_plan_name: null };
  client.portal.profile = { account_info: account };
  expect(await connector.connect(SOURCE)).toEqual({ isAdded: true });
  const [[playlist]] = add.mock.calls;
  expect(playlist).toMatchObject({
    portalUrl: PORTAL,
    stalkerToken: 'token-1',
    stalkerWatchdogTimeout: 120,
    stalkerAccountInfo: { login: 'me', expireDate: '2030-01-01', status: 1 },
  });
  client.portal.takeActions();
  expect(await TestBed.inject(StalkerSession).ensureToken(playlist)).toMatchObject({ token: 'token-1' });
  expect(client.portal.takeActions()).toEqual([]);
});

it('says why a portal was not added, and adds nothing', async () => {
  client.portal.profile = { status: 2 };
  expect(await connector.connect(SOURCE)).toEqual({
    isAdded: false,
    message: 'HOME.STALKER_PORTAL.LOGIN_REQUIRED',
  });
  client.portal.portals.clear();
  expect(await connector.connect(SOURCE)).toEqual({
    isAdded: false,
    message: UNREACHABLE_KEY,
  });
  expect(add).not.toHaveBeenCalled();
});

it('adds no portal that is no longer wanted when it answers', async () => {
  expect(await connector.connect(SOURCE, () => false)).toEqual({ isAdded: false });
  expect(add).not.toHaveBeenCalled();
});

it('repeats the words of the portal without the address of the box', () => {
  const refusal = {
    name: 'StalkerPortalError',
    kind: 'blocked',
    portalText: 'Box 00:1A:79:00:00:01 is unknown',
  };
  const translate = (key: string, params?: object): string => key + JSON.stringify(params ?? '');
  const message = stalkerAuthErrorMessage(refusal, translate);
  expect(message).toContain('PORTAL_REFUSED');
  expect(message).toMatch(/Box \[Redacted\] is unknown/);
});
