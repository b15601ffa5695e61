import type { ResolvedPlayback } from '~common/playback-records';
import type { PlaylistMeta } from '~common/playlists/playlist';
import { buildStalkerBoxHeaders, MAG250_USER_AGENT } from '~common/portals/stalker-box';
import { isSameHostUrl } from '~/core/portals/stalker-portal';

/** Other hosts learn that it is a box, since some let in nobody else, and not which one. */
const FOREIGN_HEADERS = {
  'User-Agent': MAG250_USER_AGENT,
  Accept: '*/*',
  Connection: 'keep-alive',
  'Icy-MetaData': '1',
};

export function buildStalkerStreamHeaders(
  playlist: PlaylistMeta,
  token: string | null | undefined,
  streamUrl: string,
): Record<string, string> {
  const { portalUrl, macAddress, stalkerSerialNumber: serialNumber, userAgent } = playlist;
  if (!macAddress) return {};
  if (isOffOriginStalkerStream(playlist, streamUrl)) {
    return { ...FOREIGN_HEADERS, ...(userAgent?.trim() && { 'User-Agent': userAgent.trim() }) };
  }
  return buildStalkerBoxHeaders({ portalUrl, macAddress, serialNumber, userAgent, token });
}

export function stalkerPortalOrigin({ portalUrl }: PlaylistMeta): string | undefined {
  return portalUrl && URL.canParse(portalUrl) ? new URL(portalUrl).origin : undefined;
}

/** Whether a stream comes from another host than the portal, or over a less safe connection. */
export function isOffOriginStalkerStream({ portalUrl }: PlaylistMeta, streamUrl: string): boolean {
  return Boolean(portalUrl && streamUrl) && !isSameHostUrl(portalUrl, streamUrl);
}

/** All that a player has to send with a stream of the portal. */
export function stalkerStreamRequest(
  playlist: PlaylistMeta,
  token: string | null | undefined,
  streamUrl: string,
): Pick<ResolvedPlayback, 'headers' | 'userAgent' | 'referer' | 'origin'> {
  const headers = buildStalkerStreamHeaders(playlist, token, streamUrl);
  const userAgent = headers['User-Agent'] ?? (playlist.userAgent || MAG250_USER_AGENT);
  if (isOffOriginStalkerStream(playlist, streamUrl)) return { headers, userAgent };
  const portal = stalkerPortalOrigin(playlist);
  return {
    headers,
    userAgent,
    referer: playlist.referrer || portal,
    origin: playlist.origin || portal,
  };
}
