import type { XtreamPortalStatus } from '~common/portals/xtream-answers';
import { xtreamRefusalCode } from '~common/portals/xtream-list';
import { readHostText } from '~common/text/host-texts';
import { redactForLog } from '~common/text/redaction';
import { isProviderUnreachable } from '~/core/portals/provider-reach';
import type { XtreamContentInitBlockReason } from './content-state';

/** What to tell the user of a list that could not be fetched. The account's status counts where the failure says little. */
export function importFailureReason(
  error: unknown,
  accountStatus: XtreamPortalStatus,
): XtreamContentInitBlockReason {
  const refusal = xtreamRefusalCode(error);
  if (refusal === 'xtream-expired' || accountStatus === 'expired') return 'expired';
  if (refusal === 'xtream-inactive' || accountStatus === 'inactive') return 'inactive';

  const { status, code, message } = (error ?? {}) as Record<string, unknown>;
  if (refusal === 'xtream-no-list' && !readHostText(String(message))) {
    return { says: redactForLog(String(message)) };
  }
  // A web page answers in the server's place.
  if (code === 'provider-moved') return 'moved';
  if (code === 'provider-protection') return 'protected';
  if (status === 401 || status === 403) return 'inactive';
  return isProviderUnreachable(error) || accountStatus === 'unavailable' ? 'unavailable' : 'error';
}
