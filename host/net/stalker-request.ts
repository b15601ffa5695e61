import type { StalkerRequest } from '../../common/portals/portal-requests.ts';
import { buildStalkerBoxHeaders } from '../../common/portals/stalker-box.ts';
import type { BoxCookies } from './box-cookies.ts';
import type { RequestLimits } from './guarded-request.ts';
import { askPortal } from './portal-request.ts';
import type { PortalOptions } from './portal-request.ts';
import { RequestFailure } from './request-failure.ts';

/** Of all channels, which portals need a minute to put together. */
const LARGE_LISTS = new Set(['get_all_channels', 'get_epg_info']);

export interface StalkerOptions extends PortalOptions {
  listLimits: RequestLimits;
  cookies: BoxCookies;
}

/**
 * Asks a portal as the set-top box would, and gives its answer in JSON as it came. Portals refuse in plain
 * text, so a text that is no JSON is an answer too.
 */
export async function requestStalker(
  request: StalkerRequest,
  { listLimits, cookies, ...options }: StalkerOptions,
): Promise<Uint8Array> {
  const guard = request.skipConnectionGuard ? undefined : options.guard;
  try {
    const headers = buildStalkerBoxHeaders({ ...request, portalUrl: request.url });
    const Cookie = [headers['Cookie'], cookies.of(request)].filter(Boolean).join('; ');
    const isList = LARGE_LISTS.has(request.params['action']);
    const answer = await askPortal(
      new URL(request.url),
      request.params,
      { ...headers, Cookie },
      {
        ...options,
        guard,
        staysOnHost: true,
        ...(isList && { isSlow: true, limits: listLimits }),
      },
    );
    const { json, beginning } = answer;
    cookies.keep(request, answer.cookies);
    return json ?? new TextEncoder().encode(JSON.stringify(new TextDecoder().decode(beginning)));
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.kind !== 'timeout') throw error;
    throw new RequestFailure('timeout', 'The portal request timed out', error);
  }
}
