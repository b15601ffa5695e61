import { inject, Injectable } from '@angular/core';
import type { DownloadItem } from '~common/downloads/download';
import { DataService } from '~/core/data/data.service';
import { PlaylistsService } from '~/playlists/records/playlists.service';
import { AccountConnections } from '~/playlists/xtream/account-connections.service';
import { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import { StalkerSession } from '../session/stalker-session';
import type { StalkerLinkFlags } from './stalker-command-url';
import { resolveStalkerLink } from './stalker-links';
import type { StalkerRequestDeps } from './stalker-request';
import { buildStalkerStreamHeaders } from './stalker-stream-headers';

/** New addresses for what was opened or downloaded before, from portals that need not be open. */
@Injectable({ providedIn: 'root' })
export class StalkerFreshLinks {
  private readonly playlists = inject(PlaylistsService);
  private readonly session = inject(StalkerSession);
  private readonly deps: StalkerRequestDeps = {
    dataService: inject(DataService),
    stalkerSession: this.session,
    portalRepair: inject(StalkerPortalRepair),
    connections: inject(AccountConnections),
  };

  /** With what its server wants to be sent. Rejects when the portal gives none. */
  async find({
    playlistId,
    portalItem,
    portalLink,
  }: Pick<DownloadItem, 'playlistId' | 'portalItem' | 'portalLink'>): Promise<{
    url: string;
    headers: Record<string, string>;
  }> {
    const playlist = await this.playlists.getPlaylist(playlistId, { raw: false });
    if (!playlist || !portalLink) throw new Error('nothing_to_play');
    const linkFlags = portalItem as StalkerLinkFlags | undefined;
    const url = await resolveStalkerLink(this.deps, {
      playlist,
      selectedContentType: portalLink.type ?? 'vod',
      linkFlags,
      ...portalLink,
    });
    return {
      url,
      headers: buildStalkerStreamHeaders(playlist, this.session.getCachedToken(playlistId), url),
    };
  }
}
