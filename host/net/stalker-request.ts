import type { StalkerRequest } from '../../common/portals/portal-requests.ts';
import { buildStalkerBoxHeaders } from '../../common/portals/stalker-box.ts';
import { askPortal } from './portal-request.ts';
import type { PortalOptions } from './portal-request.ts';
import { RequestFailure } from './request-failure.ts';

const LONGEST_REFUSAL = 1000;

/**
 * Asks a portal as the set-top box would, and gives its answer in JSON as it came. Portals refuse in plain
 * text, so a text that is no JSON is an answer too.
 */
export async function requestStalker(request: StalkerRequest, options: PortalOptions): Promise<Uint8Array> {
  const guard = request.skipConnectionGuard ? undefined : options.guard;
  try {
    const headers = buildStalkerBoxHeaders({ ...request, portalUrl: request.url });
    const { bytes, isJson } = await askPortal(new URL(request.url), request.params, headers, {
      ...options,
      guard,
    });
    if (isJson) return bytes;
    const text = new TextDecoder().decode(bytes).slice(0, LONGEST_REFUSAL);
    return new TextEncoder().encode(JSON.stringify(text));
  } catch (error) {
    if (!(error instanceof RequestFailure) || error.kind !== 'timeout') throw error;
    throw new RequestFailure('timeout', 'The portal request timed out', error);
  }
}
