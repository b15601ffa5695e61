/*
 * Runs the portal operations against a small HTTP server on this machine, whose paths each stand
 * for one kind of behaviour: a good answer, a refusal, a cut connection or silence. The tests
 * share one set of operations, one parse thread and one settings object, so what one test changes
 * has to be put back before the next. They cover cancelling and deadlines, connection tests, the
 * guard for failing hosts and the judgement of M3U sources.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { DEFAULT_SETTINGS } from '../../common/settings/app-settings.ts';
import { readHostOptions } from '../host-options.ts';
import { AddressRules } from '../net/address-rules.ts';
import { ParseThread } from '../threads/parse-thread.ts';
import { FinishedJson } from './bridge/host-operation.ts';
import { portalOperations } from './portal-operations.ts';
import { RunningRequests } from './running-requests.ts';
import type { HostSettings } from './settings-operations.ts';

/**
 * Keyed by path without the query. The silent ones never answer, which keeps a request open until
 * it is cancelled or its deadline passes.
 */
const answers: Record<string, (response: ServerResponse) => void> = {
  '/silent/player_api.php': () => {},
  '/silent': () => {},
  '/ok/player_api.php': (response) => response.end('{"user_info": {}}'),
  '/denied/player_api.php': (response) => response.writeHead(403).end(),
  '/cut/player_api.php': (response) => response.destroy(),
  '/list.m3u': (response) => response.end('\ufeff\n#EXTM3U\n#EXTINF:-1,One\nhttp://a.test/1'),
  '/sign-in': (response) => response.end('<!doctype html><title>Sign in</title>'),
  '/denied': (response) => response.writeHead(401).end(),
};
/**
 * Each request is counted, and a path that isn't in the table stays unanswered like the silent
 * ones.
 */
const portal = createServer((request, response) => {
  arrived += 1;
  answers[request.url?.split('?')[0] ?? '']?.(response);
});
let arrived = 0;
let url: string;

const parseThread = new ParseThread();
const running = new RunningRequests();
/**
 * The operations read nothing but `current`, so the cast stands in for the rest of the settings.
 */
const settings = { current: { ...DEFAULT_SETTINGS } } as { current: typeof DEFAULT_SETTINGS } & HostSettings;
const database = { ask: vi.fn(), cancelOperation: vi.fn() };
const operations = portalOperations({
  database,
  settings,
  parseThread,
  running,
  rules: new AddressRules({ privateAddresses: true, allowedHosts: [] }),
  limits: readHostOptions([], {}).limits,
});

beforeAll(async () => {
  // Port 0 lets the system choose a free one, which is known only once the server listens.
  await once(portal.listen(0, '127.0.0.1'), 'listening');
  url = `http://127.0.0.1:${(portal.address() as AddressInfo).port}`;
});
// The tests share one host and one guard, so failures counted in one test could block requests in
// the next.
afterEach(() => operations.resetHostConnectivityGuard(url));
afterAll(async () => {
  // Silent requests may still be open, and the server would wait for them before it closes.
  portal.closeAllConnections();
  portal.close();
  await parseThread.end();
});

function read(answer: unknown): unknown {
  return answer instanceof FinishedJson ? JSON.parse(Buffer.concat(answer.pieces).toString()) : answer;
}

it('cancels the requests of one import, ends a check at its deadline, and all with the page', async () => {
  const ask = async (marks: object) =>
    operations.xtreamRequest({ url: `${url}/silent`, params: {}, ...marks });
  const ended: string[] = [];
  // Failures are noted in the order in which they happen, so the last entry tells what the latest
  // step ended.
  const note = (name: string, request: Promise<unknown>) =>
    void request.catch((error: Error) => ended.push(`${name}: ${error.name} ${error.message}`));
  arrived = 0;
  const account = { username: 'me', password: 'secret' };
  const load = async (operationId: string) =>
    operations.xtreamImport({
      playlistId: 'x',
      type: 'movie',
      url: `${url}/silent`,
      ...account,
      operationId,
    });
  note('import', load('a'));
  note('other', ask({ probe: { deadlineAt: Date.now() + 60_000 } }));
  // Both requests have to be under way before the short deadline starts, or the cancelling below
  // could miss them.
  await expect.poll(() => arrived).toBe(2);
  note('late', ask({ probe: { deadlineAt: Date.now() + 100 } }));
  await expect.poll(() => ended).toEqual(['late: RequestFailure The request timed out']);

  // Ends the import by its id; the other request has none and runs on until everything is
  // cancelled.
  expect(operations.xtreamCancelSession('a')).toEqual({ success: true });
  await expect.poll(() => ended.at(-1)).toMatch(/^import: AbortError/);
  running.cancel();
  await expect.poll(() => ended.at(-1)).toMatch(/^other: AbortError/);
  // Nothing runs under this id any more.
  expect(operations.xtreamCancelSession('a')).toEqual({ success: false });
});

it('answers a connection test whatever happens, and rejects other requests', async () => {
  const test = async (path: string) =>
    read(await operations.xtreamRequest({ url: url + path, params: {}, connectionTest: true }));
  expect(await test('/ok')).toEqual({ payload: { user_info: {} } });
  expect(await test('/denied')).toMatchObject({
    status: 403,
    connectionFailure: { kind: 'http', status: 403, canTryHttp: false },
  });
  expect(await test('/cut')).toMatchObject({ connectionFailure: { kind: 'connection' } });

  // Outside a connection test the action is repeated beside the payload.
  const request = { url: `${url}/ok`, params: { action: 'get_live_streams' } };
  expect(read(await operations.xtreamRequest(request))).toEqual({
    payload: { user_info: {} },
    action: 'get_live_streams',
  });
  // The same refusal that a connection test reports as a value rejects here.
  await expect(operations.xtreamRequest({ url: `${url}/denied`, params: {} })).rejects.toMatchObject({
    status: 403,
  });
});

it('spares a host that fails again and again, unless the settings say otherwise', async () => {
  const failure = async () =>
    Promise.resolve(operations.xtreamRequest({ url: `${url}/cut`, params: {} })).catch(
      (error: Error) => error.message,
    );
  // Three failures really try the host; the fourth call is turned away by the guard.
  for (let tries = 0; tries < 3; tries++) expect(await failure()).toMatch(/^No connection/);
  expect(await failure()).toContain('skipped after repeated connection failures');
  // Settings are read anew for each request, so this works without building the operations again.
  settings.current = { ...DEFAULT_SETTINGS, portalConnectivityGuard: false };
  expect(await failure()).toMatch(/^No connection/);
  settings.current = DEFAULT_SETTINGS;
});

it.each([
  [{ url: '/list.m3u' }, 'active', 'available'],
  [{ url: '/sign-in' }, 'unavailable', 'invalid'],
  [{ url: '/denied' }, 'inactive', 'auth'],
  [{ url: '/silent' }, 'unavailable', 'timeout'],
  [{ filePath: import.meta.filename }, 'unavailable', 'invalid'],
  [{ filePath: '/not/there.m3u' }, 'unavailable', 'unknown'],
])('judges the M3U source %o: %s, %s', async (source, state, reason) => {
  // The silent source has to run into its deadline, so it gets a short one; the others get ample
  // time.
  const patience = reason === 'timeout' ? 300 : 60_000;
  const check = { requestId: 'c', deadlineAt: Date.now() + patience, ...source };
  // The table is built before the server has its port, so it holds bare paths that are completed
  // here.
  if ('url' in check) check.url = url + check.url;
  expect(await operations.probeM3uSource(check)).toMatchObject({ state, reason });
});
