import type { ContentType } from './xtream-records.ts';

/** Marks the requests of one source check. */
export interface SourceProbe {
  /** When they end, in epoch milliseconds. */
  deadlineAt: number;
}

export interface XtreamRequest {
  /** The server's address without the path of its interface. */
  url: string;
  params: Record<string, string>;
  macAddress?: string;
  /** The one that the user gave for the source. */
  userAgent?: string;
  requestId?: string;
  probe?: SourceProbe;
  /** Answer a failure as `connectionFailure` in place of rejecting. */
  connectionTest?: boolean;
  suppressErrorLog?: boolean;
  silent?: boolean;
}

/** One type of titles of an account, with their categories, to be fetched and stored. */
export interface XtreamImport {
  playlistId: string;
  type: ContentType;
  url: string;
  username: string;
  password: string;
  userAgent?: string;
  /** Its progress is reported under this id, and it ends with the session of this id. */
  operationId: string;
}

export interface XtreamAnswer {
  /** The server's answer, unread. */
  payload?: unknown;
  action?: string;
  status?: number;
  message?: string;
  code?: string;
  connectionFailure?: ConnectionFailure;
}

export interface ConnectionFailure {
  /**
   * `protection`: a page that keeps programs out answers in the server's place. `page`: another web page does.
   * `private`: the host may not ask this address, which `host` names.
   */
  kind: 'http' | 'protection' | 'page' | 'private' | 'tls' | 'connection' | 'unknown';
  /** Of an HTTP error. */
  status?: number;
  host?: string;
  /** Whether the same address may answer over plain http. */
  canTryHttp: boolean;
}

export interface StalkerRequest {
  url: string;
  macAddress: string;
  params: Record<string, string>;
  token?: string;
  serialNumber?: string;
  requestId?: string;
  probe?: SourceProbe;
  /** Neither refused by the connectivity guard nor counted by it. */
  skipConnectionGuard?: boolean;
}

export interface SourceHealth {
  state: 'active' | 'inactive' | 'expired' | 'unavailable';
  reason: 'available' | 'expired' | 'disabled' | 'auth' | 'invalid' | 'timeout' | 'unknown';
  /** The portal itself said so, as opposed to a guess from a refused request. */
  confirmedInactive: boolean;
  expiresAtSeconds?: number;
}

/** The code of a failure whose `host` is where the portal is now. */
export const PORTAL_MOVED = 'portal-moved';
/** The code of a failure whose `host` is in a private network, which a host for others asks only when it is told to. */
export const PRIVATE_HOST = 'private-host';

const GUARD_SKIP = 'is not responding; skipped after repeated connection failures';

/** The message of a request that was not sent because its host failed too often. */
export function connectivityGuardSkipMessage(host: string): string {
  return `${host} ${GUARD_SKIP}`;
}

export function isConnectivityGuardSkip(message: unknown): boolean {
  return typeof message === 'string' && message.includes(GUARD_SKIP);
}
