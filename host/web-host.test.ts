import { spawn } from 'node:child_process';
import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { connect } from 'node:net';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { gzipSync } from 'node:zlib';
import { afterAll, beforeAll, describe, expect, it, onTestFinished } from 'vitest';

const LIST = '#EXTM3U\n#EXTINF:-1 tvg-id="one" group-title="News",One\nhttp://stream.test/1.ts\n';

/** What the provider does, by path. */
const answers: Record<string, (response: ServerResponse, request: IncomingMessage) => void> = {
  '/lists/my%20list.m3u': (response) => response.end(LIST),
  '/get.php': (response) => response.end(LIST),
  // Read carelessly, it would keep everybody's lists waiting for minutes.
  '/dashes': (response) => response.end(LIST.replace('\n', `\n#EXTVLCOPT:${'-'.repeat(500_000)}\n`)),
  '/html': (response) => response.setHeader('Content-Type', 'text/html').end('<html>Sign in</html>'),
  '/broken': (response) => response.writeHead(500).end('oops'),
  '/forbidden': (response) => response.writeHead(403).end(),
  '/silent': () => {},
  '/silent/player_api.php': () => {},
  '/hangs-up': (response) => response.destroy(),
  '/huge': (response) => response.end(Buffer.alloc(33 * 2 ** 20, LIST)),
  '/empty-entries': (response) => response.end(Buffer.alloc(30 * 2 ** 20, 'a://b\n')),
  '/away': (response) => response.writeHead(302, { Location: `http://localhost:${port}/get.php` }).end(),
  '/cloud': (response) => response.writeHead(302, { Location: 'http://169.254.169.254/' }).end(),
  '/xt/player_api.php': (response, request) => {
    const { searchParams } = new URL(request.url ?? '', 'http://x');
    if (searchParams.get('action') === 'refuse') response.writeHead(404).end();
    else if (searchParams.get('action') === 'page') response.end('<html></html>');
    else response.setHeader('Set-Cookie', 'a=b').end(`\ufeff{"asked": "${searchParams}"}`);
  },
  // Some 20 kB on their way.
  '/packed/player_api.php': (response) => response.end(gzipSync(JSON.stringify('a'.repeat(33 * 2 ** 20)))),
  // Some 20 kB that would take gigabytes.
  '/values/player_api.php': (response) =>
    response.setHeader('Content-Encoding', 'gzip').end(gzipSync(`[1${',1'.repeat(12_000_000)}]`)),
  '/large/player_api.php': (response) => {
    response.write(`"${'a'.repeat(20 * 2 ** 20)}`);
    large.push(response);
    if (large.length === 3) for (const each of large.splice(0)) each.end('"');
  },
  '/portal.php': (response, { url, headers }) => {
    if (url?.includes('refuse')) response.end('Authorization failed.');
    else response.end(JSON.stringify({ url, headers }));
  },
};
const provider = createServer((request, response) => {
  asked.push(request.url ?? '');
  answers[request.url?.split('?')[0] ?? ''](response, request);
  response.on('close', () => closed.push(request.url ?? ''));
});
const asked: string[] = [];
const closed: string[] = [];
const large: ServerResponse[] = [];
let port: number;

const pages = mkdtempSync(join(tmpdir(), 'tivox-host-'));
const hosts: ChildProcess[] = [];
let api: string;

function startHost(environment: Record<string, string>): ChildProcess {
  const script = fileURLToPath(new URL('./main.ts', import.meta.url));
  const env = { ...process.env, ...environment };
  const host = spawn(process.execPath, [script, '--pages', pages], { env });
  hosts.push(host);
  return host;
}

async function addressOf(host: ChildProcess): Promise<string> {
  const [line] = await once(host.stdout!, 'data');
  return /^Tivox is ready: (http:\S+)\n$/.exec(String(line))?.[1] ?? String(line);
}

beforeAll(async () => {
  writeFileSync(join(pages, 'index.html'), 'start');
  provider.listen(0, '127.0.0.1');
  await once(provider, 'listening');
  ({ port } = provider.address() as AddressInfo);
  const host = startHost({
    TIVOX_HOST: '0.0.0.0',
    TIVOX_PORT: '0',
    TIVOX_ALLOWED_HOSTS: '127.0.0.1',
    TIVOX_ORIGINS: 'https://tv.test',
    TIVOX_CLIENT_REQUESTS: '4',
    TIVOX_ALL_MIB: '90',
  });
  // It prints the address for other devices.
  api = `http://127.0.0.1:${new URL(await addressOf(host)).port}/api`;
});

afterAll(() => {
  for (const host of hosts) host.kill();
  provider.close();
  provider.closeAllConnections();
  rmSync(pages, { recursive: true });
});

async function ask(path: string, query: Record<string, string>, init?: RequestInit) {
  const response = await fetch(`${api}${path}?${new URLSearchParams(query)}`, init);
  return { status: response.status, body: await response.json(), headers: response.headers };
}

/** Through a proxy. */
const as = (visitor: string): RequestInit => ({ headers: { 'X-Forwarded-For': `1.1.1.1, ${visitor}` } });

async function post(path: string, body: unknown) {
  return ask(path, {}, { method: 'POST', body: JSON.stringify(body) });
}

async function targetOf(url: string): Promise<string> {
  return (await post('/provider-targets', { url })).body.targetId;
}

describe('playlists', () => {
  it.each([
    ['/lists/my%20list.m3u', 'my list.m3u'],
    ['/get.php', '127.0.0.1'],
    ['/dashes', '127.0.0.1'],
  ])('makes a record of %s', async (path, title) => {
    const url = `http://127.0.0.1:${port}${path}`;
    const { status, body, headers } = await ask('/parse', { url, userAgent: 'My “player”' });
    expect(status).toBe(200);
    expect(body).toMatchObject({ title, url, userAgent: 'My “player”', count: 1 });
    expect(body.playlist.items[0]).toMatchObject({ name: 'One', url: 'http://stream.test/1.ts' });
    expect(headers.get('cache-control')).toBe('no-store');
  });

  it.each([
    ['a page', '/html', 422, undefined],
    ['an error', '/broken', 502, '500'],
    ['a refusal', '/forbidden', 403, undefined],
    ['a broken connection', '/hangs-up', 502, 'ECONNRESET'],
    ['33 MiB', '/huge', 413, undefined],
    ['millions of empty entries', '/empty-entries', 413, undefined],
    ['a way to a host that is not allowed', '/away', 400, 'private-host'],
    ['a way to a forbidden address', '/cloud', 400, undefined],
  ])('says so when the provider answers with %s', async (_, path, status, code) => {
    const answer = await ask('/parse', { url: `http://127.0.0.1:${port}${path}` });
    expect(answer).toMatchObject({ status, body: { status, message: expect.any(String) } });
    expect(answer.body.code).toBe(code);
  });

  it.each(['', 'list.m3u', 'file:///etc/passwd', 'http://localhost:8484/', 'http://[::1]/'])(
    'does not ask "%s"',
    async (url) => expect(await ask('/parse', { url })).toMatchObject({ status: 400, body: { status: 400 } }),
  );
});

it('takes no more than there is memory for, and leaves half of it to other visitors', async () => {
  const statusOf = async (path: string) => {
    const { body } = await ask('/xtream', { targetId: await targetOf(`http://127.0.0.1:${port}/${path}`) });
    return body.status ?? 200;
  };
  expect(await statusOf('packed')).toBe(502);
  expect(await statusOf('values')).toBe(413);
  const statuses = await Promise.all(['large', 'large', 'large'].map(statusOf));
  expect(statuses.sort()).toEqual([200, 200, 503]);
  expect(await statusOf('xt')).toBe(200);
});

describe('Xtream servers', () => {
  it('passes on what is asked and answered, and nothing else', async () => {
    const targetId = await targetOf(`http://127.0.0.1:${port}/xt/`);
    const { body, headers } = await ask('/xtream', { targetId, username: 'a b', action: 'get_vod' });
    expect(body).toEqual({ payload: { asked: 'username=a+b&action=get_vod' } });
    expect(headers.get('set-cookie')).toBeNull();
  });

  it.each([
    ['refuse', { status: 404, message: 'Not Found' }, { kind: 'http', status: 404, canTryHttp: false }],
    ['page', { status: 502 }, { kind: 'page', canTryHttp: false }],
  ])(
    'describes the failure of "%s", for a connection test in more detail',
    async (action, failure, cause) => {
      const targetId = await targetOf(`http://127.0.0.1:${port}/xt`);
      const { status, body } = await ask('/xtream', { targetId, action });
      expect({ status, body }).toMatchObject({ status: 200, body: failure });
      expect(body).not.toHaveProperty('connectionFailure');
      const test = await ask('/xtream', { targetId, action, connectionTest: 'true' });
      expect(test.body).toEqual({ ...body, connectionFailure: cause });
    },
  );

  it('leaves a dead server alone after three failures, until it is asked to try again', async () => {
    const url = 'https://127.0.0.1:65533';
    const targetId = await targetOf(url);
    const test = { targetId, connectionTest: 'true' };
    const failed = { connectionFailure: { kind: 'connection', canTryHttp: true } };
    for (let count = 0; count < 3; count++) expect((await ask('/xtream', test)).body).toMatchObject(failed);
    expect((await ask('/xtream', test)).body).toEqual({
      message: expect.stringContaining('is not responding; skipped after repeated connection failures'),
    });
    expect((await ask('/xtream', test, as('8.8.8.8'))).body).toMatchObject(failed);
    expect((await post('/connectivity-guard/reset', { url })).body).toEqual({ reset: true });
    expect((await ask('/xtream', test)).body).toMatchObject(failed);
  });
});

describe('Stalker portals', () => {
  const box = { macAddress: '00:1A:79:00:00:01', serialNumber: 'ABC123' };
  const portal = (path: string) => targetOf(`http://127.0.0.1:${port}${path}`);

  it('asks as the set-top box, with none of the browser’s own headers', async () => {
    const call = { targetId: await portal('/portal.php'), ...box, type: 'itv', action: 'get_genres' };
    const { payload } = (await ask('/stalker', { ...call, token: 'T1' }, { headers: { Cookie: 'own=1' } }))
      .body;
    expect(payload.url).toBe('/portal.php?type=itv&action=get_genres');
    expect(payload.headers).toMatchObject({ authorization: 'Bearer T1', sn: 'ABC123' });
    expect(payload.headers.cookie).toMatch(/^mac=00:1A:79:00:00:01; /);
    expect(payload.headers.cookie).not.toContain('own');

    const handshake = await ask('/stalker', { ...call, action: 'handshake', token: 'T1' });
    expect(handshake.body.payload.url).toContain('&token=T1');
    expect(handshake.body.payload.headers).not.toHaveProperty('authorization');
  });

  it.each([
    ['/portal.php', { status: 200, body: { payload: 'Authorization failed.' } }],
    ['/forbidden', { status: 200, body: { status: 403 } }],
    ['/hangs-up', { status: 502, body: { status: 502 } }],
  ])('answers so that the search for a portal knows how to go on: %s', async (path, expected) => {
    expect(await ask('/stalker', { targetId: await portal(path), ...box, action: 'refuse' })).toMatchObject(
      expected,
    );
  });
});

it('gives up on a provider that stays silent', async () => {
  const patient = api;
  onTestFinished(() => void (api = patient));
  const limits = { TIVOX_PLAYLIST_SILENCE_SECONDS: '0.5', TIVOX_STALKER_SECONDS: '0.5' };
  api = `${await addressOf(startHost({ TIVOX_PORT: '0', ...limits }))}api`;
  const url = `http://127.0.0.1:${port}/silent`;
  const list = await ask('/parse', { url });
  expect(list).toMatchObject({ status: 504, body: { status: 504, code: 'ETIMEDOUT' } });
  const portal = await ask('/stalker', { targetId: await targetOf(url), macAddress: '00:1A:79:00:00:01' });
  expect(portal).toMatchObject({
    status: 200,
    body: { status: 504, message: 'The portal request timed out' },
  });
});

describe('clients', () => {
  it('counts each client of a proxy for itself', async () => {
    const call = { targetId: await targetOf(`http://127.0.0.1:${port}/silent`) };
    const gone = new AbortController();
    asked.length = 0;
    const calls = Array.from({ length: 4 }, () =>
      ask('/xtream', call, { ...as('8.8.8.8'), signal: gone.signal }).catch(() => {}),
    );
    await expect.poll(() => asked.length).toBe(4);
    expect(await ask('/nothing', {}, as('8.8.8.8'))).toMatchObject({ status: 429 });
    expect(await ask('/nothing', {}, as('8.8.4.4'))).toMatchObject({ status: 404 });
    gone.abort();
    await Promise.all(calls);
  });

  it('closes a connection that asks on before it has its answer', async () => {
    const { hostname, port } = new URL(api);
    const socket = connect(Number(port), hostname);
    socket.write('GET /api/nothing HTTP/1.1\r\nHost: 127.0.0.1\r\n\r\n'.repeat(100));
    expect((await text(socket)).split('HTTP/1.1 404').length).toBeLessThan(3);
  });

  it.each(['GET /', 'GET /api/nothing', 'POST /api/provider-targets'])(
    'closes the connection of a %s that never ends',
    async (start) => {
      const { hostname, port } = new URL(api);
      const socket = connect(Number(port), hostname).resume();
      const ended = new Promise((resolve) => socket.on('error', resolve).on('close', resolve));
      socket.write(`${start} HTTP/1.1\r\nHost: 127.0.0.1\r\nTransfer-Encoding: chunked\r\n\r\n`);
      const more = setInterval(() => socket.write(`4000\r\n${'a'.repeat(0x4000)}\r\n`), 10);
      await ended.finally(() => clearInterval(more));
    },
  );

  it('lets only listed pages in', async () => {
    const call = (origin: string) => ask('/nothing', {}, { headers: { Origin: origin } });
    const listed = await call('https://tv.test');
    expect([listed.status, listed.headers.get('access-control-allow-origin')]).toEqual([
      404,
      'https://tv.test',
    ]);
    const other = await call('https://evil.test');
    expect([other.status, other.headers.get('access-control-allow-origin')]).toEqual([400, null]);
  });

  it('drops the requests of a client that has gone, and takes only so many at once', async () => {
    const gone = new AbortController();
    const call = { targetId: await targetOf(`http://127.0.0.1:${port}/silent`) };
    closed.length = asked.length = 0;
    const calls = Array.from({ length: 4 }, () =>
      ask('/xtream', call, { signal: gone.signal }).catch((error: Error) => error.name),
    );
    await expect.poll(() => asked.length).toBe(4);
    expect(await ask('/xtream', call)).toMatchObject({ status: 429 });
    gone.abort();
    await expect.poll(() => closed.length).toBe(4);
    expect(await Promise.all(calls)).toEqual(Array(4).fill('AbortError'));
  });
});

it('says in one line that its port is taken, and ends', async () => {
  const second = startHost({ TIVOX_PORT: String(port) });
  const [message, [exitCode]] = await Promise.all([text(second.stderr!), once(second, 'exit')]);
  expect(message).toMatch(/^Tivox: Port \d+ is taken.*\n$/);
  expect(exitCode).toBe(1);
});

it.skipIf(process.platform === 'win32')('ends with npm, which ends only the shell between them', async () => {
  const command = [process.execPath, fileURLToPath(new URL('./main.ts', import.meta.url)), '--pages', pages];
  const env = { ...process.env, TIVOX_PORT: '0', npm_lifecycle_event: 'start' };
  const shell = spawn('sh', ['-c', '"$@"; exit', 'sh', ...command], { env });
  const address = await addressOf(shell);
  shell.kill();
  const state = () => fetch(address).then(({ status }) => status, String);
  await expect.poll(state).toContain('fetch failed');
});
