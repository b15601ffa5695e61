/*
 * Finds out whether a server lets an Xtream login in, by sending it the probe actions one after
 * the other until one settles the matter. test() trims what was typed, runs one round through
 * probe() and, where that is allowed and promising, a second one over plain http. isCurrent is
 * asked again between the requests, so an outdated test stops early and leaves the shared status
 * service untouched.
 */
import { inject, Injectable } from '@angular/core';
import type { ConnectionFailure } from '~common/portals/portal-requests';
import { xtreamAccountStatus } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo, XtreamPortalStatus } from '~common/portals/xtream-answers';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService, XTREAM_REQUEST } from '~/core/data/data.service';
import { normalizeXtreamServerUrl, xtreamHttpFallbackUrl } from '~/core/portals/xtream-account';
import { isLoginRefusal } from '~/playlists/xtream/account-health';
import { PORTAL_STATUS_PROBE_ACTIONS, PortalStatusService } from '~/playlists/xtream/portal-status.service';

export interface XtreamAccount {
  serverUrl: string;
  username: string;
  password: string;
  /** Some servers let in no other. */
  userAgent?: string;
}

export interface XtreamConnectionTestResult {
  status: XtreamPortalStatus;
  /** The address that was tested, or the one over plain http that answered in its place. */
  serverUrl: string;
  /**
   * probe() reports false here; test() turns it to true once the plain http address has shown an
   * active account.
   */
  usedHttpFallback: boolean;
  /** Why there was no answer. */
  failure?: ConnectionFailure;
}

/** Tries an account as it was typed. */
@Injectable({ providedIn: 'root' })
export class XtreamConnectionTestService {
  private readonly data = inject(DataService);
  private readonly statuses = inject(PortalStatusService);

  /**
   * Tries plain http after https only when allowed: the password then travels in the clear. Ends early when the
   * caller no longer waits. Rejects when the address can't be a server.
   */
  async test(
    typed: XtreamAccount,
    isCurrent: () => boolean = () => true,
    allowHttpFallback = false,
  ): Promise<XtreamConnectionTestResult> {
    const account = {
      serverUrl: normalizeXtreamServerUrl(typed.serverUrl),
      username: typed.username.trim(),
      password: typed.password.trim(),
      userAgent: typed.userAgent?.trim() || undefined,
    };
    const result = await this.probe(account, isCurrent);
    const httpUrl = allowHttpFallback ? xtreamHttpFallbackUrl(account.serverUrl) : null;
    // A second round needs an http address, a failure that http may get round and a caller who
    // still waits. An expired account comes without a failure, so it is returned as it is.
    if (!httpUrl || !result.failure?.canTryHttp || !isCurrent()) return result;

    const second = await this.probe({ ...account, serverUrl: httpUrl }, isCurrent);
    // With any status but active, the second round's status and failure are reported under the
    // address that was typed, so the form is not led to one that did not prove itself.
    return second.status === 'active'
      ? { ...second, usedHttpFallback: true }
      : { ...second, serverUrl: account.serverUrl };
  }

  private async probe(account: XtreamAccount, isCurrent: () => boolean): Promise<XtreamConnectionTestResult> {
    const { serverUrl, username, password } = account;
    await requestConnectivityGuardReset(this.data, serverUrl);
    let failure: ConnectionFailure | undefined;
    let hasAnswered = false;
    let info: XtreamAccountInfo | undefined;
    for (const action of PORTAL_STATUS_PROBE_ACTIONS) {
      if (!isCurrent()) break;
      const answer = await this.ask(account, action);
      if (answer?.connectionFailure) {
        const { kind, status, canTryHttp } = answer.connectionFailure;
        // Plain http is no longer offered once an earlier action went by without settling the
        // matter: a 404 followed by a connection failure with canTryHttp true ends with canTryHttp
        // false.
        failure = { kind, status, canTryHttp: canTryHttp && !hasAnswered };
        // Only an http failure that is no login refusal leaves the next action a chance.
        if (kind !== 'http' || isLoginRefusal(status, action)) break;
      } else if (xtreamAccountStatus(answer?.payload) !== 'unavailable') {
        info = answer?.payload as XtreamAccountInfo;
        // An http error on the first action must not stay beside an account that the second one
        // delivered.
        failure = undefined;
        break;
      }
      hasAnswered = true;
    }
    if (isCurrent()) this.statuses.rememberXtreamResponse(serverUrl, username, password, info);
    // When no action delivered an account, info is undefined and the status comes out as
    // unavailable.
    return {
      status: xtreamAccountStatus(info),
      serverUrl,
      usedHttpFallback: false,
      ...(failure && { failure }),
    };
  }

  /**
   * Sends one request. A rejected call becomes undefined, so probe() can go on to its next action.
   */
  private ask({ serverUrl, username, password, userAgent }: XtreamAccount, action: string | undefined) {
    const params = { ...(action && { action }), username, password };
    const request = { url: serverUrl, params, userAgent, connectionTest: true, suppressErrorLog: true };
    return this.data.sendIpcEvent(XTREAM_REQUEST, request).catch(() => undefined);
  }
}
