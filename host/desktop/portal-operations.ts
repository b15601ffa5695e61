/*
 * Sends requests to Xtream and Stalker portals and finds out whether addresses, streams and M3U
 * sources answer. Nearly all of it goes through the shared register of running requests, which
 * supplies the signal that ends a request on cancelling or at a deadline. Portal requests also
 * share one guard against failing hosts, and Stalker requests one store of cookies, for as long as
 * the returned operations live. Payloads travel as finished JSON bytes, whereas the checks answer
 * with small objects and turn many failures into results.
 */
import type { PortalRequestOperations } from '../../common/bridge/portal-operations.ts';
import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import type { DatabaseThreads } from '../database/database-threads.ts';
import type { HostLimits } from '../host-options.ts';
import type { AddressRules } from '../net/address-rules.ts';
import { BoxCookies } from '../net/box-cookies.ts';
import { ConnectivityGuard } from '../net/connectivity-guard.ts';
import { guardedRequest } from '../net/guarded-request.ts';
import type { GuardedAnswer } from '../net/guarded-request.ts';
import { RequestFailure, connectionFailureOf } from '../net/request-failure.ts';
import { requestStalker } from '../net/stalker-request.ts';
import { requestXtream } from '../net/xtream-request.ts';
import type { ParseThread } from '../threads/parse-thread.ts';
import { FinishedJson } from './bridge/host-operation.ts';
import type { HostOperations } from './bridge/host-operation.ts';
import {
  beginsLikeStream,
  judgeM3uSource,
  longestStreamSeconds,
  readBeginning,
  readFileBeginning,
} from './m3u-source-check.ts';
import type { RunningRequests } from './running-requests.ts';
import type { HostSettings } from './settings-operations.ts';
import { importXtream } from './xtream-import.ts';

export interface PortalParts {
  /**
   * Used by the import alone; the other operations don't touch the database.
   */
  database: Pick<DatabaseThreads, 'ask' | 'cancelOperation'>;
  settings: HostSettings;
  parseThread: ParseThread;
  rules: AddressRules;
  limits: HostLimits;
  running: RunningRequests;
}

/** Asks portals, and checks whether sources and streams answer. */
export function portalOperations({
  database,
  settings,
  parseThread,
  rules,
  limits,
  running,
}: PortalParts): HostOperations<PortalRequestOperations> {
  const guard = new ConnectivityGuard();
  const cookies = new BoxCookies();
  // A function, so that each request sees the current settings. With the guard switched off it is
  // left out of the request, but the object itself stays for when it is switched on again.
  const portal = () => ({
    rules,
    parseThread,
    guard: settings.current.portalConnectivityGuard ? guard : undefined,
    trustedTlsHosts: settings.current.trustedInsecureTlsHosts,
  });

  /** The provider's answer as soon as its headers are there. */
  async function probe(
    url: string,
    method: string,
    headers: { userAgent?: string; referer?: string; origin?: string },
    signal: AbortSignal,
  ): Promise<GuardedAnswer> {
    // Whatever isn't HEAD is sent as GET. An empty user agent falls back to VLC's, and an empty
    // referer or origin sends no header.
    return guardedRequest(new URL(url), {
      rules,
      limits: limits.xtreamTest,
      signal,
      trustedTlsHosts: settings.current.trustedInsecureTlsHosts,
      method: method === 'HEAD' ? 'HEAD' : 'GET',
      headers: {
        'User-Agent': headers.userAgent || VLC_USER_AGENT,
        ...(headers.referer && { Referer: headers.referer }),
        ...(headers.origin && { Origin: headers.origin }),
      },
    });
  }

  return {
    // The test mark is taken out here, so neither the register nor the request itself gets it.
    async xtreamRequest({ connectionTest, ...request }) {
      const { action } = request.params;
      try {
        const payload = await running.run(request, (signal) =>
          requestXtream(request, {
            ...portal(),
            limits: limits.xtream,
            listLimits: limits.xtreamList,
            signal,
          }),
        );
        // The payload is already JSON, so it is put between two pieces of text without being
        // parsed: an action 'get_live_streams' gives {"payload":…,"action":"get_live_streams"}.
        // JSON.stringify escapes the action, which comes from the caller.
        const end = action && !connectionTest ? `,"action":${JSON.stringify(action)}}` : '}';
        return new FinishedJson(Buffer.from('{"payload":'), payload, Buffer.from(end));
      } catch (error) {
        // Only a connection test turns failures into an answer; other callers get the rejection.
        if (!connectionTest || !(error instanceof Error)) throw error;
        const { message } = error;
        // An error that isn't from the request layer, such as a cancelled request, has no status
        // and no known kind.
        if (!(error instanceof RequestFailure)) {
          return { message, connectionFailure: { kind: 'unknown', canTryHttp: false } };
        }
        const { status } = error;
        return { status, message, connectionFailure: connectionFailureOf(error, new URL(request.url)) };
      }
    },

    // The operation's id is registered as import id, which is what xtreamCancelSession looks for.
    xtreamImport: (request) =>
      running.run({ importId: request.operationId }, (signal) =>
        importXtream(
          request,
          { ...portal(), limits: limits.xtream, listLimits: limits.xtreamList, signal },
          database,
        ),
      ),

    xtreamCancelSession: (importId) => ({ success: running.cancel(importId) }),

    async xtreamProbeUrl(url, method, userAgent) {
      return running.run({}, async (signal) => {
        const answer = await probe(url, method, { userAgent }, signal);
        const { status } = answer;
        const isSuccess = status === 200 || status === 206;
        // Other answers count as empty, so their error pages aren't read and can't pass for a
        // stream.
        const beginning = isSuccess ? await readBeginning(answer) : new Uint8Array();
        // The beginning is enough; without this the rest of an endless stream would keep coming.
        answer.close();
        if (!beginsLikeStream(beginning)) return { status, isStream: false };
        // With status 206 the header gives the length of the part, not of the whole, so no length
        // is derived from it. A missing header gives NaN as well.
        const length = status === 200 ? Number(answer.headers['content-length']) : NaN;
        return { status, isStream: true, longestSeconds: longestStreamSeconds(beginning, length) };
      });
    },

    stalkerRequest: async (request) =>
      new FinishedJson(
        await running.run(request, (signal) =>
          requestStalker(request, {
            ...portal(),
            cookies,
            limits: limits.stalker,
            listLimits: limits.stalkerList,
            signal,
          }),
        ),
      ),

    resetHostConnectivityGuard(url) {
      // An address that can't be parsed throws here.
      guard.reset(new URL(url));
      return { reset: true };
    },

    async probeStreamUrl(url, method, headers) {
      const start = performance.now();
      // A failure of any kind becomes status 0, and the time until then still counts as latency.
      const answer = await running
        .run({}, (signal) => probe(url, method, headers, signal))
        .catch(() => undefined);
      answer?.close();
      return { status: answer?.status ?? 0, latencyMs: Math.round(performance.now() - start) };
    },

    // What remains in `check`, such as the request's id and deadline, goes to the register. The
    // promise is passed on without waiting, so that judgeM3uSource also sees a rejection and can
    // name it as a timeout or a refusal.
    probeM3uSource: ({ url, filePath, userAgent, referrer, origin, ...check }) =>
      judgeM3uSource(
        running.run({ probe: check }, async (signal) => {
          // An address takes precedence over a file.
          if (!url) return readFileBeginning(filePath ?? '');
          return readBeginning(await probe(url, 'GET', { userAgent, referer: referrer, origin }, signal));
        }),
      ),
  };
}
