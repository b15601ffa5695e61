/*
 * Runs `guardedRequest` against real servers on the loopback address, from proper HTTP to raw
 * sockets that send odd or no answers. `start` listens and notes the server for the cleanup after
 * the test; `read` makes the request and reads the whole body, so its rejection may come from
 * either step. Since the servers have a private address, tests use the `everything` rules unless
 * refusal is the point.
 */
import dns from 'node:dns';
import { createServer } from 'node:http';
import type { IncomingHttpHeaders, RequestListener } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { createServer as createPlainServer } from 'node:net';
import type { AddressInfo, Server } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { AddressRules } from './address-rules.ts';
import { guardedRequest, readBody } from './guarded-request.ts';
import type { RequestOptions } from './guarded-request.ts';
import { Turns } from './taking-turns.ts';
import { CERTIFICATE } from './test-certificate.ts';

const everything = new AddressRules({ privateAddresses: true, allowedHosts: [] });
const publicOnly = new AddressRules({ privateAddresses: false, allowedHosts: [] });
const limits = { bytes: 2 ** 20, connect: 60_000, silence: 60_000, whole: 60_000 };
/**
 * Short enough for tests that wait for a timeout; `whole` stays long, so it can't be the limit
 * that ends them.
 */
const impatient = { ...limits, connect: 300, silence: 300 };

const servers: Server[] = [];

afterEach(() => {
  vi.restoreAllMocks();
  // `splice(0)` empties the shared list as it hands it over, so no server is closed twice.
  for (const server of servers.splice(0)) server.close();
});

async function start(server: Server): Promise<number> {
  servers.push(server);
  // Port 0 lets the system pick a free one, which is known only once the server listens.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return (server.address() as AddressInfo).port;
}

async function read(url: string, options: Partial<RequestOptions> = {}): Promise<string> {
  const answer = await guardedRequest(new URL(url), { rules: everything, limits, ...options });
  return Buffer.from(await readBody(answer)).toString();
}

describe('guardedRequest', () => {
  it('tests the address that it connects to, however it is written or found', async () => {
    const port = await start(createServer((_, response) => response.end('reached')));
    vi.spyOn(dns, 'lookup').mockImplementation(((_: string, options: unknown, done: unknown) => {
      const all = (options as { all?: boolean }).all;
      const callback = done as (error: null, address: unknown, family?: number) => void;
      if (all) callback(null, [{ address: '127.0.0.1', family: 4 }]);
      else callback(null, '127.0.0.1', 4);
    }) as never);

    const hosts = ['rebound.test', '127.0.0.1', '2130706433', '0x7f.1', '[::ffff:127.0.0.1]'];
    for (const host of hosts) {
      await expect(read(`http://${host}:${port}`, { rules: publicOnly })).rejects.toMatchObject({
        kind: 'refused',
      });
    }
    // The same name succeeds under the other rules, so the refusals came from the rules and not
    // from the mocked lookup.
    expect(await read(`http://rebound.test:${port}`)).toBe('reached');
  });

  it('follows redirects, but shows no other host who the user is', async () => {
    const seen: IncomingHttpHeaders[] = [];
    const port = await start(
      createServer((request, response) => {
        seen.push(request.headers);
        // `localhost` is the same server under another host name, which is enough for the personal
        // headers to be dropped.
        const next = { '/': '/same', '/same': `http://localhost:${port}/other` }[request.url ?? ''];
        if (next) response.writeHead(302, { Location: next }).end();
        else response.end('arrived');
      }),
    );
    const headers = { Cookie: 'mac=00:1A:79:00:00:01', Authorization: 'Bearer token', 'User-Agent': 'box' };
    expect(await read(`http://127.0.0.1:${port}/`, { headers })).toBe('arrived');
    // Three requests: the start, the redirect within the host, and the one to `localhost`.
    expect(seen.map(({ cookie, authorization }) => Boolean(cookie && authorization))).toEqual([
      true,
      true,
      false,
    ]);
    expect(seen[2]).toMatchObject({ 'user-agent': 'box', host: `localhost:${port}` });
  });

  // What is written in the URL, then the login expected. Escapes are decoded, `%40` to `@`, while
  // a % that begins none stays; an empty password keeps its colon.
  it.each([
    ['user:100%', 'user:100%'],
    ['a%40b:p%3Ass%', 'a@b:p:ss%'],
    ['key:', 'key:'],
  ])('logs in with %s', async (written, login) => {
    const port = await start(
      createServer(({ headers }, response) => response.end(atob(headers.authorization?.split(' ')[1] ?? ''))),
    );
    expect(await read(`http://${written}@127.0.0.1:${port}`)).toBe(login);
  });

  it('counts the size after unpacking', async () => {
    const send =
      (length: number): RequestListener =>
      (_, response) =>
        response.setHeader('Content-Encoding', 'gzip').end(gzipSync(Buffer.alloc(length, 'a')));
    // Both bodies are tiny when packed. Exactly 2^20 bytes still pass, as the limit refuses only
    // what is longer.
    const small = await start(createServer(send(2 ** 20)));
    const large = await start(createServer(send(2 ** 20 + 1)));
    expect(await read(`http://127.0.0.1:${small}`)).toHaveLength(2 ** 20);
    await expect(read(`http://127.0.0.1:${large}`)).rejects.toMatchObject({ kind: 'too-large' });
  });

  it('gives up on silence, not on a reader that takes its time', async () => {
    const port = await start(
      createServer(async (request, response) => {
        response.write('first');
        // The response is left open, so the reader waits for a second chunk until the silence
        // limit ends it.
        if (request.url === '/silent') return;
        await pause(100);
        response.end('last');
      }),
    );
    const silent = read(`http://127.0.0.1:${port}/silent`, { limits: impatient });
    await expect(silent).rejects.toMatchObject({ kind: 'timeout' });

    const patience = { ...limits, silence: 2000 };
    const answer = await guardedRequest(new URL(`http://127.0.0.1:${port}/`), {
      rules: everything,
      limits: patience,
    });
    const chunks: string[] = [];
    for await (const chunk of answer.body) {
      chunks.push(Buffer.from(chunk).toString());
      // Longer than the 2000 ms of silence allowed, yet no failure: that timer runs only while
      // `next` waits for a chunk, not while the reader is busy.
      await pause(2500);
    }
    expect(chunks.join()).toBe('first,last');
  });

  it('reads what is costly to read bit by bit, so that others get their turn', async () => {
    // Each byte of the body comes as a chunk of its own, 6 bytes on the wire, so about 360 kB must
    // be parsed for 60,000 bytes.
    const count = 60_000;
    const crumbs = `HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n${'1\r\na\r\n'.repeat(count)}0\r\n\r\n`;
    const port = await start(createPlainServer((socket) => void socket.end(crumbs)));
    const answer = await guardedRequest(new URL(`http://127.0.0.1:${port}`), {
      rules: everything,
      limits,
      turns: new Turns(),
    });
    let rounds = 0;
    // Counts the rounds of the event loop during the read. `round` is renewed in each, so that
    // `clearImmediate` stops the latest.
    let round = setImmediate(function count() {
      rounds++;
      round = setImmediate(count);
    });
    expect(await readBody(answer)).toHaveLength(count);
    clearImmediate(round);
    // About 72 rounds for the 360 kB; read in one go, the answer would leave the others hardly
    // any.
    expect(rounds).toBeGreaterThan(crumbs.length / 5000);
  });

  it('gives up on an answer that begins something else', async () => {
    // Node.js reports a 101 as an upgrade and not as a response, so the promise in `send` may
    // never settle; the silence timer has to reject the wait itself.
    const switching = 'HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n';
    const port = await start(createPlainServer((socket) => void socket.write(switching)));
    const answer = read(`http://127.0.0.1:${port}`, { limits: impatient });
    await expect(answer).rejects.toMatchObject({ kind: 'timeout' });
  });

  it('ends with an AbortError as soon as nobody wants the answer', async () => {
    const port = await start(createServer((_, response) => response.write('first')));
    // The signal's own reason would be a `TimeoutError`; the request rejects with its own
    // `AbortError` whatever the reason. The body never ends, so the abort falls into the reading.
    const signal = AbortSignal.timeout(50);
    await expect(read(`http://127.0.0.1:${port}`, { signal })).rejects.toMatchObject({ name: 'AbortError' });
  });

  it('tells a bad certificate from other troubles, and takes it from trusted hosts', async () => {
    const port = await start(createSecureServer(CERTIFICATE, (_, response) => response.end('secure')));
    const url = `https://127.0.0.1:${port}`;
    await expect(read(url)).rejects.toMatchObject({
      kind: 'tls',
      code: 'invalid-tls-certificate',
      host: '127.0.0.1',
    });
    expect(await read(url, { trustedTlsHosts: ['127.0.0.1'] })).toBe('secure');

    // Accepts the connection but never answers the TLS handshake, so a connection alone must not
    // count as connected.
    const mute = await start(createPlainServer());
    const silent = read(`https://127.0.0.1:${mute}`, { limits: impatient });
    await expect(silent).rejects.toMatchObject({ kind: 'timeout' });
    // Speaks plain HTTP, so the handshake fails without any certificate to judge; this is a `tls`
    // failure as well.
    const plain = await start(createServer());
    await expect(read(`https://127.0.0.1:${plain}`)).rejects.toMatchObject({ kind: 'tls' });
  });
});
