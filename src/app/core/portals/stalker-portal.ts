import type { PlaylistMeta } from '~common/playlists/playlist';
import { isConnectivityGuardSkip } from '~common/portals/portal-requests';

/** Full portals have a login of their own; simple ones know only the MAC address. */
function isFullStalkerPortalUrl(url: string): boolean {
  return url.includes('/stalker_portal') || url.includes('/server/load.php');
}

export function isFullStalkerPortal(
  source: Pick<PlaylistMeta, 'isFullStalkerPortal' | 'portalUrl' | 'url'>,
): boolean {
  return source.isFullStalkerPortal ?? isFullStalkerPortalUrl(source.portalUrl || source.url || '');
}

/** Whether a portal's login may go along to the other address: the same host, and never from https to http. */
export function isSameHostUrl(base: string | null | undefined, other: string | null | undefined): boolean {
  if (!base || !other || !URL.canParse(base) || !URL.canParse(other)) return false;
  const [from, to] = [new URL(base), new URL(other)];
  const hostOf = (url: URL): string => url.hostname.toLowerCase().replace(/\.$/, '');
  return (
    (to.protocol === 'https:' || (to.protocol === 'http:' && from.protocol !== 'https:')) &&
    hostOf(from) === hostOf(to)
  );
}

// What portals send in place of data when they refuse.
const REFUSAL_BODIES: readonly [RegExp, string][] = [
  [/^authorization failed[.!]*(?:\s*\d+)?$/i, 'Authorization failed.'],
  [/^access denied[.!]*$/i, 'Access denied.'],
  [/^unauthorized request[.!]*$/i, 'Unauthorized request.'],
];
const REFUSAL_PHRASES =
  /authorization failed|access denied|unauthorized request|auth failed|invalid token|\b(?:unauthorized|authorization)\b/i;

/** The refusal that is the whole answer, in its usual spelling. */
export function stalkerAuthFailureBody(answer: unknown): string | undefined {
  for (const candidate of [memberOf(answer, 'stalkerAuthFailure'), answer, memberOf(answer, 'js')]) {
    if (typeof candidate !== 'string' || candidate.length > 64) continue;
    const refusal = REFUSAL_BODIES.find(([pattern]) => pattern.test(candidate.trim()));
    if (refusal) return refusal[1];
  }
  return undefined;
}

/** Whether a portal's answer refuses the login. */
export function isStalkerAuthFailure(answer: unknown): boolean {
  const js = memberOf(answer, 'js');
  return (
    stalkerAuthFailureBody(answer) !== undefined ||
    [answer, js, memberOf(js, 'error'), memberOf(js, 'msg')].some(containsRefusal)
  );
}

/** Whether an error message tells of a refused login. */
export function isStalkerAuthFailureText(message: unknown): boolean {
  return containsRefusal(message) && !isConnectivityGuardSkip(message);
}

function containsRefusal(value: unknown): boolean {
  const text = typeof value === 'string' ? value.trim() : '';
  return text.length <= 200 && REFUSAL_PHRASES.test(text);
}

function memberOf(value: unknown, name: string): unknown {
  return typeof value === 'object' && value !== null ? (value as Record<string, unknown>)[name] : undefined;
}
