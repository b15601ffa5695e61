import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf } from '~common/portals/fields';
import type { SourceHealth, SourceProbe } from '~common/portals/portal-requests';
import { withTimeLimit } from '~/core/async/time-limit';
import { createProbeScopedDataService } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { healthFromAccountStatus, unavailableHealth } from '~/core/health/source-health';
import { createLogger } from '~/core/logging/logger';
import { isFullStalkerPortal, isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { answerData } from '../protocol/portal-answer';
import { MAIN_INFO, StalkerAuthApi } from '../protocol/stalker-auth-api';
import { stalkerDeviceOf } from '../protocol/stalker-device';
import { sendStalkerPortalRequest } from '../protocol/stalker-request';
import { StalkerSession } from '../session/stalker-session';
import { stalkerExpiry } from './stalker-account-record';

/** Asks a portal whether its account is good. Never repairs a source and shows nothing. */
@Injectable({ providedIn: 'root' })
export class StalkerSourceHealthChecker {
  private readonly logger = createLogger('SourceHealth');
  private readonly dataService = inject(DataService);
  private readonly session = inject(StalkerSession);

  /** Rejects when the portal cannot be asked, or not in time. */
  async check(playlist: PlaylistMeta, probe: SourceProbe, signal: AbortSignal): Promise<SourceHealth> {
    const dataService = createProbeScopedDataService(this.dataService, probe, signal);
    const isFull = isFullStalkerPortal(playlist);
    if (!isFull) {
      const deps = { dataService, stalkerSession: this.session };
      return healthFromAnswer(await sendStalkerPortalRequest(deps, playlist, MAIN_INFO));
    }

    const { token } = await withTimeLimit(
      this.session.ensureToken(playlist, { background: true }),
      probe.deadlineAt - Date.now(),
      'Source probe timeout',
    );
    if (Date.now() >= probe.deadlineAt) return unavailableHealth('timeout');
    const api = new StalkerAuthApi(dataService, this.logger);
    const device = stalkerDeviceOf(playlist);
    const profile = await api.getProfile(device, token ?? '', '');
    const { id, account_info: account } = answerData(profile);
    if (id == null && account == null) return unavailableHealth('auth');
    if (Object.keys(membersOf(account)).length > 0) return healthFromAnswer(profile);
    // Some tell of the account only here, and some nowhere.
    const mainInfo = await api.getMainInfo(device, token ?? '').catch(() => null);
    const isKnown = Object.keys(answerData(mainInfo)).length > 0;
    return isKnown ? healthFromAnswer(mainInfo) : healthFromAccountStatus(null, null, true);
  }
}

function healthFromAnswer(answer: unknown): SourceHealth {
  if (isStalkerAuthFailure(answer)) return { state: 'inactive', reason: 'auth', confirmedInactive: false };
  const { js } = membersOf(answer);
  if (typeof js !== 'object' || js === null) return unavailableHealth('invalid');
  const data = membersOf(js);
  const account = data['account_info'] ? membersOf(data['account_info']) : data;
  const assumeActive = Object.keys(account).length > 0 || Boolean(data['id']);
  return healthFromAccountStatus(statusText(account['status']), stalkerExpiry(account), assumeActive);
}

function statusText(status: unknown): string | null {
  if (status == null) return null;
  return { '0': 'disabled', '1': 'active' }[String(status)] ?? String(status);
}
