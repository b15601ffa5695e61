import { Injectable } from '@angular/core';
import type { Playlist } from '~common/playlists/playlist';
import {
  isConnectivityGuardSkip,
  type StalkerRequest,
  type XtreamAnswer,
  type XtreamRequest,
} from '~common/portals/portal-requests';
import { CONNECTIVITY_GUARD_RESET_TIMEOUT_MS, getBackendUrl } from '~/core/environment';
import { requestParsedPlaylist } from '../storage/parsed-playlist-request';
import { HostDataService } from './host-data.service';

/** What the backend answers: the portal's JSON as `payload`, or why there is none. */
type BackendAnswer = XtreamAnswer & { targetId?: string; reset?: boolean };

class BackendError extends Error {
  override readonly name = 'BackendError';

  constructor(
    message: string,
    readonly status?: number,
  ) {
    super(message);
  }
}

/** Answers the requests of the web version through its backend: a browser may not ask portals itself. */
@Injectable({ providedIn: 'root' })
export class PwaService extends HostDataService {
  private readonly backendUrl = getBackendUrl();
  /** Under which the backend knows a server or portal, by its address. */
  private readonly targetIds = new Map<string, Promise<string>>();

  override fetchPlaylistFromUrl(url: string, userAgent?: string): Promise<Playlist> {
    return requestParsedPlaylist(this.backendUrl, { url, userAgent });
  }

  protected override async askXtream({ url, params, connectionTest }: XtreamRequest): Promise<XtreamAnswer> {
    const { response, body } = await this.get('/xtream', {
      targetId: await this.targetIdOf(url),
      ...params,
      ...(connectionTest && { connectionTest: 'true' }),
    });
    if ('payload' in body || (connectionTest && response.ok)) return body;
    throw new BackendError(body.message ?? response.statusText, body.status ?? response.status);
  }

  protected override async askStalker(request: StalkerRequest): Promise<unknown> {
    const { params, macAddress, serialNumber, skipConnectionGuard } = request;
    const token = request.token ?? params['token'];
    const { response, body } = await this.get('/stalker', {
      targetId: await this.targetIdOf(request.url),
      ...params,
      macAddress,
      ...(token && { token }),
      ...(serialNumber && { serialNumber }),
      ...(skipConnectionGuard && { skipConnectionGuard: 'true' }),
    });
    const { message, status } = body;
    // Only an error of the portal itself has a status: a search for the portal then goes on elsewhere.
    if (!response.ok) {
      throw new BackendError(message || `Error: ${response.statusText} (Status: ${response.status})`);
    }
    if ('payload' in body) return body.payload;
    if (isConnectivityGuardSkip(message)) throw new BackendError(message ?? '');
    if (typeof status === 'number') throw new BackendError(`HTTP Error ${status}: ${message}`, status);
    return undefined;
  }

  protected override async resetConnectivityGuard(url: string): Promise<{ reset: boolean }> {
    if (!url) return { reset: false };
    try {
      const signal = AbortSignal.timeout(CONNECTIVITY_GUARD_RESET_TIMEOUT_MS);
      const { response, body } = await this.post('/connectivity-guard/reset', { url }, signal);
      return { reset: response.ok && body.reset === true };
    } catch {
      return { reset: false };
    }
  }

  private targetIdOf(url: string): Promise<string> {
    let targetId = this.targetIds.get(url);
    if (!targetId) {
      targetId = this.requestTargetId(url);
      this.targetIds.set(url, targetId);
      targetId.catch(() => this.targetIds.delete(url));
    }
    return targetId;
  }

  private async requestTargetId(url: string): Promise<string> {
    const { response, body } = await this.post('/provider-targets', { url });
    if (response.ok && body.targetId) return body.targetId;
    throw new BackendError(body.message ?? response.statusText, response.status);
  }

  private get(
    path: string,
    query: Record<string, string>,
  ): Promise<{ response: Response; body: BackendAnswer }> {
    return this.ask(`${path}?${new URLSearchParams(query)}`);
  }

  private post(
    path: string,
    body: { url: string },
    signal?: AbortSignal,
  ): Promise<{ response: Response; body: BackendAnswer }> {
    const headers = { 'Content-Type': 'application/json' };
    return this.ask(path, { method: 'POST', headers, body: JSON.stringify(body), signal });
  }

  /** An error page of something in between counts as an answer without content. */
  private async ask(path: string, init?: RequestInit): Promise<{ response: Response; body: BackendAnswer }> {
    const response = await fetch(this.backendUrl + path, init);
    const body: unknown = await response.json().catch(() => undefined);
    return { response, body: typeof body === 'object' && body ? body : {} };
  }
}
