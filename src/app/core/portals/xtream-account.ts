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
