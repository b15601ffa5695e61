import type { PlaylistMeta } from '~common/playlists/playlist';
import { type DataService, STALKER_REQUEST } from '~/core/data/data.service';
import { isFullStalkerPortal, stalkerAuthFailureBody } from '~/core/portals/stalker-portal';
import { isStalkerAuthorizationFailure, StalkerPortalError } from '../protocol/stalker-errors';
import type { StalkerAccess, StalkerTokenCache } from './stalker-token-cache';

interface RequestClientDeps {
  dataService: DataService;
  tokens: StalkerTokenCache;
  ensureToken: (playlist: PlaylistMeta, options: { silent?: boolean }) => Promise<StalkerAccess>;
  /** Throws when the source has changed since it was asked. */
  assertCurrent: (playlist: PlaylistMeta) => void;
}

export interface AuthorizedRequestOptions {
  /** Ask once more with a new token when the portal refuses the old one. */
  retry: boolean;
  /** Nobody waits for the answer, so no failure is shown. */
  silent?: boolean;
}

/** Sends requests with the session's token, and gives up a token that the portal refuses. */
export class StalkerRequestClient {
  constructor(private readonly deps: RequestClientDeps) {}

  async request(
    playlist: PlaylistMeta,
    params: Record<string, string>,
    { retry, silent }: AuthorizedRequestOptions,
  ): Promise<unknown> {
    const { dataService, tokens, ensureToken, assertCurrent } = this.deps;
    const { token, serialNumber } = await ensureToken(playlist, { silent });
    const { portalUrl: url = '', macAddress = '' } = playlist;
    let failure: unknown;
    try {
      const answer = await dataService.sendIpcEvent(STALKER_REQUEST, {
        url,
        macAddress,
        params,
        ...(token && { token }),
        ...(serialNumber && { serialNumber }),
        ...(silent && { silent }),
      });
      assertCurrent(playlist);
      if (!isStalkerAuthorizationFailure(answer)) return answer;
      failure = new StalkerPortalError('auth-failed', stalkerAuthFailureBody(answer));
    } catch (error) {
      if (!isStalkerAuthorizationFailure(error)) throw error;
      failure = error;
    }
    tokens.retireFailed(playlist._id, token);
    if (retry && isFullStalkerPortal(playlist)) {
      return this.request(playlist, params, { retry: false, silent });
    }
    throw failure;
  }
}
