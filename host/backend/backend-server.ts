/*
 * Takes one HTTP request of a page from arrival to the last byte: it finds the visitor, holds him
 * to his limit, lends him guard, memory and turns, runs the route and sends the JSON. What a route
 * throws is turned into a status and a text, and then goes out the same way as a success. One
 * abort signal ties the steps together; it fires when the connection closes or when the request
 * has to give up its memory before an answer has begun. Memory stays taken until the answer is
 * sent.
 */
import type { IncomingMessage, ServerResponse } from 'node:http';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { createGzip } from 'node:zlib';
import { PRIVATE_HOST } from '../../common/portals/portal-requests.ts';
import { hostLog } from '../host-log.ts';
import type { HostOptions } from '../host-options.ts';
import { nameSetting } from '../net/address-rules.ts';
import { RequestFailure } from '../net/request-failure.ts';
import { busyFailure } from '../net/request-memory.ts';
import { isForwarded, isLoopback, isOwnRequest } from '../pages/own-request.ts';
import type { ParseThread } from '../threads/parse-thread.ts';
import { BadRequest, createRoutes, statusOf } from './backend-routes.ts';
import type { BackendAnswer, BackendCall } from './backend-routes.ts';
import { Visitors } from './visitors.ts';

/** What a page learns of a failure. `message` is for the user. */
interface FailureAnswer {
  status: number;
  message: string;
  code?: string;
  /** That the failure is about. */
  host?: string;
}

/** The provider's refusals for which pages have words of their own. */
const PASSED_ON = new Set([401, 403, 404]);
/**
 * In bytes; a shorter answer is sent as it is.
 */
const WORTH_COMPRESSING = 1024;
/** In bytes. Shorter pieces of a request count as much, as each one takes time and memory. */
const SHORTEST_PIECE = 64;
/** So much of an answer, before it is packed, a client has to take in the time below. */
const STEP_BYTES = 4 * 2 ** 20;
/**
 * In milliseconds, and started anew with each step. Together with STEP_BYTES it asks for roughly
 * 140 kB a second before packing.
 */
const LONGEST_STEP = 30_000;

/** Answers what the web version's pages ask under `base`. */
export function createBackend(
  base: string,
  options: HostOptions,
  parseThread: ParseThread,
): (request: IncomingMessage, response: ServerResponse) => Promise<void> {
  const routes = createRoutes(options);
  const visitors = new Visitors(options, parseThread);

  async function answer(
    request: IncomingMessage,
    response: ServerResponse,
    lent: BackendCall['lent'],
  ): Promise<BackendAnswer> {
    const { method = '', headers } = request;
    // `request.url` is only a path, which URL cannot parse alone; the made-up host is not used.
    const { pathname, searchParams: query } = new URL(request.url ?? '', 'http://host');
    if (!isOwnRequest(request, options)) {
      throw new BadRequest('This page may not use the service; TIVOX_ORIGINS has to list its origin');
    }
    // The origin is repeated only if it is listed. `Vary` keeps a cache from giving one origin's
    // answer to another. This comes before the routes, so that a listed page can read failures
    // too.
    if (headers.origin && options.origins.includes(headers.origin)) {
      response.setHeader('Access-Control-Allow-Origin', headers.origin);
      response.setHeader('Access-Control-Allow-Methods', 'GET, POST');
      response.setHeader('Access-Control-Allow-Headers', 'Content-Type');
      response.setHeader('Vary', 'Origin');
    }
    // A browser's preflight needs only the headers set above.
    if (method === 'OPTIONS') return {};
    const path = pathname.slice(base.length);
    const route = routes[`${method} ${path}`];
    if (!route) {
      // Tells a wrong method from an unknown path: GET /provider-targets gives 405, as the POST
      // exists, and /nothing gives 404.
      const isKnown = ['GET', 'POST'].some((other) => `${other} ${path}` in routes);
      return failure(response, { status: isKnown ? 405 : 404, message: 'There is no such service' });
    }
    const body = method === 'POST' ? await readJson(request, options.limits.bodyBytes) : undefined;
    return route({ query, body, lent });
  }

  return async (request, response) => {
    const start = performance.now();
    const visitor = visitors.of(request);
    const gone = new AbortController();
    // Also comes after an answer that went well, when the abort no longer matters. Set before the
    // first return, so that turned-down requests are logged as well. The query, which can hold a
    // session's token, is cut off.
    response.on('close', () => {
      gone.abort();
      const path = request.url?.split('?', 1)[0];
      const outcome = response.writableFinished ? response.statusCode : 'given up';
      hostLog.info(`${path} ${outcome} ${Math.round(performance.now() - start)} ms`);
    });

    // Turned away before it is counted, so this way out must not lower the count either.
    if (visitor.requests >= options.limits.clientRequests) {
      const answer = failure(response, { status: 429, message: 'Too many requests at once' });
      return send(request, response, answer);
    }
    visitor.requests++;
    const { guard, parseThread, turns } = visitor;
    // Called when the memory is wanted for another request. Once headers are out the status cannot
    // change, so the connection is cut; before that, the abort carries a busy failure that becomes
    // the answer.
    const memory = visitor.memory.open(() => {
      if (response.headersSent) response.destroy();
      else gone.abort(busyFailure());
    });
    const lent = { guard, parseThread, memory, turns, signal: gone.signal };
    // The signal's reason goes before the error, since an aborted request may fail with some other
    // error that does not say why. Nobody is left to read an answer on a destroyed response.
    const result = await answer(request, response, lent).catch((error: unknown) =>
      response.destroyed ? {} : failure(response, failureOf(gone.signal.reason ?? error)),
    );
    await send(request, response, result);
    // Only after sending, as the pieces lie in memory until then. Failures of the route come past
    // here too, because they were turned into answers above.
    memory.release();
    visitor.requests--;
  };
}

function failure(response: ServerResponse, answer: FailureAnswer): FailureAnswer {
  response.statusCode = answer.status;
  return answer;
}

function failureOf(error: unknown): FailureAnswer {
  if (error instanceof BadRequest) return { status: 400, message: error.message };
  if (error instanceof RequestFailure) {
    const { kind, message, code, host } = nameSetting(error);
    const status = statusOf(error);
    // The page learns code and host only where the address is a private one, and otherwise just
    // the text.
    if (kind === 'refused') return { status, message, ...(code === PRIVATE_HOST && { code, host }) };
    // A provider's 500 becomes 502 with code '500', so that it does not look like a fault of this
    // service; 401, 403 and 404 keep their number.
    return kind === 'http' && !PASSED_ON.has(status)
      ? { status: 502, message, code: String(status) }
      : { status, message, code };
  }
  // A text without channels.
  if (error instanceof Error && 'status' in error && error.status === 422) {
    return { status: 422, message: error.message };
  }
  // Only errors that nobody foresaw get here: the details go to the log, and the page gets a
  // general text.
  hostLog.error('A request failed', error);
  return { status: 500, message: 'Something went wrong in the service' };
}

/** A client that goes away meanwhile misses it, and so does one that hardly reads: others need the memory. */
async function send(
  request: IncomingMessage,
  response: ServerResponse,
  answer: BackendAnswer,
): Promise<void> {
  const pieces = Array.isArray(answer) ? answer : [Buffer.from(JSON.stringify(answer))];
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  // On the same machine packing costs more than it saves, unless a proxy forwarded the request:
  // then the client may be far away although the socket is local.
  const compresses =
    length > WORTH_COMPRESSING &&
    (isForwarded(request) || !isLoopback(request.socket.remoteAddress ?? '')) &&
    /\bgzip\b/.test(request.headers['accept-encoding'] ?? '');
  response.setHeader('Content-Type', 'application/json');
  response.setHeader('X-Content-Type-Options', 'nosniff');
  response.setHeader('Cache-Control', 'no-store');
  // The packed length is not known in advance, so only an unpacked answer can state it.
  if (compresses) response.setHeader('Content-Encoding', 'gzip');
  else response.setHeader('Content-Length', length);

  const timer = setTimeout(() => response.destroy(), LONGEST_STEP);
  // The next step is fetched only when the stream has room again, so each restart of the timer
  // shows that the client has taken something.
  const steps = Readable.from(inSteps(pieces, () => timer.refresh()));
  const sent = compresses ? pipeline(steps, createGzip({ level: 1 }), response) : pipeline(steps, response);
  await sent.catch(() => response.destroy());
  clearTimeout(timer);
}

/**
 * Cuts without copying, as `subarray` shares the bytes. A piece of 10 MiB gives steps of 4, 4 and
 * 2 MiB, and an empty one gives none.
 */
function* inSteps(pieces: Uint8Array[], onStep: () => void): Generator<Uint8Array> {
  for (const piece of pieces) {
    for (let at = 0; at < piece.length; at += STEP_BYTES) {
      onStep();
      yield piece.subarray(at, at + STEP_BYTES);
    }
  }
}

async function readJson(request: IncomingMessage, mostBytes: number): Promise<unknown> {
  const chunks: Uint8Array[] = [];
  let length = 0;
  // One that is longer may never end. Leaving the loop closes its connection.
  for await (const chunk of request) {
    // A thousand pieces of one byte count as 64,000 bytes, not 1000.
    length += Math.max(chunk.length, SHORTEST_PIECE);
    if (length > mostBytes) break;
    chunks.push(chunk);
  }
  try {
    // An empty body fails here too, as a rule also one that the limit cut short.
    return JSON.parse(Buffer.concat(chunks).toString());
  } catch {
    throw new BadRequest('The request is no JSON');
  }
}
