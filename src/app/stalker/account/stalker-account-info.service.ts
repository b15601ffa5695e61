import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { DataService } from '~/core/data/data.service';
import { healthFromAccountStatus, HealthEvidenceService } from '~/core/health/source-health';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import { answerData, membersOf } from '../protocol/portal-answer';
import { stalkerProfileParams } from '../protocol/stalker-auth-api';
import { stalkerDeviceOf } from '../protocol/stalker-device';
import { sendStalkerPortalRequest } from '../protocol/stalker-request';
import { StalkerSession } from '../session/stalker-session';
import { readStalkerAccount, type StalkerAccountInfo } from './stalker-account-record';

const MAIN_INFO = { type: 'account_info', action: 'get_main_info', JsHttpRequest: '1-xml' };

/** Asks a portal about the account, in the session that runs. */
@Injectable({ providedIn: 'root' })
export class StalkerAccountInfoService {
  private readonly evidence = inject(HealthEvidenceService);
  private readonly repair = inject(StalkerPortalRepair);
  private readonly deps = {
    dataService: inject(DataService),
    stalkerSession: inject(StalkerSession),
    portalRepair: this.repair,
  };

  /** Null where the portal tells nothing. What it tells counts as a check of the source. */
  async fetchAccountInfo(playlist: PlaylistMeta): Promise<StalkerAccountInfo | null> {
    const account = await this.loadAccountInfo(playlist);
    if (account) {
      const status = { 0: 'disabled', 1: 'active' }[account.status ?? -1];
      this.evidence.results.next({
        playlist,
        result: healthFromAccountStatus(status, account.expireDate, true),
      });
    }
    return account;
  }

  async loadAccountInfo(playlist: PlaylistMeta): Promise<StalkerAccountInfo | null> {
    if (!isStalkerPlaylist(playlist)) return null;
    const params = await this.paramsFor(playlist);
    const answer = await sendStalkerPortalRequest(this.deps, playlist, params);
    const data = answerData(answer);
    const inner = membersOf(data['account_info']);
    const account = readStalkerAccount(params === MAIN_INFO ? { ...data, ...inner } : inner);
    // A portal that was found elsewhere meanwhile may want to be asked otherwise.
    const isAnswered = (await this.paramsFor(playlist))['action'] === params['action'];
    return isAnswered || account ? account : this.loadAccountInfo(playlist);
  }

  /** Full portals describe the account with the profile. */
  private async paramsFor(playlist: PlaylistMeta): Promise<Record<string, string>> {
    await this.repair.waitForPendingRepair(playlist._id);
    const current = this.repair.applyOverride(playlist);
    return isFullStalkerPortal(current) ? stalkerProfileParams(stalkerDeviceOf(current), '') : MAIN_INFO;
  }
}
