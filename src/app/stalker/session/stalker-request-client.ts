import type { PlaylistMeta } from '~common/playlists/playlist';
import { type DataService, STALKER_REQUEST } from '~/core/data/data.service';
import { stalkerAuthFailureBody } from '~/core/portals/stalker-portal';
import { isEmptyAnswer } from '../protocol/portal-answer';
import { isStalkerAuthorizationFailure, StalkerPortalError } from '../protocol/stalker-errors';
import type { StalkerAccess, StalkerTokenCache } from './stalker-token-cache';

export interface StalkerRequestOptions {
  /** Nobody waits for the answer: the request lets those of the user pass. */
  background?: boolean;
}

interface RequestClientDeps {
  dataService: DataService;
  tokens: StalkerTokenCache;
  ensureToken: (playlist: PlaylistMeta, options: StalkerRequestOptions) => Promise<StalkerAccess>;
  /** Reads the profile of the box in its running session. */
  readProfile: (playlist: PlaylistMeta, token: string) => Promise<unknown>;
  /** Throws when the source has changed since it was asked. */
  assertCurrent: (playlist: PlaylistMeta) => void;
}

type Params = Record<string, string>;

/** After this time a session is looked at again. */
const CHECK_LASTS_MS = 5000;

/** Sends requests with the session's token, and once more with a new one when the portal refuses the old one. */
export class StalkerRequestClient {
  private lastCheck?: { token: string; time: number; isAlive: Promise<boolean> };

  constructor(private readonly deps: RequestClientDeps) {}

  async request(playlist: PlaylistMeta, params: Params, options: StalkerRequestOptions): Promise<unknown> {
    const { tokens } = this.deps;
    const { _id: id } = playlist;
    const first = await this.send(playlist, params, options);
    const isOver = first.failure !== undefined || !(await this.isContent(playlist, first));
    if (!isOver || !first.token) {
      if (first.failure !== undefined) throw first.failure;
      return first.answer;
    }
    tokens.retireFailed(id, first.token);
    if (tokens.isContested(id)) throw new StalkerPortalError('in-use');

    const second = await this.send(playlist, params, options);
    if (second.failure === undefined) return second.answer;
    tokens.retireFailed(id, second.token);
    throw second.failure;
  }

  /** The answer, or the failure if that is a refusal. Others reject. */
  private async send(
    playlist: PlaylistMeta,
    params: Params,
    { background }: StalkerRequestOptions,
  ): Promise<{ token: string | null; answer?: unknown; failure?: unknown }> {
    const { dataService, tokens, ensureToken, assertCurrent } = this.deps;
    const { token, serialNumber } = await ensureToken(playlist, { background });
    const { portalUrl: url = '', macAddress = '' } = playlist;
    try {
      const answer = await dataService.sendIpcEvent(STALKER_REQUEST, {
        url,
        macAddress,
        params,
        ...(token && { token }),
        ...(serialNumber && { serialNumber }),
        ...(background && { background }),
      });
      assertCurrent(playlist);
      if (isStalkerAuthorizationFailure(answer)) {
        return { token, failure: new StalkerPortalError('auth-failed', stalkerAuthFailureBody(answer)) };
      }
      if (!isEmptyAnswer(answer)) tokens.noteAnswer(playlist._id, token);
      return { token, answer };
    } catch (error) {
      if (!isStalkerAuthorizationFailure(error)) throw error;
      return { token, failure: error };
    }
  }

  /** Whether an answer without content means that there is none, and not that the session has ended. */
  private async isContent(
    playlist: PlaylistMeta,
    { token, answer }: { token: string | null; answer?: unknown },
  ): Promise<boolean> {
    if (!token || !isEmptyAnswer(answer)) return true;
    const { lastCheck } = this;
    if (lastCheck?.token === token && Date.now() - lastCheck.time < CHECK_LASTS_MS) return lastCheck.isAlive;
    const isAlive = this.deps.readProfile(playlist, token).then(
      (profile) => !isEmptyAnswer(profile) && !isStalkerAuthorizationFailure(profile),
      (error: unknown) => !isStalkerAuthorizationFailure(error),
    );
    this.lastCheck = { token, time: Date.now(), isAlive };
    return isAlive;
  }
}
