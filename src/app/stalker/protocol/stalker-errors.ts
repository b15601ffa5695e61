import { membersOf } from '~common/portals/fields';
import { PORTAL_MOVED, PRIVATE_HOST } from '~common/portals/portal-requests';
import { toTrimmedString } from '~common/text/loose-values';
import { isStalkerAuthFailure, isStalkerAuthFailureText } from '~/core/portals/stalker-portal';

export type StalkerPortalErrorKind =
  | 'auth-failed'
  | 'login-required'
  | 'login-rejected'
  | 'device-conflict'
  | 'blocked'
  /** The portal has never heard of the MAC address. */
  | 'unknown-device'
  /** Another device logs in under the same MAC address, again and again. */
  | 'in-use'
  | 'expired'
  /** To the host that `portalText` names. */
  | 'moved'
  /** Our own server may not ask the host that `portalText` names. */
  | 'private'
  /** A page that is to keep programs out stands before the portal. */
  | 'protected';

export const STALKER_AUTH_ERROR_KEYS: Record<StalkerPortalErrorKind, string> = {
  'login-required': 'HOME.STALKER_PORTAL.LOGIN_REQUIRED',
  'login-rejected': 'HOME.STALKER_PORTAL.LOGIN_REJECTED',
  'device-conflict': 'HOME.STALKER_PORTAL.DEVICE_CONFLICT',
  blocked: 'HOME.STALKER_PORTAL.PORTAL_REFUSED',
  'auth-failed': 'HOME.STALKER_PORTAL.AUTH_FAILED',
  'unknown-device': 'HOME.STALKER_PORTAL.UNKNOWN_DEVICE',
  'in-use': 'HOME.STALKER_PORTAL.IN_USE',
  expired: 'HOME.XTREAM_PLAYLIST.CONNECTION_TEST.EXPIRED',
  moved: 'HOME.STALKER_PORTAL.MOVED',
  private: 'HOST.NOT_ALLOWED',
  protected: 'HOME.STALKER_PORTAL.PROTECTED',
};

/** The portal refused the session. */
export class StalkerPortalError extends Error {
  override readonly name = 'StalkerPortalError';
  readonly messageKey: string;
  readonly messageParams: { host?: string };

  constructor(
    readonly kind: StalkerPortalErrorKind,
    /** What the portal said. */
    readonly portalText?: string,
  ) {
    super(`Stalker portal refused the session (${kind})${portalText ? `: ${portalText}` : ''}`);
    this.messageKey = STALKER_AUTH_ERROR_KEYS[kind];
    this.messageParams = { host: portalText };
  }
}

/** Whoever asked for the login has given up. */
export class StalkerAuthAbortedError extends Error {
  override readonly name = 'StalkerAuthAbortedError';

  constructor() {
    super('Stalker authentication was aborted');
  }
}

/** Also knows a refusal that has lost its class on the way, and those that the host has found. */
export function asStalkerPortalError(value: unknown): StalkerPortalError | undefined {
  const { name, kind, code, host } = membersOf(value);
  if (code === 'provider-protection') return new StalkerPortalError('protected');
  if (code === PORTAL_MOVED) return new StalkerPortalError('moved', toTrimmedString(host));
  if (code === PRIVATE_HOST) return new StalkerPortalError('private', toTrimmedString(host));
  return name === 'StalkerPortalError' && typeof kind === 'string'
    ? (value as StalkerPortalError)
    : undefined;
}

/** Whether an answer or an error tells that the portal no longer takes the session. */
export function isStalkerAuthorizationFailure(value: unknown): boolean {
  const { message, status } = membersOf(value);
  return (
    isStalkerAuthFailure(value) ||
    isStalkerAuthFailureText(message) ||
    (typeof message === 'string' && /HTTP Error 40[13]\b/.test(message)) ||
    status === 401 ||
    status === 403
  );
}

export function stalkerHttpStatus(error: unknown): number | undefined {
  const { message, status } = membersOf(error);
  if (typeof status === 'number') return status;
  const [, code] = (typeof message === 'string' && /HTTP Error (\d{3})\b/.exec(message)) || [];
  return code === undefined ? undefined : Number(code);
}
