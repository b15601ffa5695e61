import { setTimeout as sleep } from 'node:timers/promises';
import { send } from './http.ts';
import type { Exchange } from './http.ts';

const SLOW_MILLISECONDS = 4000;

const STATUSES = { '401': 'Unauthorized', '403': 'Forbidden', '404': 'Not found', '500': 'Server error' };

/** What can go wrong with an answer. The last ones, from `slow` on, spoil a real one. */
export const FAILURES = [
  ...(Object.keys(STATUSES) as (keyof typeof STATUSES)[]),
  'refuse',
  'hang',
  'empty',
  'html',
  'unauthorized',
  'slow',
  'cut',
  'damaged',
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
  next({ path, query }: Exchange): Failure | undefined {
    const own = query.get('fail');
    if (isFailure(own)) return own;
    const text = query.toString();
    const [rule] = this.#rules
      .filter((rule) => path.startsWith(rule.path) && text.includes(rule.query ?? ''))
      .sort((a, b) => b.path.length - a.path.length || (b.query ?? '').length - (a.query ?? '').length);
    if (rule?.times !== undefined && --rule.times <= 0) this.#rules.splice(this.#rules.indexOf(rule), 1);
    return rule?.fail;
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

/**
 * Lets a failure happen. True when that was the answer, false when the real one shall still follow.
 * A `cut` answer breaks off after `whole` bytes.
 */
export async function failWith(failure: Failure, exchange: Exchange, whole = 0): Promise<boolean> {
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
