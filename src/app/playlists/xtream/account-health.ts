import { xtreamExpirySeconds } from '~common/portals/xtream-account-status';
import type { XtreamAccountInfo } from '~common/portals/xtream-answers';
import type { SourceHealth } from '~common/portals/portal-requests';
import { toTrimmedString } from '~common/text/loose-values';
import { healthFromAccountStatus } from '~/core/health/source-health';

/** What an Xtream server's answer about an account says of the source. */
export function xtreamAccountHealth(answer: XtreamAccountInfo): SourceHealth {
  const { auth, status } = answer.user_info ?? {};
  const isAccepted = ['true', '1'].includes(toTrimmedString(auth));
  const isRefused = ['false', '0'].includes(toTrimmedString(auth));
  const health = healthFromAccountStatus(status, xtreamExpirySeconds(answer), isAccepted);
  return isRefused && !health.confirmedInactive
    ? { state: 'inactive', reason: 'auth', confirmedInactive: false }
    : health;
}
