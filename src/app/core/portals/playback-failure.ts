import { isProviderUnreachable } from './provider-reach';

/** How portals refuse a stream: their words, the HTTP status, or the code that the host gives to it. */
const REFUSAL_KEYS: Partial<Record<string, string>> = {
  nothing_to_play: 'PORTALS.CONTENT_NOT_AVAILABLE',
  limit: 'PORTALS.STREAM_LIMIT',
  link_fault: 'PORTALS.LINK_FAULT',
  access_denied: 'PORTALS.NOT_IN_SUBSCRIPTION',
  'provider-protection': 'HOME.STALKER_PORTAL.PROTECTED',
  401: 'HOME.STALKER_PORTAL.PORTAL_REFUSED',
  403: 'HOME.STALKER_PORTAL.PORTAL_REFUSED',
  404: 'PORTALS.LINK_FAULT',
  500: 'PORTALS.LINK_FAULT',
};

const UNREACHABLE_KEY = 'PORTALS.ERROR_VIEW.PORTAL_UNAVAILABLE.DESCRIPTION';
const UNEXPLAINED_KEY = 'PORTALS.PLAYBACK_ERROR';

/** Why a portal's stream did not start, as the key of a text. An error may bring its own as `messageKey`. */
export function playbackFailureKey(error: unknown): string {
  const { messageKey, message, code, status } = (error ?? {}) as Record<string, unknown>;
  if (typeof messageKey === 'string') return messageKey;
  const refusalKey = [message, code, status]
    .map((word) => REFUSAL_KEYS[String(word).toLowerCase()])
    .find((key) => key !== undefined);
  if (refusalKey) return refusalKey;
  return isProviderUnreachable(error) ? UNREACHABLE_KEY : UNEXPLAINED_KEY;
}

/** Whether that is no refusal: the portal may not have answered at all. */
export function isWithoutAnswer(failureKey: string | null): boolean {
  return failureKey === UNREACHABLE_KEY || failureKey === UNEXPLAINED_KEY;
}
