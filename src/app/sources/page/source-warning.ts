import { type SourceExpiryFacts, sourceExpiryBadgeState } from '~/playlists/health/source-expiry';
import type { SourceHealthSnapshot } from '~/playlists/health/source-health.service';

/** What the user should know about a source, as a text to translate. */
export interface SourceWarning {
  key: string;
  params?: { days: number };
  /** The source can't be used as it is. */
  isBroken: boolean;
}

export function sourceWarning(
  expiry: SourceExpiryFacts | undefined,
  health: SourceHealthSnapshot | undefined,
  now: number,
): SourceWarning | null {
  const badge = sourceExpiryBadgeState(expiry, now);
  if (badge?.kind === 'expired' || health?.state === 'expired') {
    return { key: 'WORKSPACE.DASHBOARD.SOURCE_EXPIRED', isBroken: true };
  }
  if (health?.state === 'inactive') return { key: 'STALKER.ACCOUNT_INFO.INACTIVE', isBroken: true };
  if (health?.state === 'unavailable') return { key: 'WORKSPACE.SOURCES.UNAVAILABLE', isBroken: true };
  if (!badge) return null;
  const { days } = badge;
  return { key: 'WORKSPACE.DASHBOARD.SOURCE_EXPIRES_IN_DAYS', params: { days }, isBroken: false };
}
