import { expect, it } from 'vitest';
import { buildStalkerPortalCandidates } from './stalker-portal-candidates';

it.each([
  ['/c/?x=1#y', ['/portal.php', '/server/load.php', '/stalker_portal/server/load.php']],
  ['/c/index.html', ['/portal.php', '/server/load.php', '/stalker_portal/server/load.php']],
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
