import { expect, it } from 'vitest';
import { directStalkerStreamUrl, isLoopbackHost, resolveStalkerCmdUrl } from './stalker-command-url';

const PORTAL = 'http://tv.example:88/stalker_portal/server/load.php';

it.each([
  [PORTAL, '', 'ffmpeg HTTP://cdn.example/1.ts', 'HTTP://cdn.example/1.ts'],
  [PORTAL, '', '/ch/1.ts', 'http://tv.example:88/stalker_portal/ch/1.ts'],
  ['http://tv.example/c/', '', 'auto /ch/1.ts', 'http://tv.example/c/ch/1.ts'],
  ['http://tv.example/mag/portal.php', '', '/ch/1.ts', 'http://tv.example/mag/ch/1.ts'],
  ['http://tv.example/cinema/', '', '/ch/1.ts', 'http://tv.example/ch/1.ts'],
  [PORTAL, 'ffrt http://cdn.example/1.ts', '?key=2', 'http://cdn.example/1.ts?key=2'],
  [PORTAL, '/ch/1.ts', '?key=2', 'http://tv.example:88/stalker_portal/ch/1.ts?key=2'],
  [PORTAL, '', 'ffmpeg rtmp://cdn.example/live/1', 'rtmp://cdn.example/live/1'],
  [PORTAL, '', 'ffmpeg udp://@239.0.0.1:1234', 'udp://@239.0.0.1:1234'],
  [PORTAL, '', 'ffrt http://localhost/ch/1_', 'http://tv.example:88/ch/1_'],
  ['http://127.0.0.1:8485/c/', '', 'http://localhost:90/1.ts', 'http://localhost:90/1.ts'],
  [
    PORTAL,
    'ffrt http://localhost/ch/12_',
    'ffmpeg http://cdn.example/live.php?mac=1&stream=&extension=ts',
    'http://cdn.example/live.php?mac=1&stream=12&extension=ts',
  ],
  ['nowhere', '', '/ch/1.ts', '/ch/1.ts'],
  [PORTAL, '', '  ', ''],
])('at %s, %j answered by %j is %j', (portal, requested, returned, address) => {
  expect(resolveStalkerCmdUrl(portal, requested, returned)).toBe(address);
});

it.each([
  [
    { use_http_tmp_link: '0', use_load_balancing: 0 },
    'ffmpeg http://cdn.example/1.ts',
    'http://cdn.example/1.ts',
  ],
  [{ use_http_tmp_link: ' False ' }, 'https://cdn.example/1.ts', 'https://cdn.example/1.ts'],
  [{ use_http_tmp_link: '1', use_load_balancing: '0' }, 'http://cdn.example/1.ts', undefined],
  [{ use_http_tmp_link: null }, 'http://cdn.example/1.ts', undefined],
  [undefined, 'http://cdn.example/1.ts', undefined],
  [{ use_load_balancing: 0 }, '/media/1.mpg', undefined],
  [{ use_load_balancing: 0 }, 'http://', undefined],
  [{ use_load_balancing: 0 }, 'ffrt http://localhost/ch/1_', undefined],
  [{ use_load_balancing: 0 }, 'http://[::ffff:127.0.0.1]/1.ts', undefined],
])('with %j, %j can be played as %j', (item, cmd, address) => {
  expect(directStalkerStreamUrl(item, cmd)).toBe(address);
});

it('knows the names of its own machine', () => {
  const own = [
    'LOCALHOST.',
    'tv.localhost',
    '0.0.0.0',
    '127.9.9.9',
    '[::1]',
    '::',
    '::ffff:7f00:1',
    '::ffff:0:0',
  ];
  const others = ['localhost.example', '128.0.0.1', '127.example', '::2', '::ffff:8000:1', '::ffff:0:1'];
  expect(own.filter((host) => !isLoopbackHost(host))).toEqual([]);
  expect(others.filter(isLoopbackHost)).toEqual([]);
});
