/*
 * Fetches the account of a Stalker source and reports what it learns as evidence of the source's
 * health. Depending on the kind of portal, it asks for the profile or the main info first and
 * takes the other if that yields nothing. Which kind it is gets decided only after a pending
 * repair has ended, with the repaired data applied. loadAccountInfo is the bare reading;
 * fetchAccountInfo adds the evidence.
 */
import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { isStalkerPlaylist } from '~common/playlists/playlist-kind';
import { membersOf } from '~common/portals/fields';
import { DataService } from '~/core/data/data.service';
import { healthFromAccountStatus, HealthEvidenceService } from '~/core/health/source-health';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import { answerData } from '../protocol/portal-answer';
import { MAIN_INFO, stalkerProfileParams } from '../protocol/stalker-auth-api';
import { stalkerDeviceOf } from '../protocol/stalker-device';
import { sendStalkerPortalRequest } from '../protocol/stalker-request';
import { StalkerSession } from '../session/stalker-session';
import { readStalkerAccount, type StalkerAccountInfo } from './stalker-account-record';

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
    // An empty answer proves nothing about the source, so no evidence is sent for it.
    if (account) {
      // A missing status becomes -1, which like 7 finds no entry and gives undefined; the expiry
      // date is passed on all the same.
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
    if (await this.isFull(playlist)) {
      // The catch belongs to the main info alone: if that fails after a profile without account
      // data, the result is null. A failing profile request still rejects.
      return (await this.readProfile(playlist)) ?? this.readMainInfo(playlist).catch(() => null);
    }
    // Only a null leads on to the second question; if this request fails, the error goes to the
    // caller.
    const account = await this.readMainInfo(playlist);
    // A portal that was found elsewhere meanwhile may want to be asked otherwise.
    return account ?? ((await this.isFull(playlist)) ? this.readProfile(playlist) : null);
  }

  private async isFull(playlist: PlaylistMeta): Promise<boolean> {
    // Has to come before applyOverride, or the kind would be judged by data that the repair is
    // about to replace.
    await this.repair.waitForPendingRepair(playlist._id);
    return isFullStalkerPortal(this.repair.applyOverride(playlist));
  }

  /** Most full portals describe the account with the profile. */
  private async readProfile(playlist: PlaylistMeta): Promise<StalkerAccountInfo | null> {
    const params = await stalkerProfileParams(stalkerDeviceOf(this.repair.applyOverride(playlist)), '');
    const answer = await sendStalkerPortalRequest(this.deps, playlist, params);
    // Reads only the nested account, so a status of the profile itself isn't mistaken for that of
    // the account.
    return readStalkerAccount(membersOf(answerData(answer)['account_info']));
  }

  private async readMainInfo(playlist: PlaylistMeta): Promise<StalkerAccountInfo | null> {
    const data = answerData(await sendStalkerPortalRequest(this.deps, playlist, MAIN_INFO));
    // Portals put the fields at the top or in account_info. The nested ones are spread last and
    // win: status 1 outside and 0 inside give 0.
    return readStalkerAccount({ ...data, ...membersOf(data['account_info']) });
  }
}
