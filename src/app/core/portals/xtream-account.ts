import type { XtreamPortalStatus } from '~common/portals/xtream-answers';
import { toTrimmedString } from '~common/text/loose-values';

/**
 * The address of an Xtream server in its one form, also from the address of a list or an interface on it.
 * Throws when it cannot be such a server.
 */
export function normalizeXtreamServerUrl(text: string): string {
  const trimmed = text.trim();
  if (trimmed === '') throw new Error('Xtream URL is required');
  const url = new URL(trimmed);
  if (!/^https?:$/.test(url.protocol)) throw new Error('Only http and https Xtream URLs are supported');
  if (url.username || url.password) throw new Error('URL credentials are not supported');
  const path = url.pathname.replace(/\/+$/, '').replace(/\/+(?:get|player_api|panel_api)\.php$/i, '');
  return url.origin + path;
}

/** The same server over plain http; null when it is that already. */
export function xtreamHttpFallbackUrl(serverUrl: string): string | null {
  const url = normalizeXtreamServerUrl(serverUrl);
  return url.startsWith('https:') ? normalizeXtreamServerUrl(url.replace('https:', 'http:')) : null;
}

/** When the account ends, in epoch seconds. */
export function xtreamExpirySeconds(answer: unknown): number | null {
  const expiry = Number(toTrimmedString(userInfoOf(answer)?.['exp_date']));
  return Number.isFinite(expiry) && expiry > 0 ? expiry : null;
}

/** The state of an account as its server answers it. */
export function xtreamAccountStatus(answer: unknown, now = Date.now()): XtreamPortalStatus {
  const user = userInfoOf(answer);
  if (!user) return 'unavailable';
  const auth = toTrimmedString(user['auth']);
  if (auth === 'false' || auth === '0') return 'inactive';

  const status = toTrimmedString(user['status']).toLowerCase();
  if (status === 'expired') return 'expired';
  if (status === '' && auth !== 'true' && auth !== '1') return 'unavailable';
  if (status !== '' && status !== 'active') return 'inactive';

  const expiry = xtreamExpirySeconds(answer);
  return expiry !== null && expiry * 1000 < now ? 'expired' : 'active';
}

function userInfoOf(answer: unknown): Record<string, unknown> | undefined {
  const user = (answer as { user_info?: unknown } | null | undefined)?.user_info;
  return typeof user === 'object' && user !== null ? (user as Record<string, unknown>) : undefined;
}
