import { setTimeout as sleep } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import { otherHost, send } from './http.ts';
import type { Exchange } from './http.ts';

const SLOW_MILLISECONDS = 4000;
/** Longer than programs usually wait for a first byte. */
const LATE_SECONDS = 40;
const RETRY_SECONDS = 2;

const NOTICE = Buffer.from(
  '<br />\n<b>Notice</b>: Undefined index: stream_icon in <b>/home/panel/api.php</b>\n',
);
const COMMENT = Buffer.from('\n<!-- 0.02 s -->');

const STATUSES = {
  '401': 'Unauthorized',
  '403': 'Forbidden',
  '404': 'Not found',
  '458': '',
  '500': 'Server error',
  '503': 'Service unavailable',
};

/** What can go wrong with an answer. From `slow` on a real one follows, late or spoilt. */
export const FAILURES = [
  ...(Object.keys(STATUSES) as (keyof typeof STATUSES)[]),
  'refuse',
  'hang',
  'empty',
  'html',
  'unauthorized',
  'busy',
  '429',
  'protection',
  'cookie',
  'moved',
  'slow',
  'late',
  'cut',
  'damaged',
  'unended',
  'notice',
  'false-gzip',
  'bare-gzip',
  'double-gzip',
  'no-cors',
  'no-ranges',
] as const;
export type Failure = (typeof FAILURES)[number];

/** A failure that stays until it has happened `times` times, or until it is taken back. */
export interface FailureRule {
  /** Beginning of the paths it is for; of several rules that fit, the longest path counts. */
  path: string;
  /** Text that must stand in the query too, such as `action=get_series`. */
  query?: string;
  fail: Failure;
  times?: number;
  /** Until a `late` answer begins, or until a `429` wants the next try. */
  seconds?: number;
}

export function isFailure(value: unknown): value is Failure {
  return FAILURES.includes(value as Failure);
}

export class Failures {
  #rules: FailureRule[] = [];

  get rules(): readonly FailureRule[] {
    return this.#rules;
  }

  /** Takes the place of the rule for the same path and query. */
  set(rule: FailureRule): void {
    this.clear(rule.path, rule.query);
    this.#rules.push(rule);
  }

  /** Without a path all rules go. */
  clear(path?: string, query?: string): void {
    this.#rules = this.#rules.filter(
      (rule) => path !== undefined && (rule.path !== path || rule.query !== query),
    );
  }

  /** What shall happen to this request: its own `fail` parameter first, then the rules. */
  next({ path, query }: Exchange): Pick<FailureRule, 'fail' | 'seconds'> | undefined {
    const own = query.get('fail');
    if (isFailure(own)) return { fail: own, seconds: Number(query.get('seconds')) || undefined };
    const text = query.toString();
    const [rule] = this.#rules
      .filter((rule) => path.startsWith(rule.path) && text.includes(rule.query ?? ''))
      .sort((a, b) => b.path.length - a.path.length || (b.query ?? '').length - (a.query ?? '').length);
    if (rule?.times !== undefined && --rule.times <= 0) this.#rules.splice(this.#rules.indexOf(rule), 1);
    return rule;
  }
}

/** Lets `whole` bytes pass, sends half of the piece after them, then breaks the connection. */
function cutAnswer({ response }: Exchange, whole: number): void {
  const write = response.write.bind(response);
  let sent = 0;
  const cut = (piece: unknown) => {
    const data = Buffer.from((piece as string | Buffer | undefined) ?? '');
    sent += data.length;
    if (sent <= whole) return write(data);
    response.write = () => false;
    write(data.subarray(0, data.length / 2), () => response.destroy());
    return false;
  };
  response.write = cut;
  response.end = (piece?: unknown) => {
    if (typeof piece !== 'function') cut(piece);
    return response;
  };
}

const PACKET = 188;

/** Keeps the headers of a transport stream's packets and spoils what they carry. */
function damageAnswer({ response }: Exchange): void {
  const write = response.write.bind(response) as (piece: unknown, ...more: unknown[]) => boolean;
  let sent = 0;
  response.write = (piece: unknown, ...more: unknown[]) => {
    const data = Buffer.from(piece as string | Buffer);
    for (let at = 0; at < data.length; at++) if ((sent + at) % PACKET >= PACKET / 2) data[at] ^= 0x55;
    sent += data.length;
    return write(data, ...more);
  };
}

/** Sends what `change` makes of the real answer's bytes. */
function changeAnswer({ response }: Exchange, change: (body: Buffer) => Buffer, encoding?: string): void {
  const writeHead = response.writeHead.bind(response);
  const end = response.end.bind(response);
  const pieces: Buffer[] = [];
  let status = 200;
  response.writeHead = (given: number, headers?: unknown) => {
    status = given;
    for (const [name, value] of Object.entries(headers ?? {})) response.setHeader(name, value as string);
    return response;
  };
  response.write = (piece: unknown, ...rest: unknown[]) => {
    pieces.push(Buffer.from(piece as string | Buffer));
    const done = rest.at(-1);
    if (typeof done === 'function') process.nextTick(done);
    return true;
  };
  response.end = (piece?: unknown) => {
    if (piece && typeof piece !== 'function') pieces.push(Buffer.from(piece as string | Buffer));
    const body = change(Buffer.concat(pieces));
    response.setHeader('Content-Length', body.length);
    if (encoding) response.setHeader('Content-Encoding', encoding);
    writeHead(status);
    return end(body);
  };
}

/** Sends all, and breaks the connection instead of ending the answer. */
function leaveOpen({ response }: Exchange): void {
  response.removeHeader('Content-Length');
  const writeHead = response.writeHead.bind(response);
  response.writeHead = (status: number, headers?: unknown) => {
    const { 'Content-Length': _, ...others } = (headers ?? {}) as Record<string, string>;
    return writeHead(status, others);
  };
  response.end = (piece?: unknown) => {
    const close = () => response.destroy();
    if (piece && typeof piece !== 'function') response.write(piece, close);
    else response.write(' ', close);
    return response;
  };
}

/**
 * Lets a failure happen. True when that was the answer, false when the real one shall still follow.
 * A `cut` answer breaks off after `whole` bytes.
 */
export async function failWith(
  failure: Failure,
  exchange: Exchange,
  { whole = 0, seconds }: { whole?: number; seconds?: number } = {},
): Promise<boolean> {
  const { request, response } = exchange;
  switch (failure) {
    case 'refuse':
      request.socket.destroy();
      return true;
    case 'hang':
      return true;
    case 'empty':
      send(exchange, 'text/plain', '');
      return true;
    case 'html':
      send(exchange, 'text/html', '<!doctype html><title>Maintenance</title><h1>We will be back soon</h1>');
      return true;
    case 'unauthorized':
      send(exchange, 'text/html', 'Authorization failed.');
      return true;
    case 'busy':
      send(exchange, 'text/html', 'Too many connections. Please try again later.');
      return true;
    case '429':
      response.setHeader('Retry-After', seconds ?? RETRY_SECONDS);
      send(exchange, 'text/plain', 'Too many requests', 429);
      return true;
    case 'protection':
      send(
        exchange,
        'text/html',
        '<!doctype html><title>Just a moment...</title><h1>Checking your browser</h1>',
        503,
      );
      return true;
    case 'cookie':
      if (request.headers.cookie?.includes('visited=1')) return false;
      response.setHeader('Set-Cookie', 'visited=1; Path=/');
      response.writeHead(302, { Location: request.url }).end();
      return true;
    case 'moved':
      if (exchange.origin.includes('//localhost')) return false;
      response.writeHead(301, { Location: otherHost(exchange.origin + request.url).href }).end();
      return true;
    case 'late':
      await sleep((seconds ?? LATE_SECONDS) * 1000);
      return response.destroyed;
    case 'unended':
      leaveOpen(exchange);
      return false;
    case 'notice':
      changeAnswer(exchange, (body) => Buffer.concat([NOTICE, body, COMMENT]));
      return false;
    case 'false-gzip':
      changeAnswer(exchange, (body) => body, 'gzip');
      return false;
    case 'bare-gzip':
      changeAnswer(exchange, (body) => gzipSync(body));
      return false;
    case 'double-gzip':
      changeAnswer(exchange, (body) => gzipSync(gzipSync(body)), 'gzip');
      return false;
    case 'slow':
      await sleep(SLOW_MILLISECONDS);
      return response.destroyed;
    case 'cut':
      cutAnswer(exchange, whole);
      return false;
    case 'damaged':
      damageAnswer(exchange);
      return false;
    case 'no-cors':
      response.removeHeader('Access-Control-Allow-Origin');
      return false;
    case 'no-ranges':
      delete request.headers.range;
      return false;
    default:
      send(exchange, 'text/plain', STATUSES[failure], Number(failure));
      return true;
  }
}
