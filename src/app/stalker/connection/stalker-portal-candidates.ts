import { isStalkerAuthFailure } from '~/core/portals/stalker-portal';
import { answerData, membersOf } from '../protocol/portal-answer';

/** The endpoints to try for an address as people write it; none for a text that is no address. */
export function buildStalkerPortalCandidates(enteredAddress: string): string[] {
  const entered = enteredAddress.trim();
  if (!URL.canParse(entered)) return [];
  const path = new URL(entered).pathname.replace(/\/+$/, '');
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

export type StalkerProbeVerdict = 'data' | 'auth-required' | 'not-a-portal';

/** Reads the answer to a request for channel groups without a login. */
export function classifyStalkerProbe(answer: unknown): StalkerProbeVerdict {
  if (isStalkerAuthFailure(answer)) return 'auth-required';
  const { data, error } = answerData(answer);
  const isList = Array.isArray(membersOf(answer)['js']) || (Array.isArray(data) && error === undefined);
  return isList ? 'data' : 'not-a-portal';
}
