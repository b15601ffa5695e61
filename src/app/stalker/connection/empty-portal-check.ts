import { inject, Injectable } from '@angular/core';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf } from '~common/portals/fields';
import { DataService } from '~/core/data/data.service';
import { StalkerAccountInfoService } from '../account/stalker-account-info.service';
import { StalkerPortalError } from '../protocol/stalker-errors';
import { sendStalkerPortalRequest } from '../protocol/stalker-request';
import { StalkerSession } from '../session/stalker-session';
import { StalkerPortalRepair } from './stalker-portal-repair';

const GROUPS = [
  { type: 'itv', action: 'get_genres' },
  { type: 'vod', action: 'get_categories' },
];

/** Many portals give empty lists to a box that may see nothing, in place of a refusal. */
@Injectable({ providedIn: 'root' })
export class EmptyPortalCheck {
  private readonly accounts = inject(StalkerAccountInfoService);
  private readonly repair = inject(StalkerPortalRepair);
  private readonly deps = {
    dataService: inject(DataService),
    stalkerSession: inject(StalkerSession),
    portalRepair: this.repair,
  };

  /** Rejects with the reason why a portal has neither channels nor films. True when it was found elsewhere. */
  async examine(playlist: PlaylistMeta): Promise<boolean> {
    for (const params of GROUPS) {
      const { js } = membersOf(await sendStalkerPortalRequest(this.deps, playlist, params));
      if (!Array.isArray(js) || js.length > 0) return false;
    }
    const account = await this.accounts.loadAccountInfo(playlist).catch(() => null);
    if (account?.expireDate && account.expireDate * 1000 <= Date.now())
      throw new StalkerPortalError('expired');
    const current = this.repair.applyOverride(playlist);
    if (await this.repair.repairPortal(current)) return true;
    const refusal = this.repair.refusalOf(current);
    if (refusal) throw refusal;
    return false;
  }
}
