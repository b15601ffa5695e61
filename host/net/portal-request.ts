import type { ParseThread } from '../threads/parse-thread.ts';
import type { ConnectivityGuard } from './connectivity-guard.ts';
import { guardedRequest, readBody, requireSuccess } from './guarded-request.ts';
import type { GuardedAnswer, RequestOptions } from './guarded-request.ts';
import { RequestFailure } from './request-failure.ts';

/** What the host lends to every request to a portal. */
export interface PortalOptions extends Omit<RequestOptions, 'headers' | 'method'> {
  parseThread: ParseThread;
  /** Absent: hosts that fail are asked all the same. */
  guard?: ConnectivityGuard;
}

export interface PortalText {
  bytes: Uint8Array;
  isJson: boolean;
}

/** Asks a portal. HTTP errors reject like those of the connection. */
export async function askPortal(
  address: URL,
  params: Record<string, string>,
  headers: Record<string, string>,
  options: PortalOptions,
): Promise<PortalText> {
  const url = new URL(address);
  // Not every portal takes a plus sign for a blank.
  url.search = new URLSearchParams([...url.searchParams, ...Object.entries(params)])
    .toString()
    .replaceAll('+', '%20');
  const answer = await connectGuarded(url, headers, options);
  const bytes = withoutMark(await readBody(requireSuccess(answer)));
  return { bytes, isJson: await options.parseThread.isJson(bytes, options.signal) };
}

async function connectGuarded(
  url: URL,
  headers: Record<string, string>,
  { guard, ...options }: PortalOptions,
): Promise<GuardedAnswer> {
  guard?.check(url);
  try {
    const answer = await guardedRequest(url, { ...options, headers });
    guard?.reset(url);
    return answer;
  } catch (error) {
    const unreachable =
      error instanceof RequestFailure && ['connection', 'timeout', 'tls'].includes(error.kind);
    if (unreachable) guard?.countFailure(url);
    throw error;
  }
}

/** A byte-order mark is no JSON, and would end up in the middle of the answer to the page. */
function withoutMark(bytes: Uint8Array): Uint8Array {
  return bytes[0] === 0xef && bytes[1] === 0xbb && bytes[2] === 0xbf ? bytes.subarray(3) : bytes;
}
