/*
 * Runs `createPageServer` on real HTTP servers over a temporary folder and compares status,
 * headers and body. `beforeAll` writes the files before it starts the shared server, which begins
 * to read the folder at once; `get` then asks that server through `port`. One test deletes a file
 * for good, and another starts a server of its own on a folder that doesn't exist yet.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { IncomingHttpHeaders, Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { brotliCompressSync, brotliDecompressSync } from 'node:zlib';
import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { createPageServer } from './page-server.ts';

const folder = mkdtempSync(join(tmpdir(), 'tivox-pages-'));
/**
 * The names decide the caching: `chunk--aB_d2-4.js` has a dash and eight characters before its
 * ending, which may be dashes too, so it is immutable; `worker` has only six. `secret.txt` lies
 * outside the served folder.
 */
const files = {
  'secret.txt': 'secret',
  'pages/index.html': '<!doctype html>start',
  'pages/main-ABCD2345.js': 'main();'.repeat(500),
  'pages/chunk--aB_d2-4.js': 'part',
  'pages/service-worker.js': 'worker',
  'pages/ngsw.json': '{}',
  'pages/assets/app-config.js': 'config',
  'pages/media/inter-ABCD2345.woff2': 'font',
};
const servers: Server[] = [];
let port: number;

async function serve(pages: string): Promise<number> {
  const server = createServer(createPageServer(join(folder, pages)));
  servers.push(server);
  // Port 0 lets the system choose a free one.
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
  return (server.address() as AddressInfo).port;
}

beforeAll(async () => {
  mkdirSync(join(folder, 'pages/assets'), { recursive: true });
  mkdirSync(join(folder, 'pages/media'));
  for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  // Its text differs from the plain file, which shows whether this copy or a fresh compression was
  // sent.
  writeFileSync(join(folder, 'pages/chunk--aB_d2-4.js.br'), brotliCompressSync('part // packed'));
  port = await serve('pages');
});

afterAll(() => {
  for (const server of servers) server.close();
  rmSync(folder, { recursive: true });
});

/** Sends the path as it is, unlike `fetch`. */
function get(path: string, headers: IncomingHttpHeaders = {}, method = 'GET') {
  return new Promise<{ status?: number; headers: IncomingHttpHeaders; body: string }>((resolve, reject) => {
    request({ host: '127.0.0.1', port, path, headers, method }, async (response) => {
      // Keeps each byte as one character, so that compressed bodies can be turned back into the
      // same bytes.
      response.setEncoding('latin1');
      resolve({ status: response.statusCode, headers: response.headers, body: await text(response) });
    })
      .on('error', reject)
      .end();
  });
}

describe('page server', () => {
  // The dot in `?q=a.b` is no file ending, because the query is cut off first; that address gives
  // the start page.
  it.each([
    ['/', 'text/html', 'no-cache', files['pages/index.html']],
    ['/workspace/xtreams/7/vod?q=a.b', 'text/html', 'no-cache', files['pages/index.html']],
    ['/main-ABCD2345.js', 'text/javascript', 'immutable', files['pages/main-ABCD2345.js']],
    ['/chunk--aB_d2-4.js', 'text/javascript', 'immutable', 'part'],
    ['/service-worker.js', 'text/javascript', 'no-cache', 'worker'],
    ['/media/inter-ABCD2345.woff2', 'font/woff2', 'immutable', 'font'],
    ['/ngsw.json', 'application/json', 'no-cache', '{}'],
    ['/assets/app-config.js', 'text/javascript', 'no-cache', 'config'],
  ])('serves %s', async (path, type, caching, content) => {
    const { status, headers, body } = await get(path);
    expect([status, body]).toEqual([200, content]);
    expect(headers['content-type']).toContain(type);
    expect(headers['cache-control']).toContain(caching);
  });

  it('compresses texts, and sends nothing that the browser has already', async () => {
    // The order of the names doesn't matter: `br` is taken before `gzip`.
    const { headers, body } = await get('/main-ABCD2345.js', { 'accept-encoding': 'gzip, deflate, br' });
    expect(headers['content-encoding']).toBe('br');
    const plain = brotliDecompressSync(Buffer.from(body, 'latin1')).toString();
    expect(plain).toBe(files['pages/main-ABCD2345.js']);
    expect(await get('/main-ABCD2345.js', { 'if-none-match': headers.etag })).toMatchObject({
      status: 304,
      body: '',
    });
  });

  it('sends what was packed when the pages were built', async () => {
    const { body } = await get('/chunk--aB_d2-4.js', { 'accept-encoding': 'br' });
    expect(brotliDecompressSync(Buffer.from(body, 'latin1')).toString()).toContain('packed');
  });

  // `new URL` resolves plain and encoded dots. `..%2f` gets past it, but once decoded `normalize`
  // stops at the root, so the path stays below the folder. `%zz` can't be decoded and ends as the
  // folder itself, which is no file.
  it.each(['/missing.js', '/../secret.txt', '/%2e%2e/secret.txt', '/..%2fsecret.txt', '/%00.js', '/%zz.js'])(
    'has no %s',
    async (path) => expect(await get(path)).toMatchObject({ status: 404, body: '' }),
  );

  it('still has the parts of open pages when an update has taken them away', async () => {
    // The answer comes from memory, where the server keeps what it read at its start.
    rmSync(join(folder, 'pages/main-ABCD2345.js'));
    expect(await get('/main-ABCD2345.js')).toMatchObject({ body: files['pages/main-ABCD2345.js'] });
  });

  it('has the pages as soon as they can be read', async () => {
    // Reading the missing folder fails, so nothing is kept and each answer reads from disk.
    const address = `http://127.0.0.1:${await serve('later')}/`;
    const statusOf = async () => (await fetch(address)).status;
    expect(await statusOf()).toBe(404);
    mkdirSync(join(folder, 'later'));
    writeFileSync(join(folder, 'later/index.html'), 'start');
    expect(await statusOf()).toBe(200);
  });

  it('moves pages from localhost to the one address that keeps the settings', async () => {
    // Port, path and query have to survive the move.
    const { status, headers } = await get('/settings?tab=1', { host: `localhost:${port}` });
    expect([status, headers.location]).toEqual([307, `http://127.0.0.1:${port}/settings?tab=1`]);
    // A proxy calls this machine so, and its visitors are elsewhere.
    const proxied = { host: `localhost:${port}`, 'x-forwarded-for': '8.8.8.8' };
    expect(await get('/settings', proxied)).toMatchObject({ status: 200 });
  });
});
