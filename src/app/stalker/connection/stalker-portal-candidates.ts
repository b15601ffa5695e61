/** The endpoints to try for an address as people write it; none for a text that is no address. */
export function buildStalkerPortalCandidates(enteredAddress: string): string[] {
  const entered = enteredAddress.trim();
  if (!URL.canParse(entered)) return [];
  // People copy the address of the page that boxes show.
  const path = new URL(entered).pathname.replace(/\/[^/]+\.html?$/i, '').replace(/\/+$/, '');
  const isScript = /\.php$/i.test(path);
  const base = isScript
    ? path
        .replace(/\/portal\.php$/i, '')
        .replace(/\/server\/load\.php$/i, '')
        .replace(/\/[^/]+\.php$/i, '')
    : path.replace(/\/c$/i, '');
  const paths = [
    ...(isScript ? [path] : []),
    `${base}/portal.php`,
    `${base}/server/load.php`,
    ...(/\/stalker_portal(?:\/|$)/i.test(base) ? [] : [`${base}/stalker_portal/server/load.php`]),
  ];
  return [...new Set(paths)].map((pathname) => {
    const candidate = new URL(entered);
    candidate.search = '';
    candidate.hash = '';
    candidate.pathname = pathname;
    return candidate.href;
  });
}
