import { setTimeout as pause } from 'node:timers/promises';
import { hostText } from '../../common/text/host-texts.ts';
import { abortError } from '../threads/plain-error.ts';
import type { ParseThread } from '../threads/parse-thread.ts';
import type { ConnectivityGuard } from './connectivity-guard.ts';
import { guardedRequest, readBody, requireSuccess } from './guarded-request.ts';
import type { GuardedAnswer, RequestOptions } from './guarded-request.ts';
import { PROVIDER_PROTECTION, RequestFailure, readingFailure } from './request-failure.ts';

/** What the host lends to every request to a portal. */
export interface PortalOptions extends Omit<RequestOptions, 'headers' | 'method'> {
  parseThread: ParseThread;
  /** Absent: hosts that fail are asked all the same. */
  guard?: ConnectivityGuard;
  /** The answer takes long to put together, so waiting in vain says nothing about the host. */
  isSlow?: boolean;
}

export interface PortalAnswer {
  /** Null when there is none in the answer. */
  json: Uint8Array | null;
  /** How the answer begins, for those that say something else. */
  beginning: Uint8Array;
  /** As the portal gave them. */
  cookies?: string[];
}

/** In bytes. */
const LONGEST_BEGINNING = 1000;

/** By the status of portals that get too many requests: how many seconds to wait, where they don't say. */
const PAUSES: Record<number, number[] | undefined> = { 429: [1, 3, 8], 503: [1, 3] };
const LONGEST_PAUSE = 30;

/** Asks a portal. HTTP errors reject like those of the connection. */
export async function askPortal(
  address: URL,
  params: Record<string, string>,
  headers: Record<string, string>,
  options: PortalOptions,
): Promise<PortalAnswer> {
  const url = new URL(address);
  // Not every portal takes a plus sign for a blank.
  url.search = new URLSearchParams([...url.searchParams, ...Object.entries(params)])
    .toString()
    .replaceAll('+', '%20');
  const { limits, memory, parseThread, signal } = options;
  const answer = requireSuccess(await connectPatiently(url, headers, options));
  const { body, failure } = await readAsFarAsItGoes(answer);
  const bytes = withoutMark(body);
  const beginning = bytes.slice(0, LONGEST_BEGINNING);
  const mostBytes = Math.min(limits.bytes, memory?.left() ?? Infinity);
  const json = await parseThread.findJson(bytes, mostBytes, signal).catch((error: unknown) => {
    throw readingFailure(error, hostText('The answer of {{host}} holds too much', { host: url.host }));
  });
  if (!json && failure) throw failure;
  // The answer itself is gone.
  memory?.release();
  memory?.take(json?.length ?? 0);
  return { json, beginning, cookies: answer.headers['set-cookie'] };
}

/** Waits as long as a portal wants that gets too many requests. */
async function connectPatiently(
  url: URL,
  headers: Record<string, string>,
  options: PortalOptions,
): Promise<GuardedAnswer> {
  for (let tries = 0; ; tries++) {
    const answer = await connectGuarded(url, headers, options);
    await requirePassage(answer);
    const usualPause = PAUSES[answer.status]?.[tries];
    if (usualPause === undefined) return answer;
    const seconds = Number(answer.headers['retry-after'] ?? usualPause);
    if (!(seconds <= LONGEST_PAUSE)) return answer;
    answer.close();
    await wait(seconds, options.signal);
  }
}

async function wait(seconds: number, signal: AbortSignal | undefined): Promise<void> {
  await pause(seconds * 1000, undefined, { signal }).catch(() => {
    throw abortError();
  });
}

/** Some portals close the connection where others say that they get too many requests. */
async function requestAgainIfClosed(url: URL, options: RequestOptions): Promise<GuardedAnswer> {
  try {
    return await guardedRequest(url, options);
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.code !== 'ECONNRESET') throw error;
    await wait(1, options.signal);
    return guardedRequest(url, options);
  }
}

async function connectGuarded(
  url: URL,
  headers: Record<string, string>,
  { guard, isSlow, ...options }: PortalOptions,
): Promise<GuardedAnswer> {
  guard?.check(url);
  try {
    const answer = await requestAgainIfClosed(url, { ...options, headers });
    guard?.reset(url);
    return answer;
  } catch (error) {
    const unreachable =
      error instanceof RequestFailure &&
      ['connection', 'timeout', 'tls'].includes(error.kind) &&
      !(isSlow && error.kind === 'timeout');
    if (unreachable) guard?.countFailure(url);
    throw error;
  }
}

/** Such a page says at once what it is. */
const TELLING_BYTES = 64 * 1024;
const PROTECTION_PAGE = /just a moment|checking your browser|verify (?:that )?you are human|ddos protection/i;

/** A page that is to keep programs out has the status of a wrong login or of a busy server, but means neither. */
async function requirePassage(answer: GuardedAnswer): Promise<void> {
  const isPage = /html/i.test(answer.headers['content-type'] ?? '');
  if (!isPage || (answer.status !== 403 && answer.status !== 503)) return;
  const { body } = await readAsFarAsItGoes(answer, TELLING_BYTES);
  if (!PROTECTION_PAGE.test(Buffer.from(body).toString())) return;
  throw new RequestFailure('http', "The provider's protection keeps programs out", {
    status: 503,
    code: PROVIDER_PROTECTION,
  });
}

/** Servers break off after the last byte too. Then what has come may be all there is. */
async function readAsFarAsItGoes(
  answer: GuardedAnswer,
  mostBytes?: number,
): Promise<{ body: Uint8Array; failure?: RequestFailure }> {
  let failure: RequestFailure | undefined;
  const body = (async function* () {
    try {
      yield* answer.body;
    } catch (error) {
      if (!(error instanceof RequestFailure) || error.kind !== 'connection') throw error;
      failure = error;
    }
  })();
  const bytes = await readBody({ ...answer, body }, mostBytes);
  return { body: bytes, failure };
}

/** A byte-order mark is no JSON, and would end up in the middle of the answer to the page. */
function withoutMark(bytes: Uint8Array): Uint8Array {
  return bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf ? bytes.subarray(3) : bytes;
}
