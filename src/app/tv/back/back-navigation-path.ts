const SOURCE_KINDS = ['playlists', 'stalker', 'xtreams'];

/** The first page of the program; from there Back may end it. */
export type TopPage = '/workspace/dashboard' | '/workspace/sources';

/** The address one level above the given one, or null on the first page. */
export function resolveBackNavigationPath(url: string, top: TopPage): string | null {
  const segments = url
    .split(/[?#]/, 1)[0]
    .split('/')
    .filter((segment) => segment !== '');
  const [root, area, id] = segments;
  if (root !== 'workspace' || area === undefined || `/${segments.join('/')}` === top) return null;

  const parent = segments.slice(0, -1);
  // These have no page of their own: they redirect to the one just left, or nowhere.
  const parentIsNoPage =
    parent.length === 1 ||
    area === 'settings' ||
    parent.at(-1) === 'actor' ||
    (SOURCE_KINDS.includes(area) && parent.length <= 3);
  if (parentIsNoPage) return top;
  if (area === 'downloads' && id === 'recording') return '/workspace/downloads';
  return `/${parent.join('/')}`;
}
