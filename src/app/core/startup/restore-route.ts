/** Names the page to open at the start. */
const RESTORE_ROUTE_PARAM = 'restoreRoute';

/**
 * The address to go on with when one names a page to restore, else null. Only pages of the program are restored;
 * otherwise just the parameter goes.
 */
export function resolveRestoreRoute(address: string, baseAddress: string): string | null {
  if (!URL.canParse(address) || !URL.canParse(baseAddress)) return null;
  const current = new URL(address);
  const route = current.searchParams.get(RESTORE_ROUTE_PARAM);
  if (route === null) return null;
  const program = new URL('.', baseAddress);
  if (URL.canParse(route, program)) {
    const target = new URL(route, program);
    if (isPageOf(program, target)) return target.href;
  }
  current.searchParams.delete(RESTORE_ROUTE_PARAM);
  return current.href;
}

function isPageOf(program: URL, target: URL): boolean {
  return (
    target.protocol === program.protocol &&
    target.host === program.host &&
    // The browser refuses to go on with other credentials.
    target.username === program.username &&
    target.password === program.password &&
    target.pathname.startsWith(program.pathname) &&
    target.pathname !== program.pathname
  );
}
