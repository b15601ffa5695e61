import { expect, it } from 'vitest';
import { buildStalkerPortalCandidates, classifyStalkerProbe } from './stalker-portal-candidates';

it.each([
  ['/c/?x=1#y', ['/portal.php', '/server/load.php', '/stalker_portal/server/load.php']],
  ['/stalker_portal/C', ['/stalker_portal/portal.php', '/stalker_portal/server/load.php']],
  ['/stalker_portal/server/load.php', ['/stalker_portal/server/load.php', '/stalker_portal/portal.php']],
  [
    '/mag/index.php',
    ['/mag/index.php', '/mag/portal.php', '/mag/server/load.php', '/mag/stalker_portal/server/load.php'],
  ],
])('looks for the portal of %s at %j', (entered, paths) => {
  const origin = 'https://me:pw@tv.example:88';
  expect(buildStalkerPortalCandidates(` ${origin}${entered} `)).toEqual(paths.map((path) => origin + path));
});

it('has nowhere to look without an address', () => {
  expect(['', ' ', '/c/', 'tv'].flatMap(buildStalkerPortalCandidates)).toEqual([]);
});

it.each([
  [{ js: [] }, 'data'],
  [{ js: { data: [{ id: 1 }] } }, 'data'],
  [{ js: { data: [], error: 'no' } }, 'not-a-portal'],
  ['<!doctype html>', 'not-a-portal'],
  [{ js: false }, 'not-a-portal'],
  ['Authorization failed.', 'auth-required'],
])('takes %j for %s', (answer, verdict) => expect(classifyStalkerProbe(answer)).toBe(verdict));
