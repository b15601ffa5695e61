import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';

/** One request with its answer, and the parts of its address that the topics look at. */
export interface Exchange {
  readonly request: IncomingMessage;
  readonly response: ServerResponse;
  readonly path: string;
  readonly query: URLSearchParams;
  /** This server as the client called it, such as `http://127.0.0.1:8485`. */
  readonly origin: string;
}

/** An address pattern with what answers it; the pattern's groups arrive decoded. */
export type Route = [pattern: RegExp, answer: (exchange: Exchange, ...parts: string[]) => unknown];

const JSON_TYPE = 'application/json; charset=utf-8';

export function send(exchange: Exchange, type: string, body: string | Buffer, status = 200): void {
  exchange.response.writeHead(status, { 'Content-Type': type, 'Content-Length': Buffer.byteLength(body) });
  exchange.response.end(body);
}

export function sendJson(exchange: Exchange, value: unknown, status = 200): void {
  send(exchange, JSON_TYPE, JSON.stringify(value), status);
}

export function sendNotFound(exchange: Exchange): void {
  send(exchange, 'text/plain', 'Not found\n', 404);
}

/** Small texts joined into pieces worth a write each. */
function* inPieces(texts: Iterable<string>): Iterable<string> {
  let piece = '';
  for (const text of texts) {
    piece += text;
    if (piece.length > 65_536) {
      yield piece;
      piece = '';
    }
  }
  yield piece;
}

/** Writes as fast as the client reads, and stops without a word when it has gone. */
export async function pour(
  exchange: Exchange,
  pieces: Iterable<string | Buffer> | AsyncIterable<string | Buffer>,
  ...filters: NodeJS.ReadWriteStream[]
): Promise<void> {
  if (exchange.request.method === 'HEAD') {
    exchange.response.end();
    return;
  }
  try {
    await pipeline([Readable.from(pieces), ...filters, exchange.response]);
  } catch (error) {
    const code = (error as NodeJS.ErrnoException).code ?? '';
    if (!['ERR_STREAM_PREMATURE_CLOSE', 'ECONNRESET', 'EPIPE'].includes(code)) throw error;
  }
}

/** A text of any length, made while it is sent. */
export function sendTexts(
  exchange: Exchange,
  type: string,
  texts: Iterable<string>,
  ...filters: NodeJS.ReadWriteStream[]
): Promise<void> {
  exchange.response.writeHead(200, { 'Content-Type': type });
  return pour(exchange, inPieces(texts), ...filters);
}

/** The texts of a JSON list with a row for each item, for lists too long to build whole. */
export function* jsonList<T>(items: Iterable<T>, row: (item: T) => unknown): Iterable<string> {
  let separator = '[';
  for (const item of items) {
    yield separator + JSON.stringify(row(item));
    separator = ',';
  }
  yield separator === '[' ? '[]' : ']';
}

export function sendJsonList<T>(
  exchange: Exchange,
  items: Iterable<T>,
  row: (item: T) => unknown,
): Promise<void> {
  return sendTexts(exchange, JSON_TYPE, jsonList(items, row));
}

/** The bytes that a `Range` header asks for, both ends included; nothing when it asks for none that exist. */
function requestedRange(header: string, size: number): [number, number] | undefined {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start <= end ? [start, end] : undefined;
}

/** A file, or what looks like one: `read` gives the bytes from `start` up to and without `end`. */
export async function sendFile(
  exchange: Exchange,
  type: string,
  size: number,
  read: (start: number, end: number) => Iterable<Buffer>,
): Promise<void> {
  const headers = { 'Content-Type': type, 'Accept-Ranges': 'bytes' };
  const wanted = exchange.request.headers.range;
  if (!wanted) {
    exchange.response.writeHead(200, { ...headers, 'Content-Length': size });
    return pour(exchange, read(0, size));
  }
  const range = requestedRange(wanted, size);
  if (!range) {
    exchange.response.writeHead(416, { ...headers, 'Content-Range': `bytes */${size}` }).end();
    return;
  }
  const [start, end] = range;
  exchange.response.writeHead(206, {
    ...headers,
    'Content-Length': end - start + 1,
    'Content-Range': `bytes ${start}-${end}/${size}`,
  });
  return pour(exchange, read(start, end + 1));
}

export function sendBuffer(exchange: Exchange, type: string, data: Buffer): Promise<void> {
  return sendFile(exchange, type, data.length, (start, end) => [data.subarray(start, end)]);
}

export async function readBody(request: IncomingMessage): Promise<string> {
  const pieces: Buffer[] = [];
  for await (const piece of request) pieces.push(piece as Buffer);
  return Buffer.concat(pieces).toString();
}

/** The same address at another host: to programs `localhost` and `127.0.0.1` are two. */
export function otherHost(address: string): URL {
  const url = new URL(address);
  url.hostname = url.hostname === 'localhost' ? '127.0.0.1' : 'localhost';
  return url;
}
