import { inject, Injectable } from '@angular/core';
import { xtreamAccountStatus, xtreamExpirySeconds } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo, XtreamPortalStatus } from '~common/portals/xtream-answers';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService, XTREAM_REQUEST } from '~/core/data/data.service';
import { HealthEvidenceService } from '~/core/health/source-health';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { isLoginRefusal, xtreamAccountHealth } from './account-health';
import { XTREAM_ACCOUNT_INFO_ACTIONS } from './xtream-api.service';

const PORTAL_STATUS_CACHE_TTL_MS = 30_000;
export const PORTAL_STATUS_PROBE_ACTIONS = XTREAM_ACCOUNT_INFO_ACTIONS;

export interface PortalStatusDetails {
  status: XtreamPortalStatus;
  expiresAtSeconds: number | null;
}

interface Account {
  serverUrl: string;
  username: string;
  password: string;
}

interface KnownStatus {
  details: PortalStatusDetails;
  since: number;
}

const UNAVAILABLE: PortalStatusDetails = { status: 'unavailable', expiresAtSeconds: null };

/** Tells whether Xtream accounts are active. Never rejects: what cannot be reached is `unavailable`. */
@Injectable({ providedIn: 'root' })
export class PortalStatusService {
  private readonly data = inject(DataService);
  private readonly evidence = inject(HealthEvidenceService);

  private readonly known = new Map<string, KnownStatus>();
  private readonly running = new Map<string, Promise<PortalStatusDetails>>();

  /** `skipCache` is for a user who wants to know it anew. */
  async checkPortalStatusDetails(
    serverUrl: string,
    username: string,
    password: string,
    { skipCache = false, userAgent }: { skipCache?: boolean; userAgent?: string } = {},
  ): Promise<PortalStatusDetails> {
    const account = readAccount(serverUrl, username, password);
    if (!account) return UNAVAILABLE;
    const key = keyOf(account);
    const before = this.known.get(key);
    if (skipCache) {
      await requestConnectivityGuardReset(this.data, account.serverUrl);
    } else {
      if (isFresh(before)) return before.details;
      const check = this.running.get(key);
      if (check) return check;
    }

    const check = this.ask(account, userAgent).then((details) => {
      if (this.running.get(key) === check) {
        this.remember(key, details);
        return details;
      }
      // A later check or an answer seen elsewhere knows better.
      const since = this.known.get(key);
      return since !== before && isFresh(since) ? since.details : details;
    });
    this.running.set(key, check);
    return check;
  }

  /** Takes over what somebody else's request has shown about an account; without an answer it is unavailable. */
  rememberXtreamResponse(
    serverUrl: string,
    username: string,
    password: string,
    answer: XtreamAccountInfo | null | undefined,
  ): void {
    const account = readAccount(serverUrl, username, password);
    if (!account) return;
    if (answer?.user_info) {
      this.evidence.results.next({ playlist: { _id: '', ...account }, result: xtreamAccountHealth(answer) });
    }
    this.remember(keyOf(account), detailsOf(answer));
  }

  private async ask(
    { serverUrl, username, password }: Account,
    userAgent?: string,
  ): Promise<PortalStatusDetails> {
    for (const action of PORTAL_STATUS_PROBE_ACTIONS) {
      const params = { ...(action && { action }), username, password };
      const request = { url: serverUrl, params, userAgent, suppressErrorLog: true };
      const answer = await this.data.sendIpcEvent(XTREAM_REQUEST, request).catch(() => undefined);
      if (isLoginRefusal(answer?.status, action)) return { status: 'inactive', expiresAtSeconds: null };
      const details = detailsOf(answer?.payload);
      if (details.status !== 'unavailable') return details;
    }
    return UNAVAILABLE;
  }

  private remember(key: string, details: PortalStatusDetails): void {
    this.running.delete(key);
    this.known.set(key, { details, since: Date.now() });
  }
}

function detailsOf(answer: unknown): PortalStatusDetails {
  const status = xtreamAccountStatus(answer);
  return status === 'unavailable' ? UNAVAILABLE : { status, expiresAtSeconds: xtreamExpirySeconds(answer) };
}

function isFresh(known: KnownStatus | undefined): known is KnownStatus {
  return known !== undefined && Date.now() - known.since < PORTAL_STATUS_CACHE_TTL_MS;
}

function readAccount(serverUrl: string, username: string, password: string): Account | null {
  const account = { username: username.trim(), password: password.trim() };
  if (!account.username || !account.password) return null;
  try {
    return { serverUrl: normalizeXtreamServerUrl(serverUrl), ...account };
  } catch {
    return null;
  }
}

function keyOf({ serverUrl, username, password }: Account): string {
  return `${serverUrl}|${username}|${password}`;
}
