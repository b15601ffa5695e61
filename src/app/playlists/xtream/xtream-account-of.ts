import type { XtreamCredentials } from '~common/portals/xtream-answers';

/** By what the server of a source is asked; null for a source without an address or login. */
export function xtreamAccountOf(
  source: Partial<XtreamCredentials> | null | undefined,
): XtreamCredentials | null {
  const { serverUrl, username, password, userAgent, serverTimezone } = source ?? {};
  return serverUrl && username && password
    ? { serverUrl, username, password, userAgent, serverTimezone }
    : null;
}
