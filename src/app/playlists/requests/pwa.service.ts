/*
 * Sends what the web version wants to know to its backend and unpacks the answers for
 * HostDataService, whose methods it overrides. Playlists are requested directly at the backend's
 * address, the rest through one BackendClient. A Stalker request first has its portal's address
 * exchanged for a target id; its failures are thrown as BackendError, while a failed reset of the
 * connectivity guard is only reported as not done.
 */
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
import { BackendClient, BackendError } from './backend-client';
import { HostDataService } from './host-data.service';

/** Answers the requests of the web version through its backend: a browser may not ask portals itself. */
@Injectable({ providedIn: 'root' })
export class PwaService extends HostDataService {
  private readonly backendUrl = getBackendUrl();
  private readonly backend = new BackendClient(this.backendUrl);

  override fetchPlaylistFromUrl(url: string, userAgent?: string): Promise<Playlist> {
    return requestParsedPlaylist(this.backendUrl, { url, userAgent });
  }

  protected override askXtream(request: XtreamRequest): Promise<XtreamAnswer> {
    return this.backend.askXtream(request);
  }

  protected override async askStalker(request: StalkerRequest): Promise<unknown> {
    const { params, macAddress, serialNumber, skipConnectionGuard } = request;
    // The token of the request goes before one among its parameters.
    const token = request.token ?? params['token'];
    // The named fields follow `params` and replace entries of the same name. Empty ones are left
    // out of the query.
    const { response, body } = await this.backend.get('/stalker', {
      targetId: await this.backend.targetIdOf(request.url),
      ...params,
      macAddress,
      ...(token && { token }),
      ...(serialNumber && { serialNumber }),
      ...(skipConnectionGuard && { skipConnectionGuard: 'true' }),
    });
    const { message, status, code, host } = body;
    // Only an error of the portal itself has a status: a search for the portal then goes on elsewhere.
    if (!response.ok) {
      // The words of the backend come first; without them the text is made from the HTTP status.
      const text = message || `Error: ${response.statusText} (Status: ${response.status})`;
      throw new BackendError(text, undefined, code, host);
    }
    // Asks whether the field is there, not whether it is filled: null or an empty text is an
    // answer too.
    if ('payload' in body) return body.payload;
    // Comes before the look at the status, so that a skipped connection is never thrown with one.
    if (isConnectivityGuardSkip(message)) throw new BackendError(message ?? '');
    if (typeof status === 'number')
      throw new BackendError(`HTTP Error ${status}: ${message}`, status, code, host);
    return undefined;
  }

  protected override async resetConnectivityGuard(url: string): Promise<{ reset: boolean }> {
    if (!url) return { reset: false };
    try {
      // A reset that takes too long is aborted and ends in the catch, like any other failure to
      // reach the backend.
      const signal = AbortSignal.timeout(CONNECTIVITY_GUARD_RESET_TIMEOUT_MS);
      const { response, body } = await this.backend.post('/connectivity-guard/reset', { url }, signal);
      return { reset: response.ok && body.reset === true };
    } catch {
      return { reset: false };
    }
  }
}
