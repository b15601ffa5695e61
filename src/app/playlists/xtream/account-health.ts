import { readFlag } from '~common/portals/fields';
import { xtreamExpirySeconds } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import type { SourceHealth } from '~common/portals/portal-requests';
import { toTrimmedString } from '~common/text/loose-values';
import { healthFromAccountStatus } from '~/core/health/source-health';

/** What an Xtream server's answer about an account says of the source. */
export function xtreamAccountHealth(answer: XtreamAccountInfo): SourceHealth {
  const { auth, status } = answer.user_info ?? {};
  const isAccepted = readFlag(auth);
  const isRefused = !isAccepted && toTrimmedString(auth) !== '';
  const health = healthFromAccountStatus(status, xtreamExpirySeconds(answer), isAccepted);
  return isRefused && !health.confirmedInactive
    ? { state: 'inactive', reason: 'auth', confirmedInactive: false }
    : health;
}

/**
 * Whether a server refuses the login itself by the HTTP status of its answer. Another try with the same login could get
 * the user banned. Not found may only mean that it doesn't know the action.
 */
export function isLoginRefusal(status: unknown, action?: string): boolean {
  return status === 401 || status === 403 || (status === 404 && action === undefined);
}
