import type { Account } from './accounts.ts';
import { isFailure } from './failures.ts';
import type { FailureRule, Failures } from './failures.ts';
import { readBody, sendJson } from './http.ts';
import type { Exchange } from './http.ts';
import { isHabit as isPortalHabit } from './stalker/habits.ts';
import type { Portal } from './stalker/portal.ts';
import { isHabit } from './xtream/habits.ts';

/** How a request really left the program, for tests to look up. */
export interface SeenRequest {
  readonly method: string;
  readonly url: string;
  readonly headers: Record<string, unknown>;
}

export interface Controlled {
  readonly failures: Failures;
  readonly accounts: readonly Account[];
  readonly portal: Portal;
  readonly requests: readonly SeenRequest[];
}

const isText = (value: unknown): value is string => typeof value === 'string';

function readJson(text: string): Record<string, unknown> {
  try {
    return Object(JSON.parse(text)) as Record<string, unknown>;
  } catch {
    return {};
  }
}

const isForgettable = (value: unknown): value is Parameters<Portal['forget']>[0] =>
  ['links', 'requests', 'sessions'].includes(value as string);

function obeyForBoxes({ box, habits, forget, seconds }: Record<string, unknown>, portal: Portal): boolean {
  const known = portal.boxes.find(({ mac }) => mac === box);
  if (box !== undefined && !known) return false;
  if (isForgettable(forget)) portal.forget(forget, known);
  else if (known && Array.isArray(habits) && habits.every(isPortalHabit)) known.habits = habits;
  else if (known && typeof seconds === 'number') known.countedSeconds = seconds;
  else return false;
  return true;
}

/** False when the order makes no sense. */
function obey(order: Record<string, unknown>, { failures, accounts, portal }: Controlled): boolean {
  const { path, query, fail, times, seconds, account, status, habits } = order;
  if ('box' in order || 'forget' in order) return obeyForBoxes(order, portal);
  const known = accounts.find(({ username }) => username === account);
  if (known && isText(status)) {
    known.status = status;
  } else if (known && Array.isArray(habits) && habits.every(isHabit)) {
    known.habits = habits;
  } else if (known && typeof seconds === 'number') {
    known.countedSeconds = seconds;
  } else if (isFailure(fail) && isText(path)) {
    const rule: FailureRule = { path, fail };
    if (isText(query)) rule.query = query;
    if (typeof times === 'number') rule.times = times;
    if (typeof seconds === 'number') rule.seconds = seconds;
    failures.set(rule);
  } else if (fail === null) {
    failures.clear(isText(path) ? path : undefined, isText(query) ? query : undefined);
  } else {
    return false;
  }
  return true;
}

/**
 * `GET /control` tells what is set, and the last requests. `POST /control` takes one of
 *   { "path": "/player_api.php", "query": "action=get_series", "fail": "500", "times": 2 }   query and times as needed
 *   { "path": "/player_api.php", "fail": null }   that path answers again; without a path all do
 *   { "path": "/xmltv.php", "fail": "late", "seconds": 5 }   for late and 429; else 40 and 2
 *   { "account": "demo", "status": "Expired" }
 *   { "account": "demo", "habits": ["one-stream", "plain-guide"] }   see demo/xtream/habits.ts; [] for a good one
 *   { "account": "one-stream", "seconds": 300 }   so long it counts a stream after its end; else 5
 *   { "box": "00:1A:79:00:00:01", "habits": ["short-links"] }   see demo/stalker/habits.ts; "seconds" as for accounts
 *   { "forget": "sessions", "box": "00:1A:79:00:00:01" }   without a box of all; also "links", and "requests" that were counted
 */
export async function answerControl(exchange: Exchange, controlled: Controlled): Promise<void> {
  const { request } = exchange;
  if (request.method === 'POST' && !obey(readJson(await readBody(request)), controlled)) {
    sendJson(
      exchange,
      { error: 'Neither a failure with its path nor an account or box with its status or habits' },
      400,
    );
    return;
  }
  const { failures, accounts, portal, requests } = controlled;
  sendJson(exchange, { rules: failures.rules, accounts, boxes: portal.boxes, requests });
}
