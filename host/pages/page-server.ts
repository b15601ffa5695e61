import { createHash } from 'node:crypto';
import { access, readdir, readFile } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants, gzip } from 'node:zlib';
import { hostNameOf, isForwarded } from './own-request.ts';

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.webmanifest': 'application/manifest+json; charset=utf-8',
  '.txt': 'text/plain; charset=utf-8',
  '.svg': 'image/svg+xml; charset=utf-8',
  '.wasm': 'application/wasm',
  '.woff2': 'font/woff2',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.webp': 'image/webp',
  '.ico': 'image/x-icon',
};
const COMPRESSIBLE = /charset|wasm/;

/** Built files whose name changes with their content. */
const HASHED = /^.(?:media.+|\w+)-[\w-]{8}\.\w+$/;

const HEADERS = {
  // The other rules stand in the start page itself; this one works only as a header.
  'Content-Security-Policy': "frame-ancestors 'self'",
  'Referrer-Policy': 'strict-origin-when-cross-origin',
  'X-Content-Type-Options': 'nosniff',
};

const compressors = {
  br: (bytes: Uint8Array) =>
    promisify(brotliCompress)(bytes, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } }),
  gzip: promisify(gzip),
};
type Encoding = keyof typeof compressors;

/** Throws with one line for the user when the pages are not built. */
export async function requirePages(folder: string): Promise<void> {
  await access(join(folder, 'index.html')).catch(() => {
    throw new Error(`There are no built pages in ${folder}`);
  });
}

interface PageFile {
  bytes: Uint8Array;
  /** Made when it is first asked for. */
  version?: string;
  packed: Partial<Record<Encoding, Promise<Uint8Array>>>;
}

/**
 * Serves the pages as they are when the host starts: after an update an open page still finds the parts that belong to
 * it and to this host. Addresses without a file ending belong to the pages' own routes and give the start page.
 */
export function createPageServer(
  folder: string,
): (request: IncomingMessage, response: ServerResponse) => Promise<void> {
  let kept: ReadonlyMap<string, PageFile> | undefined;
  // Until then, and when one can't be read, each answer reads its own.
  readFiles(folder).then(
    (files) => (kept = files),
    () => {},
  );

  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = '', url = '', headers } = request;
    if (method !== 'GET' && method !== 'HEAD') return refuse(response, 405);
    // Browsers keep the settings per origin, and `localhost` would be another one. Behind a proxy it is its own name for
    // this machine, not the visitor's.
    if (hostNameOf(headers.host ?? '') === 'localhost' && !isForwarded(request)) {
      const origin = `http://${headers.host?.replace(/^localhost/i, '127.0.0.1')}`;
      return void response.writeHead(307, { Location: origin + url, 'Cache-Control': 'no-store' }).end();
    }
    const path = pathOf(url);
    const place = join(folder, path);
    const file = kept ? kept.get(place) : await readPage(place).catch(() => undefined);
    if (!file) return refuse(response, 404);

    file.version ??= `"${createHash('sha1').update(file.bytes).digest('base64url')}"`;
    response.setHeader('ETag', `W/${file.version}`);
    response.setHeader('Vary', 'Accept-Encoding');
    response.setHeader('Cache-Control', HASHED.test(path) ? 'max-age=31536000, immutable' : 'no-cache');
    if (headers['if-none-match']?.includes(file.version)) return void response.writeHead(304).end();

    const type = TYPES[extname(path)] ?? 'application/octet-stream';
    const encoding = COMPRESSIBLE.test(type) ? encodingFor(headers['accept-encoding']) : undefined;
    const body = await (encoding
      ? (file.packed[encoding] ??= compressors[encoding](file.bytes))
      : file.bytes);
    if (encoding) response.setHeader('Content-Encoding', encoding);
    response.writeHead(200, { 'Content-Type': type, 'Content-Length': body.length });
    response.end(method === 'HEAD' ? undefined : body);
  }

  return async (request, response) => {
    for (const [name, value] of Object.entries(HEADERS)) response.setHeader(name, value);
    await answer(request, response).catch(() => refuse(response, 500));
  };
}

/** By their paths. One after the other, so that the first answers need not wait for all of them. */
async function readFiles(folder: string): Promise<Map<string, PageFile>> {
  const files = new Map<string, PageFile>();
  for (const entry of await readdir(folder, { recursive: true, withFileTypes: true })) {
    const path = join(entry.parentPath, entry.name);
    if (entry.isFile() && extname(path) !== '.br') files.set(path, await readPage(path));
  }
  return files;
}

async function readPage(path: string): Promise<PageFile> {
  const [bytes, built] = await Promise.all([
    readFile(path),
    // Some were packed when the pages were built.
    readFile(`${path}.br`).catch(() => undefined),
  ]);
  return { bytes, packed: built ? { br: Promise.resolve(built) } : {} };
}

/** The file that an address means, below the folder; the folder itself when it can't be one. */
function pathOf(address: string): string {
  const [path] = address.split('?', 1);
  // The program knows what to do with its own addresses, also with mistyped ones.
  if (extname(path) === '') return '/index.html';
  try {
    return normalize(decodeURIComponent(new URL(path, 'http://host').pathname));
  } catch {
    return '';
  }
}

function encodingFor(accepted = ''): Encoding | undefined {
  if (/\bbr\b/.test(accepted)) return 'br';
  return /\bgzip\b/.test(accepted) ? 'gzip' : undefined;
}

function refuse(response: ServerResponse, status: number): void {
  if (response.headersSent) response.destroy();
  else response.writeHead(status, { 'Content-Type': 'text/plain', 'Cache-Control': 'no-store' }).end();
}
