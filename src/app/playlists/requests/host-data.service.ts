import { inject } from '@angular/core';
import type { ExternalPlayerSession } from '~common/players/player-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import type { StalkerRequest, XtreamAnswer, XtreamRequest } from '~common/portals/portal-requests';
import {
  AUTO_UPDATE,
  CONNECTIVITY_GUARD_RESET,
  type DataRequestHandlers,
  type DataRequests,
  type DataRequestType,
  DataService,
  ERROR,
  type ExternalPlayerLaunchPayload,
  OPEN_MPV_PLAYER,
  OPEN_VLC_PLAYER,
  PLAYLIST_PARSE_PLAYLIST_BY_URL,
  PLAYLIST_UPDATE,
  STALKER_REQUEST,
  XTREAM_REQUEST,
  XTREAM_RESPONSE,
} from '~/core/data/data.service';
import { NoticesService } from '~/core/dialogs/notices.service';
import { createLogger } from '~/core/logging/logger';
import { isProviderUnreachable } from '~/core/portals/provider-reach';
import { PlaylistRequests } from './playlist-requests';
import { PortalGates } from './portal-gate';
import { readXtreamFailure } from './xtream-failure';

type Answer<Type extends DataRequestType> = Promise<DataRequests[Type]['answer']>;

/** What both versions do alike with the requests of the pages; they differ in the way to the host. */
export abstract class HostDataService extends DataService {
  protected readonly logger = createLogger('DataService');
  protected readonly notices = inject(NoticesService);
  protected readonly playlists = inject(PlaylistRequests);
  private readonly portalGates = new PortalGates();

  private readonly handlers: DataRequestHandlers = {
    [XTREAM_REQUEST]: (request) => this.requestXtream(request),
    [STALKER_REQUEST]: (request) => this.requestStalker(request),
    [CONNECTIVITY_GUARD_RESET]: ({ url }) => this.resetConnectivityGuard(url),
    [PLAYLIST_PARSE_PLAYLIST_BY_URL]: (list) =>
      this.playlists.add(list, (url, userAgent) => this.fetchPlaylistFromUrl(url, userAgent)),
    [PLAYLIST_UPDATE]: ({ id, ...playlist }) => this.playlists.refresh({ _id: id, ...playlist }),
    [AUTO_UPDATE]: async (playlists) => this.refreshAtStart?.(playlists),
    [OPEN_MPV_PLAYER]: async (launch) => this.openPlayer?.('mpv', launch),
    [OPEN_VLC_PLAYER]: async (launch) => this.openPlayer?.('vlc', launch),
  };

  override async sendIpcEvent<Type extends DataRequestType>(
    type: Type,
    payload: DataRequests[Type]['payload'],
  ): Answer<Type> {
    return this.handlers[type](payload);
  }

  /** Rejects when there is no answer of the server; a connection test may say why instead. */
  protected abstract askXtream(request: XtreamRequest): Promise<XtreamAnswer>;

  protected abstract askStalker(request: StalkerRequest): Promise<unknown>;

  protected abstract resetConnectivityGuard(url: string): Answer<typeof CONNECTIVITY_GUARD_RESET>;

  // Only the desktop host does these.

  protected refreshAtStart?(playlists: PlaylistMeta[]): Answer<typeof AUTO_UPDATE>;

  protected openPlayer?(
    player: 'mpv' | 'vlc',
    launch: ExternalPlayerLaunchPayload,
  ): Promise<ExternalPlayerSession>;

  private async requestXtream(request: XtreamRequest): Answer<typeof XTREAM_REQUEST> {
    const { action } = request.params;
    try {
      const answer = await this.askXtream(request);
      if (request.connectionTest || request.probe) return answer;
      return { type: XTREAM_RESPONSE, payload: answer.payload, action };
    } catch (error) {
      if (request.probe) throw error;
      const { isBackground, ...failure } = readXtreamFailure(error, request);
      if (isBackground) this.logger.debug(`Background Xtream action failed (${action}):`, error);
      else this.showError('HOST.XTREAM_FAILED', { reason: failure.message });
      const kind = isProviderUnreachable(error) ? 'connection' : 'unknown';
      const connectionFailure = { kind, canTryHttp: false } as const;
      return { type: ERROR, ...failure, ...(request.connectionTest && { connectionFailure }) };
    }
  }

  private async requestStalker({
    background,
    ...request
  }: DataRequests[typeof STALKER_REQUEST]['payload']): Answer<typeof STALKER_REQUEST> {
    await this.portalGates.of(request).enter(background);
    try {
      return await this.askStalker(request);
    } catch (error) {
      this.logger.debug('Stalker request error:', error);
      throw error;
    }
  }

  protected showError(key: string, params: { reason: string; player?: string }, duration = 5000): void {
    this.notices.show(key, { params, action: 'CLOSE', duration, error: true });
  }
}
