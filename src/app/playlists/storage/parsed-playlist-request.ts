import type { Playlist } from '~common/playlists/playlist';
import { fetchFromBackend } from '~/core/portals/provider-reach';

// No Angular here: pages and workers share this file.

/** Why a list could not be read, with the HTTP status and the provider's error code where there are any. */
export class PlaylistRequestError extends Error {
  override readonly name = 'PlaylistRequestError';

  constructor(
    message: string,
    readonly status?: number,
    readonly code?: string,
  ) {
    super(message);
  }
}

/** Lets the web backend fetch an M3U list and read it into a record, which is stored nowhere. */
export async function requestParsedPlaylist(
  backendUrl: string,
  { url, userAgent }: { url: string; userAgent?: string },
): Promise<Playlist> {
  const query = new URLSearchParams({ url, ...(userAgent && { userAgent }) });
  const response = await fetchFromBackend(`${backendUrl}/parse?${query}`);
  const body = await response.json().catch(() => undefined);
  if (response.ok && body?.playlist) return body;
  const { message = response.statusText, code } = body ?? {};
  throw new PlaylistRequestError(message, response.ok ? 502 : response.status, code);
}
