/*
 * Maps each request of the web version to a function that checks its input, asks a provider and
 * shapes the result. A page first trades an address for a target id, and the Xtream and Stalker
 * routes turn that id back into an address. Failures go two ways: those the page should handle
 * itself are returned as an ordinary record with a status, and the others are thrown for the
 * server to turn into an HTTP error. Address rules and portal cookies are made once for all calls,
 * while guard, memory and turns come with each call.
 */
import type { HostOptions } from '../host-options.ts';
import { AddressRules, nameSetting } from '../net/address-rules.ts';
import { BoxCookies } from '../net/box-cookies.ts';
import { fetchPlaylist } from '../net/playlist-request.ts';
import type { PortalOptions } from '../net/portal-request.ts';
import { RequestFailure, connectionFailureOf } from '../net/request-failure.ts';
import type { FailureKind } from '../net/request-failure.ts';
import { requestStalker } from '../net/stalker-request.ts';
import { requestXtream } from '../net/xtream-request.ts';
import { readTargetId, toTargetId } from './provider-target.ts';

/**
 * A route has to test the shape of `body` itself: it is whatever JSON the page sent, and undefined
 * for anything but a POST.
 */
export interface BackendCall {
  query: URLSearchParams;
  body: unknown;
  /** What the visitor may use for his requests to providers. The signal fires when he has gone. */
  lent: Required<Pick<PortalOptions, 'guard' | 'parseThread' | 'memory' | 'turns' | 'signal'>>;
}

/** A record, or finished JSON in pieces. */
export type BackendAnswer = object | Uint8Array[];

/**
 * The keys are looked up as exact text, method, space and path without the base, so 'GET /parse'
 * does not answer a POST.
 */
export type BackendRoutes = Record<string, (call: BackendCall) => BackendAnswer | Promise<BackendAnswer>>;

/** The call makes no sense. */
export class BadRequest extends Error {}

export function createRoutes({ limits, privateAddresses, allowedHosts }: HostOptions): BackendRoutes {
  const rules = new AddressRules({ privateAddresses, allowedHosts });
  const cookies = new BoxCookies();

  return {
    'POST /provider-targets': ({ body }) => {
      const url = readAddress(urlOf(body));
      rules.blockedFor(url);
      return { targetId: toTargetId(url) };
    },

    'POST /connectivity-guard/reset': ({ body, lent }) => {
      // Only the guard lent to this visitor is reset; what the guards of others have learned
      // stays.
      lent.guard.reset(readAddress(urlOf(body)));
      return { reset: true };
    },

    'GET /parse': async ({ query, lent }) => {
      const url = query.get('url')?.trim() ?? '';
      const userAgent = query.get('userAgent') ?? undefined;
      // Called for its check alone: a text that is no address ends here as a BadRequest, and the
      // trimmed text itself goes on to the request.
      readAddress(url);
      const options = { ...lent, rules, limits: limits.playlist };
      // The array marks the bytes as finished JSON. Returned bare, they would be taken for a
      // record and go through JSON.stringify.
      return [await fetchPlaylist({ url, userAgent }, options)];
    },

    'GET /xtream': async ({ query, lent }) => {
      // What is left after the service's own names goes to the provider.
      // `targetId=x&action=a&category_id=5` leaves `{ action: 'a', category_id: '5' }`; of a
      // repeated name the last value counts.
      const { targetId, connectionTest, userAgent, ...params } = Object.fromEntries(query);
      const url = readTarget(targetId);
      const isTest = connectionTest === 'true';
      const options = { ...lent, rules, limits: limits.xtream, listLimits: limits.xtreamList };
      try {
        return payload(await requestXtream({ url: url.href, params, userAgent }, options));
      } catch (error) {
        // Refused and busy are failures of this service, not of the provider, so they become real
        // HTTP errors. A connection test is the exception, as its page wants the failure described
        // in the answer.
        const isOurs = error instanceof RequestFailure && (error.kind === 'refused' || error.kind === 'busy');
        if (!(error instanceof RequestFailure) || (isOurs && !isTest)) throw error;
        // This stands before the status is worked out: a skipped request gets only its message, in
        // a connection test too.
        if (error.kind === 'skipped') return { message: error.message };
        const failure = { status: statusOf(error), message: error.message, code: error.code };
        return isTest
          ? { ...failure, connectionFailure: connectionFailureOf(nameSetting(error), url) }
          : failure;
      }
    },

    'GET /stalker': async ({ query, lent }) => {
      const { targetId, macAddress, token, serialNumber, skipConnectionGuard, ...params } =
        Object.fromEntries(query);
      // Under this name come the session's token and, before there is a session, a parameter for the portal.
      const isHandshake = params['action'] === 'handshake';
      // With action=handshake and token=T the portal gets T as a plain parameter and there is no
      // session token. With any other action T is the session's token and stays out of `params`.
      const request = {
        url: readTarget(targetId).href,
        macAddress: macAddress ?? '',
        params: isHandshake && token ? { ...params, token } : params,
        token: isHandshake ? undefined : token,
        serialNumber,
        skipConnectionGuard: skipConnectionGuard === 'true',
      };
      try {
        const options = { ...lent, rules, cookies, limits: limits.stalker, listLimits: limits.stalkerList };
        return payload(await requestStalker(request, options));
      } catch (error) {
        if (!(error instanceof RequestFailure)) throw error;
        if (error.kind === 'skipped') return { message: error.message };
        // A search for the portal goes on after these, and stops at an error of this service.
        if (error.kind !== 'http' && error.kind !== 'timeout') throw error;
        // Only portal errors and timeouts come this far, so the status is the one the failure
        // carries, or 504 for a timeout without one.
        const { message, code, host } = error;
        return { status: statusOf(error), message, code, host };
      }
    },
  };
}

/** The portal's JSON goes on as it came. */
function payload(json: Uint8Array): Uint8Array[] {
  // Wraps the bytes without parsing them, so a long list costs no second pass: `[1,2]` is sent as
  // `{"payload":[1,2]}`. They have to be complete, valid JSON, as nothing checks them here.
  return [Buffer.from('{"payload":'), json, Buffer.from('}')];
}

/**
 * Kinds without an entry fall back to 502 in `statusOf`.
 */
const STATUS: Partial<Record<FailureKind, number>> = {
  refused: 400,
  busy: 503,
  'too-large': 413,
  timeout: 504,
};

/** The HTTP status that says what became of a request to a provider. */
export function statusOf({ kind, status }: RequestFailure): number {
  // A status carried by the failure goes before its kind: a 404 stays 404, a timeout without a
  // status gives 504.
  return status ?? STATUS[kind] ?? 502;
}

/**
 * URL.parse gives null instead of throwing, so bad text and values that are no text end in the
 * same BadRequest. Only the form is checked; whether the address may be asked is for the address
 * rules.
 */
function readAddress(text: unknown): URL {
  const url = typeof text === 'string' ? URL.parse(text) : null;
  if (!url) throw new BadRequest('The address is missing or not valid');
  return url;
}

function readTarget(id: string | undefined): URL {
  const url = readTargetId(id ?? '');
  if (!url) throw new BadRequest('The target is missing or not valid');
  return url;
}

/**
 * Copes with any JSON: null, a number or a record without `url` gives undefined, which
 * `readAddress` then turns down.
 */
function urlOf(body: unknown): unknown {
  return (body as { url?: unknown } | null)?.url;
}
