/*
 * Checks whether a source still answers and expresses the outcome as a health state. The Xtream
 * check asks through the data service, the M3U check through the desktop host. Both pass failures
 * on as rejections, which classifyProbeFailure can turn into a state.
 */
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceHealth, SourceProbe } from '~common/portals/portal-requests';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { type DataService, XTREAM_REQUEST } from '~/core/data/data.service';
import { unavailableHealth } from '~/core/health/source-health';
import { isStalkerAuthFailureText } from '~/core/portals/stalker-portal';
import { normalizeXtreamServerUrl } from '~/core/portals/xtream-account';
import { isLoginRefusal, xtreamAccountHealth } from '../xtream/account-health';
import { PORTAL_STATUS_PROBE_ACTIONS, type PortalStatusService } from '../xtream/portal-status.service';

/** Asks the server about the account. The data service marks the requests as those of this check. */
export async function probeXtreamSource(
  { serverUrl = '', username = '', password = '', userAgent }: PlaylistMeta,
  data: DataService,
  statuses: PortalStatusService,
): Promise<SourceHealth> {
  const url = normalizeXtreamServerUrl(serverUrl);
  let refusal: unknown;
  for (const action of PORTAL_STATUS_PROBE_ACTIONS) {
    try {
      // An empty action adds no parameter at all, because spreading a falsy value adds nothing.
      const params = { ...(action && { action }), username: username.trim(), password: password.trim() };
      const { payload } = await data.sendIpcEvent(XTREAM_REQUEST, { url, params, userAgent });
      const answer = payload as XtreamAccountInfo | null | undefined;
      // An answer without user_info says nothing about the account, so the next action gets its
      // turn.
      if (!answer?.user_info) continue;
      statuses.rememberXtreamResponse(serverUrl, username, password, answer);
      return xtreamAccountHealth(answer);
    } catch (error) {
      // A server that is there may know another of the actions.
      if (!httpStatusOf(error) || isLoginRefusal(httpStatusOf(error), action)) throw error;
      // Kept rather than thrown, since a later action may still answer. Errors without a status,
      // and login refusals, have already left the loop.
      refusal = error;
    }
  }
  // A refusal outranks an empty answer: a 404 for one action and no user_info for another reject
  // instead of giving 'invalid'.
  if (refusal) throw refusal;
  return unavailableHealth('invalid');
}

export function probeM3uSource(
  { url, filePath, userAgent, referrer, origin }: PlaylistMeta,
  probe: SourceProbe,
): Promise<SourceHealth> {
  // The fields of the playlist come after the spread, so they win over equal names in the probe.
  return askDesktopHost('probeM3uSource', { ...probe, url, filePath, userAgent, referrer, origin });
}

/** What a check that failed says of the source. */
export function classifyProbeFailure(error: unknown): SourceHealth {
  const { message, code } = (error ?? {}) as { message?: unknown; code?: unknown };
  const status = httpStatusOf(error);
  // Tested before the status, so an error that carries 401 but says "timed out" counts as a
  // timeout. A missing message becomes the text "undefined", which doesn't match.
  if (code === 'ETIMEDOUT' || /\btime-?out\b|timed out|deadline exceeded/i.test(String(message))) {
    return unavailableHealth('timeout');
  }
  if (status === 401 || status === 403 || isStalkerAuthFailureText(message)) {
    return { state: 'inactive', reason: 'auth', confirmedInactive: false };
  }
  return unavailableHealth();
}

function httpStatusOf(error: unknown): number | undefined {
  const status = (error as { status?: unknown } | undefined)?.status;
  // A status given as text, such as '401', counts as none.
  return typeof status === 'number' ? status : undefined;
}
