import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceHealth } from '~common/portals/portal-requests';

export interface HealthEvidence {
  /** The account that was seen; its source may not be known. */
  playlist: Pick<PlaylistMeta, '_id' | 'serverUrl' | 'username' | 'password'>;
  result: SourceHealth;
}

/** Passes on what pages learn about an account by the way, so that nobody has to ask for it again. */
@Injectable({ providedIn: 'root' })
export class HealthEvidenceService {
  readonly results = new Subject<HealthEvidence>();
}

export function unavailableHealth(reason: SourceHealth['reason'] = 'unknown'): SourceHealth {
  return { state: 'unavailable', reason, confirmedInactive: false };
}

/** Judges an account by the status and the expiry that its provider gives. */
export function healthFromAccountStatus(
  accountStatus?: string | null,
  expiresAtSeconds?: number | null,
  assumeActive = false,
): SourceHealth {
  const status = (accountStatus ?? '').trim().toLowerCase();
  const expiry = expiresAtSeconds && expiresAtSeconds > 0 ? { expiresAtSeconds } : undefined;
  if (status === 'expired' || (expiry && expiry.expiresAtSeconds * 1000 < Date.now())) {
    return { state: 'expired', reason: 'expired', confirmedInactive: true, ...expiry };
  }
  if (['disabled', 'banned', 'inactive'].includes(status)) {
    return { state: 'inactive', reason: 'disabled', confirmedInactive: true, ...expiry };
  }
  if (status === 'active' || assumeActive) {
    return { state: 'active', reason: 'available', confirmedInactive: false, ...expiry };
  }
  return unavailableHealth();
}
