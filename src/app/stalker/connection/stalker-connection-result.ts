import type { PlaylistMeta, StoredStalkerAccount } from '~common/playlists/playlist';
import { redactForLog } from '~common/text/redaction';
import type { Translator } from '~/core/locale/translator';
import type { StalkerSessionPatch } from '~/playlists/records/playlist-patch';
import { asStalkerPortalError, type StalkerPortalErrorKind } from '../protocol/stalker-errors';
import { stalkerConfigurationFingerprint } from '../session/stalker-fingerprints';
import type { ResolvedStalkerPortal } from './stalker-portal-discovery';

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
  const reason = translate(
    (refusal && STALKER_AUTH_ERROR_KEYS[refusal.kind]) ?? STALKER_AUTH_ERROR_KEYS['auth-failed'],
    { host: refusal?.portalText },
  );
  if (!refusal?.portalText || refusal.kind === 'moved') return reason;
  const message = redactForLog(refusal.portalText);
  return `${reason} ${translate('HOME.STALKER_PORTAL.PORTAL_MESSAGE', { message })}`;
}

/**
 * The source at the address that answered, with the session to store beside it: null for a simple portal. Gives
 * nothing for a full portal without a token.
 */
export function withDiscoveredPortal(
  source: PlaylistMeta,
  { portalUrl, isFullStalkerPortal, token, ...session }: ResolvedStalkerPortal,
): (PlaylistMeta & { stalkerSessionPatch: StalkerSessionPatch | null }) | undefined {
  const playlist = { ...source, portalUrl, isFullStalkerPortal };
  if (!isFullStalkerPortal) return { ...playlist, stalkerSessionPatch: null };
  if (!token) return undefined;
  const stalkerSessionPatch = {
    stalkerToken: token,
    stalkerSessionIdentity: stalkerConfigurationFingerprint(playlist),
    stalkerWatchdogTimeout: session.watchdogTimeoutSeconds ?? 120,
    stalkerTimeslot: session.timeslotSeconds ?? 0,
    stalkerAccountInfo: session.accountInfo && storedAccountOf(session.accountInfo),
  };
  return { ...playlist, stalkerSessionPatch };
}

function storedAccountOf(account: NonNullable<ResolvedStalkerPortal['accountInfo']>): StoredStalkerAccount {
  const text = (name: string): string | undefined => {
    const value = account[name];
    return typeof value === 'string' ? value : undefined;
  };
  const textOrNumber = (name: string): string | number | undefined => {
    const value = account[name];
    return typeof value === 'number' ? value : text(name);
  };
  return {
    login: text('login'),
    expireDate: textOrNumber('expire_date'),
    tariffPlanName: text('tariff_plan_name'),
    status: textOrNumber('status'),
  };
}
