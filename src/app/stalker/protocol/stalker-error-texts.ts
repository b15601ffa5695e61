import { redactForLog } from '~common/text/redaction';
import type { Translator } from '~/core/locale/translator';
import { asStalkerPortalError, type StalkerPortalErrorKind } from './stalker-errors';
import { StalkerLinkError } from './stalker-links';

export const STALKER_AUTH_ERROR_KEYS: Record<StalkerPortalErrorKind, string> = {
  'login-required': 'HOME.STALKER_PORTAL.LOGIN_REQUIRED',
  'login-rejected': 'HOME.STALKER_PORTAL.LOGIN_REJECTED',
  'device-conflict': 'HOME.STALKER_PORTAL.DEVICE_CONFLICT',
  blocked: 'HOME.STALKER_PORTAL.PORTAL_REFUSED',
  'auth-failed': 'HOME.STALKER_PORTAL.AUTH_FAILED',
  'unknown-device': 'HOME.STALKER_PORTAL.UNKNOWN_DEVICE',
  'in-use': 'HOME.STALKER_PORTAL.IN_USE',
  moved: 'HOME.STALKER_PORTAL.MOVED',
  protected: 'HOME.STALKER_PORTAL.PROTECTED',
};

/** Why a portal refused the login, with its own words. They may name the box, which is left out. */
export function stalkerAuthErrorMessage(error: unknown, translate: Translator): string {
  const refusal = asStalkerPortalError(error);
  const key = (refusal && STALKER_AUTH_ERROR_KEYS[refusal.kind]) ?? STALKER_AUTH_ERROR_KEYS['auth-failed'];
  const reason = translate(key, { host: refusal?.portalText });
  if (!refusal?.portalText || refusal.kind === 'moved') return reason;
  const message = redactForLog(refusal.portalText);
  return `${reason} ${translate('HOME.STALKER_PORTAL.PORTAL_MESSAGE', { message })}`;
}

/** The words in which portals refuse a link. */
const LINK_ERROR_KEYS: Partial<Record<string, string>> = {
  limit: 'PORTALS.STREAM_LIMIT',
  link_fault: 'PORTALS.LINK_FAULT',
  access_denied: 'PORTALS.NOT_IN_SUBSCRIPTION',
  nothing_to_play: 'PORTALS.CONTENT_NOT_AVAILABLE',
};

/** Why a stream can't be played that the portal was asked for. */
export function stalkerPlaybackErrorMessage(error: unknown, translate: Translator): string {
  if (asStalkerPortalError(error)) return stalkerAuthErrorMessage(error, translate);
  const word = error instanceof Error ? error.message : '';
  const known = LINK_ERROR_KEYS[word.toLowerCase()];
  if (known) return translate(known);
  const reason = translate('PORTALS.PLAYBACK_ERROR');
  if (!(error instanceof StalkerLinkError)) return reason;
  return `${reason}. ${translate('HOME.STALKER_PORTAL.PORTAL_MESSAGE', { message: redactForLog(word) })}`;
}
