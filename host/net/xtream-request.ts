import type { XtreamRequest } from '../../common/portals/portal-requests.ts';
import { VLC_USER_AGENT } from '../../common/portals/stalker-box.ts';
import { askPortal } from './portal-request.ts';
import type { PortalOptions } from './portal-request.ts';
import { RequestFailure } from './request-failure.ts';

/** The server's answer, in JSON as it came. */
export async function requestXtream(
  { url, params, macAddress, userAgent }: Pick<XtreamRequest, 'url' | 'params' | 'macAddress' | 'userAgent'>,
  options: PortalOptions,
): Promise<Uint8Array> {
  const target = new URL(url);
  target.pathname = `${target.pathname.replace(/\/+$/, '')}/player_api.php`;
  const headers = {
    'User-Agent': userAgent || VLC_USER_AGENT,
    ...(macAddress && { Cookie: `mac=${macAddress}` }),
  };
  const { bytes, isJson } = await askPortal(target, params, headers, options);
  if (!isJson) throw new RequestFailure('unreadable', `${target.host} did not answer with valid data`);
  return bytes;
}
