import { inject, Injectable } from '@angular/core';
import { randomUuid } from '~common/identifiers';
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { Playlist, PlaylistMeta, RefreshOutcome } from '~common/playlists/playlist';
import type { StalkerRequest, XtreamAnswer, XtreamRequest } from '~common/portals/portal-requests';
import { askDesktopHost } from '~/core/bridge/bridge-access';
import { followHost } from '~/core/bridge/follow-host';
import type { ExternalPlayerLaunchPayload } from '~/core/data/data.service';
import { SettingsStore } from '~/core/settings/settings.store';
import { EXTERNAL_STREAM_OPENER } from './external-stream-opener';
import { HostDataService } from './host-data.service';

/** Answers the requests of the desktop version through the bridge. */
@Injectable({ providedIn: 'root' })
export class DesktopDataService extends HostDataService {
  private readonly settings = inject(SettingsStore);
  private readonly openExternalStream = inject(EXTERNAL_STREAM_OPENER);

  constructor() {
    super();
    followHost('onPlayerError', ({ player, error, originalError }) => {
      this.logger.error(`${player} error:`, error, originalError);
      this.showError('HOST.PLAYER_ERROR', { player, reason: error }, 7000);
    });
  }

  override fetchPlaylistFromUrl(url: string, userAgent?: string): Promise<Playlist> {
    return askDesktopHost('fetchPlaylistByUrl', { url, userAgent }, this.settings.getTrustOptions());
  }

  protected override askXtream(request: XtreamRequest): Promise<XtreamAnswer> {
    return askDesktopHost('xtreamRequest', { ...request, requestId: this.trace(request) });
  }

  protected override askStalker(request: StalkerRequest): Promise<unknown> {
    return askDesktopHost('stalkerRequest', { ...request, requestId: this.trace(request) });
  }

  protected override async resetConnectivityGuard(url: string): Promise<{ reset: boolean }> {
    return url ? askDesktopHost('resetHostConnectivityGuard', url) : { reset: false };
  }

  protected override refreshAtStart(
    playlists: PlaylistMeta[],
  ): Promise<{ outcomes: RefreshOutcome[] } | undefined> {
    return this.playlists.refreshAtStart(playlists);
  }

  protected override async openPlayer(
    player: 'mpv' | 'vlc',
    launch: ExternalPlayerLaunchPayload,
  ): Promise<ExternalPlayerSession> {
    const { url, title, thumbnail, referer, origin, contentInfo, startTime, headers, place } = launch;
    try {
      return await this.openExternalStream(player, launch, (freshUrl) =>
        askDesktopHost(
          player === 'mpv' ? 'openInMpv' : 'openInVlc',
          url,
          title ?? '',
          thumbnail ?? '',
          launch['user-agent'],
          referer ?? undefined,
          origin ?? undefined,
          contentInfo,
          startTime,
          headers ?? undefined,
          place,
          freshUrl,
          Boolean(launch.portalLink),
        ),
      );
    } catch (error) {
      const name = player.toUpperCase();
      const reason = error instanceof Error ? error.message : String(error);
      this.showError('HOST.PLAYER_LAUNCH_FAILED', { player: name, reason });
      this.logger.error(`${name} launch error:`, error);
      throw error;
    }
  }

  /** Shows the request in the console of development builds, under the id that the host gets too. */
  private trace({ url, params }: XtreamRequest | StalkerRequest): string {
    const requestId = randomUuid();
    this.logger.debug('Request', requestId, url, params);
    return requestId;
  }
}
