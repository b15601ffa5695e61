import type { PlaylistMeta, StoredStalkerAccount } from '~common/playlists/playlist';
import type { StalkerSessionPatch } from '~/playlists/records/playlist-patch';
import { stalkerConfigurationFingerprint } from '../session/stalker-fingerprints';
import type { ResolvedStalkerPortal } from './stalker-portal-discovery';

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
