import type { Router } from '@angular/router';

/** The address without query and fragment. */
export function stripQueryAndHash(address: string): string {
  return address.split(/[?#]/, 1)[0];
}

/** Empty also for a parameter that is there more than once. */
export function readQueryParam(router: Router, address: string, key: string): string {
  const value: unknown = router.parseUrl(address).queryParams[key];
  return typeof value === 'string' ? value : '';
}

/** Writes the search text into the address. Tells whether it had to. */
export function syncSearchQueryParam(router: Router, address: string, query: string): boolean {
  const q = query.trim();
  if (q === readQueryParam(router, address, 'q')) return false;
  rewriteQuery(router, address, { q: q || undefined });
  return true;
}

/** Makes the page at the address start anew. */
export function reloadWithRefreshParam(router: Router, address: string): void {
  rewriteQuery(router, address, { refresh: `${Date.now()}` });
}

/** Stays in the same entry of the history, with its state: pages keep their way back in it. */
function rewriteQuery(router: Router, address: string, params: Record<string, string | undefined>): void {
  const target = router.parseUrl(address);
  const entries = Object.entries({ ...target.queryParams, ...params });
  target.queryParams = Object.fromEntries(entries.filter(([, value]) => value !== undefined));
  target.fragment = null;
  void router.navigateByUrl(target, { replaceUrl: true, state: history.state as Record<string, unknown> });
}
