import { request as httpRequest } from 'node:http';
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http';
import { connect, isIP } from 'node:net';
import type { Socket } from 'node:net';
import { unescape } from 'node:querystring';
import { Readable, pipeline } from 'node:stream';
import { TLSSocket, connect as connectSecurely } from 'node:tls';
import { constants, createGunzip } from 'node:zlib';
import { normalizeHost } from '../../common/epg/epg-source-reference.ts';
import { hostText } from '../../common/text/host-texts.ts';
import { GrowingBytes } from '../threads/growing-bytes.ts';
import { isPacked } from '../threads/json-text.ts';
import { abortError } from '../threads/plain-error.ts';
import { portOf } from './address-rules.ts';
import type { AddressRules } from './address-rules.ts';
import type { MemoryShare } from './request-memory.ts';
import {
  RequestFailure,
  connectionError,
  httpFailure,
  movedFailure,
  timeoutFailure,
} from './request-failure.ts';
import { TurnTakingConnection } from './taking-turns.ts';
import type { Turns } from './taking-turns.ts';

/** Bytes count after decompression, times in milliseconds. */
export interface RequestLimits {
  bytes: number;
  connect: number;
  /** Without anything from the provider. */
  silence: number;
  whole: number;
}

export interface RequestOptions {
  rules: AddressRules;
  limits: RequestLimits;
  /** Of all requests together, for hosts that others use. */
  memory?: MemoryShare;
  /** At the thread that reads the answers of all, for hosts that others use. */
  turns?: Turns;
  method?: 'GET' | 'HEAD';
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** Hosts whose certificate the user accepts as it is. */
  trustedTlsHosts?: readonly string[];
  /** A redirect to another host is a failure that names it, for logins that must not go there unasked. */
  staysOnHost?: boolean;
}

/** An answer whose headers have come. The caller reads its body or calls `close`. */
export interface GuardedAnswer {
  status: number;
  headers: IncomingHttpHeaders;
  body: AsyncIterable<Uint8Array>;
  /** The body is not longer than that. */
  mostBytes: number;
  close(): void;
}

const REDIRECTS = new Set([301, 302, 303, 307, 308]);
const MOST_REDIRECTS = 5;
/** Names the user to the provider, so no other host gets it. */
const PERSONAL_HEADER = /^(?:authorization|cookie|sn)$/i;
/** Of a host with several addresses. The quarter second of Node.js is too short for far providers. */
const NEXT_ADDRESS_AFTER = 1000;

/** Asks an address given from outside. Any HTTP status is an answer; all else rejects with a `RequestFailure`. */
export async function guardedRequest(url: URL, options: RequestOptions): Promise<GuardedAnswer> {
  if (options.signal?.aborted) throw abortError();
  const watch = new RequestWatch(options.limits, options.signal);
  try {
    let target = url;
    let headers = options.headers ?? {};
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects++) {
      const response = await watch.next(send(target, headers, options, watch));
      const location = response.headers.location;
      if (!REDIRECTS.has(response.statusCode ?? 0) || location === undefined) {
        return {
          status: response.statusCode ?? 0,
          headers: response.headers,
          body: readLimited(response, target, options, watch),
          mostBytes: options.limits.bytes,
          close: () => watch.end(),
        };
      }
      response.destroy();
      const next = URL.parse(location, target);
      if (!next) break;
      if (options.staysOnHost && next.hostname !== target.hostname) throw movedFailure(next.host);
      headers = isAsSafe(next, target)
        ? withCookies(headers, response.headers['set-cookie'])
        : withoutPersonalHeaders(headers);
      target = next;
    }
    throw new RequestFailure('unreadable', hostText('{{host}} redirects to nowhere', { host: url.host }));
  } catch (error) {
    watch.end();
    throw error;
  }
}

/** The answer as it is, unless its status says that it is an error. */
export function requireSuccess(answer: GuardedAnswer): GuardedAnswer {
  if (answer.status >= 200 && answer.status <= 299) return answer;
  answer.close();
  throw httpFailure(answer.status);
}

/** The whole body, or at least so much of it, in memory of its own. */
export async function readBody(
  { body, mostBytes }: Pick<GuardedAnswer, 'body' | 'mostBytes'>,
  enough = Infinity,
): Promise<Uint8Array> {
  const bytes = new GrowingBytes(mostBytes);
  for await (const chunk of body) {
    bytes.add(chunk);
    if (bytes.length >= enough) break;
  }
  return bytes.finish();
}

/** Ends a request when it takes too long, when nothing comes, and when nobody wants it any more. */
class RequestWatch {
  socket: Socket | undefined;
  readonly #silence: number;
  readonly #signal: AbortSignal | undefined;
  readonly #cancel = () => this.#stop(abortError());
  readonly #timer: NodeJS.Timeout;
  #reason: Error | undefined;
  #giveUp: (() => void) | undefined;

  constructor(limits: RequestLimits, signal: AbortSignal | undefined) {
    this.#silence = limits.silence;
    this.#signal = signal;
    this.#timer = setTimeout(() => this.#stop(timeoutFailure()), limits.whole);
    signal?.addEventListener('abort', this.#cancel);
  }

  /** What comes next from the provider. Only while somebody waits for it can it be late. */
  async next<T>(step: Promise<T>): Promise<T> {
    const timer = setTimeout(() => this.#stop(timeoutFailure()), this.#silence);
    try {
      return await new Promise<T>((resolve, reject) => {
        this.#giveUp = reject;
        step.then(resolve, reject);
      });
    } catch (error) {
      throw this.#reason ?? error;
    } finally {
      clearTimeout(timer);
    }
  }

  end(): void {
    clearTimeout(this.#timer);
    this.#signal?.removeEventListener('abort', this.#cancel);
    this.socket?.destroy();
  }

  #stop(reason: Error): void {
    this.#reason ??= reason;
    this.end();
    // Not every step fails with its connection.
    this.#giveUp?.();
  }
}

async function send(
  url: URL,
  headers: Record<string, string>,
  options: RequestOptions,
  watch: RequestWatch,
): Promise<IncomingMessage> {
  const socket = openSocket(url, options);
  watch.socket = socket;
  // A lone % stands for itself.
  const login = `${unescape(url.username)}:${unescape(url.password)}`;
  return new Promise((resolve, reject) => {
    httpRequest({
      method: options.method,
      path: url.pathname + url.search,
      auth: login === ':' ? undefined : login,
      // No brotli: a few bytes of it make its reader take 16 MB.
      headers: { Accept: '*/*', 'Accept-Encoding': 'gzip', ...sendable(headers), Host: url.host },
      // Many providers send headers that no strict reader takes.
      insecureHTTPParser: true,
      createConnection: () => (options.turns ? new TurnTakingConnection(socket, options.turns) : socket),
    })
      .on('response', resolve)
      .on('error', (error) => {
        const badCertificate = socket instanceof TLSSocket && Boolean(socket.authorizationError);
        reject(connectionError(error, url, badCertificate));
      })
      .end();
  });
}

function openSocket(url: URL, { rules, limits, trustedTlsHosts }: RequestOptions): Socket {
  const host = normalizeHost(url.hostname);
  const plain = connect({
    host,
    port: portOf(url),
    blockList: rules.blockedFor(url),
    autoSelectFamilyAttemptTimeout: NEXT_ADDRESS_AFTER,
  });
  const secure = url.protocol === 'https:';
  const socket = secure
    ? connectSecurely({
        socket: plain,
        host,
        servername: isIP(host) ? '' : host,
        rejectUnauthorized: !trustedTlsHosts?.includes(host),
      })
    : plain;
  const timer = setTimeout(() => socket.destroy(timeoutFailure()), limits.connect);
  socket.once(secure ? 'secureConnect' : 'connect', () => clearTimeout(timer));
  socket.once('close', () => {
    clearTimeout(timer);
    plain.destroy();
  });
  return socket;
}

async function* readLimited(
  response: IncomingMessage,
  url: URL,
  { limits: { bytes: mostBytes }, memory }: RequestOptions,
  watch: RequestWatch,
): AsyncGenerator<Uint8Array> {
  const chunks = decompressed(response);
  let length = 0;
  try {
    for (;;) {
      const chunk = chunks.next().catch((error: unknown) => {
        throw connectionError(error, url);
      });
      const { done, value } = await watch.next(chunk);
      if (done) return;
      length += value.length;
      if (length > mostBytes) {
        const mebibytes = Math.round(mostBytes / 2 ** 20);
        throw new RequestFailure(
          'too-large',
          hostText('The answer of {{host}} is larger than {{size}} MiB', { host: url.host, size: mebibytes }),
        );
      }
      memory?.take(value.length);
      yield value;
    }
  } finally {
    response.destroy();
    watch.end();
  }
}

/** In bytes. With fewer, large catalogues take more than twice as long. */
const UNPACKED_AT_ONCE = 2 ** 17;

/** Takes a compressed text without its proper end, as browsers do; a broken connection is noticed elsewhere. */
async function* decompressed(response: IncomingMessage): AsyncGenerator<Uint8Array> {
  const chunks: AsyncIterator<Uint8Array> = response[Symbol.asyncIterator]();
  const first = await chunks.next();
  if (first.done) return;
  const all = (async function* () {
    yield first.value;
    yield* { [Symbol.asyncIterator]: () => chunks };
  })();
  const encoding = response.headers['content-encoding'] ?? '';
  // Some servers say so of plain text.
  const isGzip = /^(?:x-)?gzip$/i.test(encoding) && (isPacked(first.value) || first.value.length < 2);
  if (!isGzip) return yield* all;
  const gunzip = createGunzip({ chunkSize: UNPACKED_AT_ONCE, finishFlush: constants.Z_SYNC_FLUSH });
  yield* pipeline(Readable.from(all), gunzip, () => {});
}

/** Users paste agents with typographic quotes, and one such character would fail the request. */
function sendable(headers: Record<string, string>): Record<string, string> {
  const entries = Object.entries(headers);
  return Object.fromEntries(entries.map(([name, text]) => [name, text.replace(/[^ -~\xa0-\xff]/g, '')]));
}

function isAsSafe(next: URL, previous: URL): boolean {
  return next.hostname === previous.hostname && (next.protocol === 'https:' || previous.protocol === 'http:');
}

/** Some servers let in only who brings back what they gave at the door. */
function withCookies(headers: Record<string, string>, given: string[] = []): Record<string, string> {
  const cookies = given.map((cookie) => cookie.split(';', 1)[0]);
  if (cookies.length === 0) return headers;
  return { ...headers, Cookie: [headers['Cookie'], ...cookies].filter(Boolean).join('; ') };
}

function withoutPersonalHeaders(headers: Record<string, string>): Record<string, string> {
  return Object.fromEntries(Object.entries(headers).filter(([name]) => !PERSONAL_HEADER.test(name)));
}
