import { STATUS_CODES } from 'node:http';
import { SECURITY_ERROR_CODES, normalizeHost } from '../../common/epg/epg-source-reference.ts';
import { PORTAL_MOVED, PRIVATE_HOST } from '../../common/portals/portal-requests.ts';
import type { ConnectionFailure } from '../../common/portals/portal-requests.ts';
import { hostText } from '../../common/text/host-texts.ts';

export type FailureKind =
  /** The provider answered with an HTTP error. */
  | 'http'
  | 'tls'
  | 'connection'
  | 'timeout'
  /** The answer makes no sense. */
  | 'unreadable'
  | 'too-large'
  /** An address that may not be asked. */
  | 'refused'
  /** Other requests take all the memory there is for them. */
  | 'busy'
  /** Not sent, because the host failed too often. */
  | 'skipped';

export interface FailureDetails {
  /** Of an HTTP error. */
  status?: number;
  code?: string;
  host?: string;
}

export class RequestFailure extends Error {
  override readonly name = 'RequestFailure';
  readonly kind: FailureKind;
  readonly status?: number;
  readonly code?: string;
  readonly host?: string;

  constructor(kind: FailureKind, message: string, { status, code, host }: FailureDetails = {}) {
    super(message);
    this.kind = kind;
    this.status = status;
    this.code = code;
    this.host = host;
  }
}

/** Of a page that is to keep programs out. */
export const PROVIDER_PROTECTION = 'provider-protection';
/** Of any other web page in a server's place. */
export const PROVIDER_MOVED = 'provider-moved';

export function httpFailure(status: number): RequestFailure {
  return new RequestFailure('http', STATUS_CODES[status] ?? `HTTP status ${status}`, { status });
}

export function movedFailure(host: string): RequestFailure {
  return new RequestFailure('http', `The portal has moved to ${host}`, {
    status: 301,
    code: PORTAL_MOVED,
    host,
  });
}

/** What an error of the thread that reads texts means: `message` when the text held more than there is memory for. */
export function readingFailure(error: unknown, message: string): unknown {
  const { name, code } = error as NodeJS.ErrnoException;
  const ranOut = name === 'RangeError' || code === 'ERR_WORKER_OUT_OF_MEMORY';
  return ranOut ? new RequestFailure('too-large', message) : error;
}

export function timeoutFailure(): RequestFailure {
  return new RequestFailure('timeout', hostText('The request timed out'), { code: 'ETIMEDOUT' });
}

/** What Node.js says of an address that `AddressRules` forbid. */
export const IP_BLOCKED = 'ERR_IP_BLOCKED';
const UNKNOWN_HOST = new Set(['ENOTFOUND', 'EAI_AGAIN']);

/** What an error of the connection to `url` means. */
export function connectionError(error: unknown, url: URL, badCertificate = false): RequestFailure {
  if (error instanceof RequestFailure) return error;
  const code = errorCode(error);
  const { host } = url;
  if (badCertificate) {
    return new RequestFailure('tls', hostText('The certificate of {{host}} is not valid', { host }), {
      code: SECURITY_ERROR_CODES.InvalidTlsCertificate,
      host: normalizeHost(url.hostname),
    });
  }
  if (code === IP_BLOCKED) return refusedAddress(host, code);
  if (/^(?:HPE_|Z_)/.test(code)) {
    return new RequestFailure('unreadable', hostText("The answer of {{host}} can't be read", { host }), {
      code,
    });
  }
  if (/^(?:EPROTO|ERR_SSL_|ERR_TLS_)/.test(code)) {
    return new RequestFailure('tls', hostText('No secure connection to {{host}}', { host }), { code });
  }
  const text = UNKNOWN_HOST.has(code) ? 'The host {{host}} was not found' : 'No connection to {{host}}';
  return new RequestFailure('connection', hostText(text, { host }), { code });
}

export function refusedAddress(host: string, code?: string): RequestFailure {
  return new RequestFailure('refused', hostText('Requests to {{host}} are not allowed here', { host }), {
    code,
    host,
  });
}

/** Of a host with several addresses each one failed; those that may not be asked say the least. */
function errorCode(error: unknown): string {
  const errors: unknown[] = error instanceof AggregateError ? error.errors : [error];
  const codes = errors.map((each) => String((each as { code?: unknown } | undefined)?.code ?? ''));
  return codes.find((code) => code !== IP_BLOCKED) ?? codes[0] ?? '';
}

/** Why a connection test failed. Plain http is worth a try when only the secure connection did not come about. */
export function connectionFailureOf(failure: RequestFailure, url: URL): ConnectionFailure {
  const { kind, status, code, host } = failure;
  if (code === PROVIDER_PROTECTION) return { kind: 'protection', canTryHttp: false };
  if (code === PROVIDER_MOVED) return { kind: 'page', canTryHttp: false };
  if (code === PRIVATE_HOST) return { kind: 'private', host, canTryHttp: false };
  if (kind === 'http') return { kind, status, canTryHttp: false };
  if (kind !== 'tls' && kind !== 'connection' && kind !== 'timeout') {
    return { kind: 'unknown', canTryHttp: false };
  }
  return {
    kind: kind === 'tls' ? 'tls' : 'connection',
    canTryHttp: url.protocol === 'https:' && !UNKNOWN_HOST.has(code ?? ''),
  };
}
