import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { withTimeLimit } from '~/core/async/time-limit';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService, STALKER_REQUEST } from '~/core/data/data.service';
import { createLogger } from '~/core/logging/logger';
import { isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { membersOf } from '../protocol/portal-answer';
import type { StalkerAuthentication } from '../protocol/stalker-auth-api';
import { type StalkerDevice, stalkerDeviceOf } from '../protocol/stalker-device';
import { stalkerHttpStatus } from '../protocol/stalker-errors';
import { StalkerSession } from '../session/stalker-session';
import {
  buildStalkerPortalCandidates,
  classifyStalkerProbe,
  type StalkerProbeVerdict,
} from './stalker-portal-candidates';

const PROBE_LIMIT_MS = 20_000;
const LOGIN_LIMIT_MS = 65_000;
const DRAIN_LIMIT_MS = 15_000;

/** A portal that answered; a full one also with the session that it gave. */
export interface ResolvedStalkerPortal extends Pick<
  StalkerAuthentication,
  'accountInfo' | 'watchdogTimeoutSeconds' | 'timeslotSeconds'
> {
  status: 'resolved';
  portalUrl: string;
  isFullStalkerPortal: boolean;
  token?: string;
}

interface RejectedLogin {
  status: 'auth-rejected';
  portalUrl: string;
  error: unknown;
  /** Present when the login could not be ended in time: resolves when it has. */
  abandonedAuthenticationSettled?: Promise<void>;
}

export type StalkerDiscoveryResult = ResolvedStalkerPortal | RejectedLogin | { status: 'unreachable' };

/** Finds out which address of a portal answers, and whether it wants a login. */
@Injectable({ providedIn: 'root' })
export class StalkerPortalDiscovery {
  private readonly logger = createLogger('StalkerPortalDiscovery');
  private readonly dataService = inject(DataService);
  private readonly session = inject(StalkerSession);

  /** Tries the portal address, box and login of a source that need not be stored. Shows nothing. */
  async discover(source: PlaylistMeta): Promise<StalkerDiscoveryResult> {
    const device = stalkerDeviceOf(source);
    await requestConnectivityGuardReset(this.dataService, device.portalUrl);
    let rejection: RejectedLogin | undefined;
    // One after the other: a portal may drop a box that logs in twice at once.
    for (const portalUrl of buildStalkerPortalCandidates(device.portalUrl)) {
      const verdict = await this.probe(portalUrl, device.macAddress);
      if (verdict === 'data') return { status: 'resolved', portalUrl, isFullStalkerPortal: false };
      if (verdict === 'offline') break;
      if (verdict === 'auth-required') {
        const result = await this.confirmFullPortal({ ...device, portalUrl }, source);
        if (result.status === 'resolved' || result.abandonedAuthenticationSettled) return result;
        rejection ??= result;
      }
    }
    return rejection ?? { status: 'unreachable' };
  }

  private async probe(url: string, macAddress: string): Promise<StalkerProbeVerdict | 'offline'> {
    const request = this.dataService.sendIpcEvent(STALKER_REQUEST, {
      url,
      macAddress,
      params: { type: 'itv', action: 'get_genres', JsHttpRequest: '1-xml' },
      silent: true,
      skipConnectionGuard: true,
    });
    try {
      return classifyStalkerProbe(
        await withTimeLimit(request, PROBE_LIMIT_MS, 'Stalker portal probe timed out'),
      );
    } catch (error) {
      const status = stalkerHttpStatus(error);
      if (status !== undefined) return status === 401 || status === 403 ? 'auth-required' : 'not-a-portal';
      if (isTimeOut(error)) {
        this.logger.warn('Stalker portal probe timed out; trying the next candidate');
        return 'not-a-portal';
      }
      this.logger.warn('Stalker portal probe failed at network level; stopping discovery', error);
      return 'offline';
    }
  }

  private async confirmFullPortal(
    device: StalkerDevice,
    credentials: Pick<PlaylistMeta, 'username' | 'password'>,
  ): Promise<ResolvedStalkerPortal | RejectedLogin> {
    const { portalUrl } = device;
    const abort = new AbortController();
    const login = this.session.authenticate(device, { credentials, signal: abort.signal, silent: true });
    try {
      const { profileResponse, token, accountInfo, watchdogTimeoutSeconds, timeslotSeconds } =
        await withTimeLimit(login, LOGIN_LIMIT_MS, 'Stalker portal probe timed out');
      if (isStalkerAuthFailure(profileResponse)) {
        return { status: 'auth-rejected', portalUrl, error: profileResponse };
      }
      const session = { token, accountInfo, watchdogTimeoutSeconds, timeslotSeconds };
      return { status: 'resolved', portalUrl, isFullStalkerPortal: true, ...session };
    } catch (error) {
      abort.abort();
      const rejection: RejectedLogin = { status: 'auth-rejected', portalUrl, error };
      const settled = login.then(
        () => undefined,
        () => undefined,
      );
      try {
        await withTimeLimit(settled, DRAIN_LIMIT_MS, 'Still running');
        return rejection;
      } catch {
        this.logger.warn(
          'Abandoned Stalker authentication is still in flight after the drain deadline; ' +
            'stopping discovery rather than racing it',
        );
        return { ...rejection, abandonedAuthenticationSettled: settled };
      }
    }
  }
}

function isTimeOut(error: unknown): boolean {
  const { message } = membersOf(error);
  return (
    typeof message === 'string' &&
    /timed out|timeout of \d+ ?ms|ETIMEDOUT/i.test(message) &&
    !isConnectivityGuardSkip(message)
  );
}
