import { PORTAL_MOVED, PRIVATE_HOST } from '~common/portals/portal-requests';
import type { NoticesService } from '~/core/dialogs/notices.service';
import { isMissingPart } from '~/core/missing-part';
import { isProviderUnreachable, UNREACHABLE_KEY } from './provider-reach';

/** The key of a text, with the values for its placeholders. */
export interface PlaybackFailure {
  key: string;
  params?: Record<string, unknown>;
}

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

const UNEXPLAINED_KEY = 'PORTALS.PLAYBACK_ERROR';
const MOVED_KEY = 'HOME.STALKER_PORTAL.MOVED';
const PRIVATE_KEY = 'HOST.NOT_ALLOWED';
const MISSING_PART_KEY = 'STARTUP.PART_MISSING';
const WITHOUT_ANSWER = new Set([UNREACHABLE_KEY, UNEXPLAINED_KEY, MOVED_KEY, PRIVATE_KEY, MISSING_PART_KEY]);

/** Why a portal's stream did not start. An error may bring its own text as `messageKey` and `messageParams`. */
export function playbackFailure(error: unknown): PlaybackFailure {
  const { messageKey, messageParams, message, code, status, host } = (error ?? {}) as Record<string, unknown>;
  if (typeof messageKey === 'string') {
    return { key: messageKey, params: messageParams as PlaybackFailure['params'] };
  }
  if (code === PORTAL_MOVED) return { key: MOVED_KEY, params: { host } };
  if (code === PRIVATE_HOST) return { key: PRIVATE_KEY, params: { host } };
  if (isMissingPart(error)) return { key: MISSING_PART_KEY };
  const refusalKey = [message, code, status]
    .map((word) => REFUSAL_KEYS[String(word).toLowerCase()])
    .find((key) => key !== undefined);
  return { key: refusalKey ?? (isProviderUnreachable(error) ? UNREACHABLE_KEY : UNEXPLAINED_KEY) };
}

export function showPlaybackFailure(notices: NoticesService, error: unknown): void {
  const { key, params } = playbackFailure(error);
  notices.show(key, { params, error: true });
}

/** Whether that is no refusal: the portal may not have answered at all. */
export function isWithoutAnswer(failure: PlaybackFailure | null): boolean {
  return failure !== null && WITHOUT_ANSWER.has(failure.key);
}
