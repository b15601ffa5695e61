import { redactForLog } from '~common/text/redaction';
import type { Translator } from '~/core/locale/translator';
import { type MessageTexts, unreachableTexts } from '~/widgets/states/message-texts';
import { PortalReason } from './portal-answer';
import { asStalkerPortalError, STALKER_AUTH_ERROR_KEYS, type StalkerPortalErrorKind } from './stalker-errors';

/** Why a portal refused the login, with its own words. They may name the box, which is left out. */
export function stalkerAuthErrorMessage(error: unknown, translate: Translator): string {
  const refusal = asStalkerPortalError(error);
  const key = (refusal && STALKER_AUTH_ERROR_KEYS[refusal.kind]) ?? STALKER_AUTH_ERROR_KEYS['auth-failed'];
  const whatToDo =
    refusal?.kind === 'device-conflict' ? ` ${translate('HOME.STALKER_PORTAL.DEVICE_FIELDS')}` : '';
  const reason = translate(key, { host: refusal?.portalText }) + whatToDo;
  if (!refusal?.portalText || refusal.kind === 'moved' || refusal.kind === 'private') return reason;
  const message = redactForLog(refusal.portalText);
  return `${reason} ${translate('HOME.STALKER_PORTAL.PORTAL_MESSAGE', { message })}`;
}

/** Why a list of a portal didn't come; null unless that is the portal's own decision. */
export function stalkerRefusalText(error: unknown, translate: Translator): string | null {
  return asStalkerPortalError(error) ? stalkerAuthErrorMessage(error, translate) : null;
}

/** Of refusals that have one of their own. */
const TITLES: Partial<Record<StalkerPortalErrorKind, string>> = {
  expired: 'PORTALS.ERROR_VIEW.ACCOUNT_EXPIRED.TITLE',
  moved: 'PORTALS.ERROR_VIEW.PORTAL_MOVED.TITLE',
};

/** Why a portal has sent nothing. */
export function stalkerFailureTexts(error: unknown, translate: Translator): MessageTexts {
  const refusal = asStalkerPortalError(error);
  if (error instanceof PortalReason) {
    const title = translate('PORTALS.ERROR_VIEW.UNKNOWN_ERROR.TITLE');
    return { title, description: redactForLog(error.message) };
  }
  if (!refusal) return unreachableTexts(translate);
  return {
    title: translate(TITLES[refusal.kind] ?? 'PORTALS.ERROR_VIEW.ACCESS_DENIED.TITLE'),
    description: stalkerAuthErrorMessage(refusal, translate),
  };
}
