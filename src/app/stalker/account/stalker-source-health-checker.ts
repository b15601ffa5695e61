import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { SourceHealth, SourceProbe } from '~common/portals/portal-requests';
import { withTimeLimit } from '~/core/async/time-limit';
import { createProbeScopedDataService } from '~/core/data/data-requests';
import { DataService } from '~/core/data/data.service';
import { healthFromAccountStatus, unavailableHealth } from '~/core/health/source-health';
import { createLogger } from '~/core/logging/logger';
import { isFullStalkerPortal, isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { answerData, membersOf } from '../protocol/portal-answer';
import { StalkerAuthApi } from '../protocol/stalker-auth-api';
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
      const params = { type: 'account_info', action: 'get_main_info', JsHttpRequest: '1-xml' };
      return healthFromAnswer(await sendStalkerPortalRequest(deps, playlist, params), isFull);
    }

    const { token } = await withTimeLimit(
      this.session.ensureToken(playlist, { background: true }),
      probe.deadlineAt - Date.now(),
      'Source probe timeout',
    );
    if (Date.now() >= probe.deadlineAt) return unavailableHealth('timeout');
    const api = new StalkerAuthApi(dataService, this.logger);
    const profile = await api.getProfile(stalkerDeviceOf(playlist), token ?? '', '');
    const { id, account_info: account } = answerData(profile);
    return id == null && account == null ? unavailableHealth('auth') : healthFromAnswer(profile, isFull);
  }
}

function healthFromAnswer(answer: unknown, isFull: boolean): SourceHealth {
  if (isStalkerAuthFailure(answer)) return { state: 'inactive', reason: 'auth', confirmedInactive: false };
  const { js } = membersOf(answer);
  if (typeof js !== 'object' || js === null) return unavailableHealth('invalid');
  const data = membersOf(js);
  const account = data['account_info'] || isFull ? membersOf(data['account_info']) : data;
  const assumeActive = Object.keys(account).length > 0 || Boolean(data['id']);
  return healthFromAccountStatus(statusText(account['status']), stalkerExpiry(account), assumeActive);
}

function statusText(status: unknown): string | null {
  if (status == null) return null;
  return { '0': 'disabled', '1': 'active' }[String(status)] ?? String(status);
}
