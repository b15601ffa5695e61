import type { PlaylistMeta } from '~common/playlists/playlist';
import { type DataService, STALKER_REQUEST } from '~/core/data/data.service';
import type { Logger } from '~/core/logging/logger';
import { isFullStalkerPortal } from '~/core/portals/stalker-portal';
import type { StalkerPortalRepair } from '../connection/stalker-portal-repair';
import type { StalkerSession } from '../session/stalker-session';

const LISTS = { categories: 'get_categories', content: 'get_ordered_list', link: 'create_link' } as const;

/** What a portal is asked with for each kind of content. */
export const STALKER_ACTIONS = {
  itv: { ...LISTS, categories: 'get_genres' },
  vod: LISTS,
  series: LISTS,
  radio: LISTS,
} as const;

export type StalkerContentType = keyof typeof STALKER_ACTIONS;

export interface StalkerRequestDeps {
  dataService: DataService;
  stalkerSession: Pick<StalkerSession, 'ensureToken' | 'makeAuthenticatedRequest'>;
  /** Without it a wrong address stays wrong. */
  portalRepair?: Pick<
    StalkerPortalRepair,
    'applyOverride' | 'repairPortal' | 'shouldAttemptRepair' | 'waitForPendingRepair'
  >;
}

/** Asks a portal. When its stored address proves wrong, looks for the right one and asks there, once. */
export async function sendStalkerPortalRequest(
  deps: StalkerRequestDeps,
  playlist: PlaylistMeta,
  params: Record<string, string>,
): Promise<unknown> {
  const { portalRepair } = deps;
  if (!portalRepair) return send(deps, playlist, params);

  await portalRepair.waitForPendingRepair(playlist._id);
  const current = portalRepair.applyOverride(playlist);
  const first = await send(deps, current, params).then(
    (answer) => ({ answer }),
    (error: unknown) => ({ error }),
  );
  const evidence = 'error' in first ? first.error : first.answer;
  if (portalRepair.shouldAttemptRepair(current, evidence)) {
    const repaired = await portalRepair.repairPortal(current);
    if (repaired) return send(deps, repaired, params);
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
): Promise<unknown> {
  if (isFullStalkerPortal(playlist)) return stalkerSession.makeAuthenticatedRequest(playlist, params);

  // A simple portal has no token. The session only tells whether the connection is still the one stored.
  await stalkerSession.ensureToken(playlist);
  const { portalUrl = '', macAddress = '' } = playlist;
  const answer = await dataService.sendIpcEvent(STALKER_REQUEST, { url: portalUrl, macAddress, params });
  await stalkerSession.ensureToken(playlist);
  return answer;
}
