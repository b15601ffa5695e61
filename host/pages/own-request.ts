import type { IncomingMessage } from 'node:http';
import { BlockList, isIP } from 'node:net';

type Received = Pick<IncomingMessage, 'headers' | 'httpVersion'>;

export interface CallerRules {
  /** Other pages that may call. */
  origins: readonly string[];
  /** Only this machine can reach the host. */
  loopbackOnly: boolean;
}

/**
 * Whether a call comes from the host's own pages, from a page that is let in, or from no page at all.
 * Else any website could send requests through its visitors' browsers.
 */
export function isOwnRequest(request: Received, { origins, loopbackOnly }: CallerRules): boolean {
  const { headers } = request;
  const { host = '', origin } = headers;
  // A website may let its own name lead to 127.0.0.1, and would then count as the same origin.
  const listed = origins.some((each) => new URL(each).host === host);
  if (loopbackOnly && !listed && !isLoopback(hostNameOf(host))) return false;
  // From other machines, through a proxy of which the settings say nothing.
  if (loopbackOnly && origins.length === 0 && isForwarded(request)) return false;
  if (origin === undefined) return headers['sec-fetch-site'] !== 'cross-site';
  return origins.includes(origin) || URL.parse(origin)?.host === host;
}

/** Whether a proxy passes on what another machine has asked. No browser speaks HTTP/1.0, but nginx does. */
export function isForwarded({ headers, httpVersion }: Received): boolean {
  return headers['x-forwarded-for'] !== undefined || httpVersion === '1.0';
}

/** The name in a `Host` header, without port and brackets. */
export function hostNameOf(host: string): string {
  return URL.parse(`http://${host}`)?.hostname.replace(/^\[(.*)\]$/, '$1') ?? '';
}

const LOOPBACK = new BlockList();
LOOPBACK.addSubnet('127.0.0.0', 8, 'ipv4');
LOOPBACK.addAddress('::1', 'ipv6');

/** Whether a name or address without brackets is this machine and nothing else. */
export function isLoopback(host: string): boolean {
  const family = isIP(host);
  return family === 0 ? host === 'localhost' : LOOPBACK.check(host, family === 4 ? 'ipv4' : 'ipv6');
}
