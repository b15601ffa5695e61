import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf } from '~common/portals/fields';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';
import { withTimeLimit } from '~/core/async/time-limit';
import { requestConnectivityGuardReset } from '~/core/data/data-requests';
import { DataService, STALKER_REQUEST } from '~/core/data/data.service';
import { createLogger } from '~/core/logging/logger';
import { isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { answerData } from '../protocol/portal-answer';
import type { StalkerAuthentication } from '../protocol/stalker-auth-api';
import { type StalkerDevice, stalkerDeviceOf } from '../protocol/stalker-device';
import { asStalkerPortalError, stalkerHttpStatus, StalkerPortalError } from '../protocol/stalker-errors';
import { StalkerSession } from '../session/stalker-session';
import { buildStalkerPortalCandidates } from './stalker-portal-candidates';
import { classifyStalkerProbe, firstGenreId, type StalkerProbeVerdict } from './stalker-portal-probe';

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

/** Of a portal with groups and nothing in them it takes a login to know whether there is more. */
type Verdict = StalkerProbeVerdict | StalkerPortalError | 'empty-groups' | 'offline';

export type StalkerDiscoveryResult = ResolvedStalkerPortal | RejectedLogin | { status: 'unreachable' };

type Params = Record<string, string>;

const GENRES: Params = { type: 'itv', action: 'get_genres', JsHttpRequest: '1-xml' };
const FILM_CATEGORIES: Params = { type: 'vod', action: 'get_categories', JsHttpRequest: '1-xml' };

/** After these a portal says the same at its other addresses. */
const CLEAR_REFUSALS: ReadonlySet<unknown> = new Set([
  'login-required',
  'login-rejected',
  'device-conflict',
  'blocked',
  'protected',
  'private',
]);

/** Finds out which address of a portal answers, and whether it wants a login. */
@Injectable({ providedIn: 'root' })
export class StalkerPortalDiscovery {
  private readonly logger = createLogger('StalkerPortalDiscovery');
  private readonly dataService = inject(DataService);
  private readonly session = inject(StalkerSession);

  /** Tries the portal address, box and login of a source that need not be stored. Shows nothing. */
  async discover(source: PlaylistMeta): Promise<StalkerDiscoveryResult> {
    const { macAddress, identity, portalUrl: entered } = stalkerDeviceOf(source);
    await requestConnectivityGuardReset(this.dataService, entered);
    let rejection: RejectedLogin | undefined;
    // One after the other: a portal may drop a box that logs in twice at once.
    for (const portalUrl of buildStalkerPortalCandidates(entered)) {
      const device = { portalUrl, macAddress, identity };
      const verdict = await this.examine(device);
      const simple = { status: 'resolved', portalUrl, isFullStalkerPortal: false } as const;
      if (verdict === 'data') return simple;
      if (verdict === 'offline') break;
      if (verdict === 'not-a-portal') continue;
      const result =
        verdict instanceof StalkerPortalError
          ? { status: 'auth-rejected' as const, portalUrl, error: verdict }
          : await this.confirmFullPortal(device, source, verdict);
      if (result.status === 'resolved' || result.abandonedAuthenticationSettled) return result;
      const refusal = asStalkerPortalError(result.error)?.kind;
      if (CLEAR_REFUSALS.has(refusal)) return result;
      if (verdict === 'empty-groups') return refusal === 'unknown-device' ? result : simple;
      rejection ??= result;
    }
    return rejection ?? { status: 'unreachable' };
  }

  /** What a portal gives to the box: some show their groups to everybody, and nothing that is in them. */
  private async examine(device: StalkerDevice, token?: string): Promise<Verdict> {
    const [verdict, genres] = await this.probe(device, GENRES, token);
    if (verdict === 'nothing') {
      const [ofFilms] = await this.probe(device, FILM_CATEGORIES, token);
      return ofFilms === 'data' ? 'data' : 'nothing';
    }
    if (verdict !== 'data') return verdict;
    const channels = { type: 'itv', action: 'get_ordered_list', p: '1' };
    const [ofGroup] = await this.probe(device, { ...channels, genre: firstGenreId(genres) }, token);
    if (ofGroup !== 'nothing') return ofGroup === 'auth-required' ? ofGroup : 'data';
    const [ofAll] = await this.probe(device, { ...channels, genre: '*' }, token);
    return ofAll === 'data' ? 'data' : 'empty-groups';
  }

  private async probe(
    { portalUrl: url, macAddress }: StalkerDevice,
    params: Params,
    token?: string,
  ): Promise<[verdict: Verdict, answer?: unknown]> {
    const request = this.dataService.sendIpcEvent(STALKER_REQUEST, {
      url,
      macAddress,
      params,
      ...(token && { token }),
      skipConnectionGuard: true,
    });
    try {
      const answer = await withTimeLimit(request, PROBE_LIMIT_MS, 'Stalker portal probe timed out');
      return [classifyStalkerProbe(answer), answer];
    } catch (error) {
      return [this.judgeFailure(error)];
    }
  }

  private judgeFailure(error: unknown): Verdict {
    const refusal = asStalkerPortalError(error);
    if (refusal) return refusal;
    const status = stalkerHttpStatus(error);
    if (status !== undefined) return status === 401 || status === 403 ? 'auth-required' : 'not-a-portal';
    // Some servers close the connection in place of saying that there is no such path.
    if (isTimeOut(error) || membersOf(error)['code'] === 'ECONNRESET') {
      this.logger.warn('Stalker portal probe got no answer; trying the next candidate', error);
      return 'not-a-portal';
    }
    this.logger.warn('Stalker portal probe failed at network level; stopping discovery', error);
    return 'offline';
  }

  private async confirmFullPortal(
    device: StalkerDevice,
    credentials: Pick<PlaylistMeta, 'username' | 'password'>,
    verdict: Verdict,
  ): Promise<ResolvedStalkerPortal | RejectedLogin> {
    const { portalUrl } = device;
    const abort = new AbortController();
    const login = this.session.authenticate(device, { credentials, signal: abort.signal });
    try {
      const { profileResponse, token, accountInfo, watchdogTimeoutSeconds, timeslotSeconds } =
        await withTimeLimit(login, LOGIN_LIMIT_MS, 'Stalker portal probe timed out');
      if (isStalkerAuthFailure(profileResponse)) {
        return { status: 'auth-rejected', portalUrl, error: profileResponse };
      }
      const isNameless = 'id' in answerData(profileResponse) && !answerData(profileResponse)['id'];
      if (isNameless && (await this.examine(device, token)) !== 'data') {
        return { status: 'auth-rejected', portalUrl, error: new StalkerPortalError('unknown-device') };
      }
      const session = { token, accountInfo, watchdogTimeoutSeconds, timeslotSeconds };
      return { status: 'resolved', portalUrl, isFullStalkerPortal: true, ...session };
    } catch (error) {
      abort.abort();
      const isUnknown = verdict === 'nothing' && !asStalkerPortalError(error);
      const rejection: RejectedLogin = {
        status: 'auth-rejected',
        portalUrl,
        error: isUnknown ? new StalkerPortalError('unknown-device') : error,
      };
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
