import type { PlaylistMeta } from '~common/playlists/playlist';
import { membersOf } from '~common/portals/fields';
import { type DataService, STALKER_REQUEST } from '~/core/data/data.service';
import type { Logger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import type { AccountStreams } from '~/player/external/account-streams.service';
import type { AccountConnections } from '~/playlists/xtream/account-connections.service';
import type { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import type { StalkerRequestOptions } from '../session/stalker-request-client';
import type { StalkerSession } from '../session/stalker-session';
import { STALE_CONFIGURATION } from '../session/stalker-repair-discoveries';
import { isEmptyAnswer } from './portal-answer';
import { asStalkerPortalError } from './stalker-errors';

const LISTS = { categories: 'get_categories', content: 'get_ordered_list', link: 'create_link' } as const;

/** What a portal is asked with for each kind of content. */
export const STALKER_ACTIONS = {
  itv: { ...LISTS, categories: 'get_genres' },
  vod: LISTS,
  series: LISTS,
  radio: LISTS,
} as const;

/** To these a portal always has something to say. One without a login that says nothing wants one by now. */
const ALWAYS_ANSWERED: ReadonlySet<string> = new Set(['get_genres', 'create_link']);

export type StalkerContentType = keyof typeof STALKER_ACTIONS;

export interface StalkerRequestDeps {
  dataService: DataService;
  stalkerSession: Pick<StalkerSession, 'ensureToken' | 'makeAuthenticatedRequest'>;
  /** Learns whose streams the portal's links are. */
  connections?: Pick<AccountConnections, 'notePortal' | 'streamOfPortal'>;
  /** Without it nobody waits until the portal has forgotten the stream before. */
  streams?: Pick<AccountStreams, 'beginAddress'>;
  /** Without it a wrong address stays wrong. */
  portalRepair?: Pick<
    StalkerPortalRepair,
    'applyOverride' | 'refusalOf' | 'repairPortal' | 'shouldAttemptRepair' | 'waitForPendingRepair'
  >;
}

/**
 * Asks a portal. When its stored address proves wrong, looks for the right one and asks there, once. Rejects with the
 * reason when the portal has begun to refuse the box.
 */
export async function sendStalkerPortalRequest(
  deps: StalkerRequestDeps,
  playlist: PlaylistMeta,
  params: Record<string, string>,
  options: StalkerRequestOptions = {},
): Promise<unknown> {
  const { portalRepair } = deps;
  if (!portalRepair) return send(deps, playlist, params, options);

  const askWhereItIs = async () => {
    await portalRepair.waitForPendingRepair(playlist._id);
    const current = portalRepair.applyOverride(playlist);
    return send(deps, current, params, options).then(
      (answer) => ({ current, answer }),
      (error: unknown) => ({ current, error }),
    );
  };
  let first = await askWhereItIs();
  // Another request has begun to look for the portal meanwhile.
  if ('error' in first && membersOf(first.error)['message'] === STALE_CONFIGURATION)
    first = await askWhereItIs();
  const { current } = first;
  const evidence = 'error' in first ? first.error : first.answer;
  const isSilent =
    !('error' in first) &&
    !isFullStalkerPortal(current) &&
    ALWAYS_ANSWERED.has(params['action']) &&
    isEmptyAnswer(first.answer);
  if (isSilent || portalRepair.shouldAttemptRepair(current, evidence)) {
    const repaired = await portalRepair.repairPortal(current);
    if (repaired) return send(deps, repaired, params, options);
    const refusal = portalRepair.refusalOf(current);
    const known = asStalkerPortalError(evidence)?.kind ?? 'auth-failed';
    if (refusal && known === 'auth-failed') throw refusal;
  }
  if ('error' in first) throw first.error;
  return first.answer;
}

/** Whether the portal can be asked now. Logs why not. */
export async function ensureStalkerSession(
  { stalkerSession, portalRepair }: StalkerRequestDeps,
  playlist: PlaylistMeta | undefined,
  logger?: Logger,
): Promise<boolean> {
  if (!playlist) return false;
  try {
    await portalRepair?.waitForPendingRepair(playlist._id);
    const current = portalRepair?.applyOverride(playlist) ?? playlist;
    const { token } = await stalkerSession.ensureToken(current);
    return token !== null || !isFullStalkerPortal(current);
  } catch (error) {
    logger?.warn('Could not establish the Stalker session', error);
    return false;
  }
}

async function send(
  { dataService, stalkerSession }: StalkerRequestDeps,
  playlist: PlaylistMeta,
  params: Record<string, string>,
  options: StalkerRequestOptions,
): Promise<unknown> {
  if (isFullStalkerPortal(playlist)) {
    return stalkerSession.makeAuthenticatedRequest(playlist, params, options);
  }

  // A simple portal has no token. The session only tells whether the connection is still the one stored.
  await stalkerSession.ensureToken(playlist);
  const { portalUrl = '', macAddress = '' } = playlist;
  const request = { url: portalUrl, macAddress, params, ...options };
  const answer = await dataService.sendIpcEvent(STALKER_REQUEST, request);
  await stalkerSession.ensureToken(playlist);
  return answer;
}
