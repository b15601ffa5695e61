import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import { DataService } from '~/core/data/data.service';
import { type HealthEvidence, HealthEvidenceService } from '~/core/health/source-health';
import { PortalStatusService } from './portal-status.service';

const LOGIN = ['http://tv.example.org', 'me', 'secret'] as const;
const ACTIVE = { user_info: { auth: 1, status: 'Active', exp_date: '4102444800' } };

const send = vi.fn();
let statuses: PortalStatusService;
beforeEach(() => {
  vi.useFakeTimers();
  send.mockReset().mockResolvedValue({ payload: ACTIVE });
  TestBed.configureTestingModule({
    providers: [{ provide: DataService, useValue: { sendIpcEvent: send } }],
  });
  statuses = TestBed.inject(PortalStatusService);
});
afterEach(() => void vi.useRealTimers());

it('asks once for half a minute, however the server is written', async () => {
  const [first] = await Promise.all([
    statuses.checkPortalStatusDetails(...LOGIN),
    statuses.checkPortalStatusDetails('http://TV.example.org/player_api.php', ' me', 'secret'),
  ]);
  expect(first).toEqual({ status: 'active', expiresAtSeconds: 4102444800 });
  vi.advanceTimersByTime(29_000);
  await statuses.checkPortalStatusDetails(...LOGIN);
  expect(send).toHaveBeenCalledOnce();
  vi.advanceTimersByTime(2_000);
  await statuses.checkPortalStatusDetails(...LOGIN);
  expect(send).toHaveBeenCalledTimes(2);
});

it('goes on asking until an answer tells about the account', async () => {
  send.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({ payload: {} });
  expect((await statuses.checkPortalStatusDetails(...LOGIN)).status).toBe('active');
  expect(send.mock.lastCall?.[1].params.action).toBe('get_profile');
  expect((await statuses.checkPortalStatusDetails('http://tv.example.org', ' ', 'secret')).status).toBe(
    'unavailable',
  );
});

it('believes an answer that came meanwhile more than its own older check', async () => {
  let answer: (value: { payload: XtreamAccountInfo }) => void = () => undefined;
  send.mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const check = statuses.checkPortalStatusDetails(...LOGIN);
  statuses.rememberXtreamResponse(...LOGIN, { user_info: { status: 'Expired' } });
  answer({ payload: ACTIVE });
  expect((await check).status).toBe('expired');
  expect((await statuses.checkPortalStatusDetails(...LOGIN)).status).toBe('expired');
});

it.each<[XtreamAccountInfo['user_info'], Partial<HealthEvidence['result']>]>([
  [{ auth: 1 }, { state: 'active' }],
  [
    { auth: '0', status: 'Active' },
    { state: 'inactive', reason: 'auth', confirmedInactive: false },
  ],
  [
    { auth: 0, status: 'Banned' },
    { state: 'inactive', reason: 'disabled', confirmedInactive: true },
  ],
])('passes on what %j says about a source', (user_info, result) => {
  const seen: HealthEvidence[] = [];
  TestBed.inject(HealthEvidenceService).results.subscribe((evidence) => seen.push(evidence));
  statuses.rememberXtreamResponse(...LOGIN, { user_info });
  statuses.rememberXtreamResponse(...LOGIN, undefined);
  expect(seen).toMatchObject([{ playlist: { serverUrl: LOGIN[0], username: 'me' }, result }]);
});
