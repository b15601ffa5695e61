/*
 * Checks how the program starts: what it requests, what the first frames show, which addresses it
 * opens, and what it does when a part of it or the browser lets it down. Most of the tests change
 * the browser before the page loads, with init scripts that run ahead of the page's own code or
 * with routes that delay or stop files. They then wait for the splash to go, or look at what it
 * offers, before they judge the result.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { storeSettings } from './support/settings.ts';
import { root, startProgram } from './support/start-servers.ts';
import { expect, test } from './support/test.ts';

test('the first page replaces the splash, without a request to another server', async ({ page, tivox }) => {
  const foreign: string[] = [];
  page.on('request', (request) => {
    // Addresses that begin with data: carry their content in themselves and reach no server.
    if (!request.url().startsWith(tivox) && !request.url().startsWith('data:')) foreign.push(request.url());
  });
  await page.goto('/');
  await expect(page.locator('#initial-splash')).toHaveCount(0);
  await expect(page.locator('app-root')).toBeVisible();
  expect(foreign).toEqual([]);
});

test('what users start is built and opens', async ({ page }) => {
  const errors: string[] = [];
  page.on('pageerror', ({ message }) => errors.push(message));
  // As `npm start`; `npm test` has built it before.
  await promisify(execFile)(process.execPath, ['host/setup/prepare.mjs', 'production'], { cwd: root });
  // Port 0 lets the system pick a free one, so the address is known only from what the start
  // returns.
  const { address, process: host } = await startProgram(['host/main.ts'], { TIVOX_PORT: '0' });
  try {
    await page.goto(address);
    await expect(page.getByRole('main').getByRole('button').first()).toBeVisible();
    expect(errors).toEqual([]);
  } finally {
    host.kill();
  }
});

// The system always prefers the opposite of the stored theme, so a frame that follows the system
// before the settings are read gives itself away.
for (const [theme, scheme, system] of [
  ['DARK_THEME', 'dark', 'light'],
  ['LIGHT_THEME', 'light', 'dark'],
] as const) {
  test(`a start in the ${scheme} theme shows no frame of the other one, and no key of a text`, async ({
    page,
  }) => {
    await page.emulateMedia({ colorScheme: system });
    await page.goto('/');
    await page.locator('app-workspace-dashboard-rails').waitFor();
    await storeSettings(page, { theme });
    await page.reload();
    await expect(page.locator('#initial-splash')).toHaveCount(0);

    // Runs on the next load, before the page's own scripts, and then looks once per frame. The set
    // gathers each colour scheme and each text key ever seen, so even a single wrong frame stays
    // in it to the end.
    await page.addInitScript(() => {
      const seen = new Set<string>();
      const look = (): void => {
        if (document.body) seen.add(getComputedStyle(document.documentElement).colorScheme);
        // Text counts only once the splash has gone; the colour scheme counts from the first body
        // on.
        const shown = document.getElementById('initial-splash') ? '' : (document.body?.innerText ?? '');
        // Finds untranslated keys, which are capitals with a dot between them: HOME.TITLE matches,
        // a plain OK does not.
        for (const key of shown.match(/\b[A-Z_]+\.[A-Z_.]+\b/g) ?? []) seen.add(key);
        requestAnimationFrame(look);
      };
      look();
      Object.assign(window, { seen });
    });
    // Slower than the rest of the program.
    await page.route('**/i18n/*.json', async (route) => {
      // Half a second is many frames, enough for keys to show if the page did not wait for its
      // texts.
      await new Promise((resolve) => setTimeout(resolve, 500));
      await route.continue();
    });
    await page.reload();
    await expect(page.locator('#initial-splash')).toHaveCount(0);
    await expect(page.getByRole('main')).toBeVisible();
    expect(await page.evaluate(() => [...(window as unknown as { seen: Set<string> }).seen])).toEqual([
      scheme,
    ]);
  });
}

/**
 * Each of these can be read as another host: browsers take a backslash for a slash, and once the
 * two dots are resolved, the last one begins with two slashes. Names under .invalid never resolve.
 */
const FOREIGN = [
  '//tivox.invalid/',
  'https://tivox.invalid/',
  '/\\tivox.invalid',
  'workspace/..//tivox.invalid/x',
];
const BROKEN = [
  'workspace/sources?q=%',
  'workspace/%E0%A4%A',
  'workspace/(a:b',
  'workspace/;=;',
  'javascript:alert(1)',
];

test('no address from outside leads away or breaks the start', async ({ page, tivox }) => {
  const errors: string[] = [];
  page.on('pageerror', ({ message }) => errors.push(message));
  // Encoding keeps each route whole inside the query: a lone % travels as %25 and is broken only
  // after it has been decoded. The addresses added in the loop are malformed as they stand.
  const routes = [...FOREIGN, ...BROKEN].map((route) => `/?restoreRoute=${encodeURIComponent(route)}`);
  for (const address of [
    ...routes,
    '/?restoreRoute=%E0%A4%A',
    '/workspace/sources?q=%E0%A4%A',
    '/%E0%A4%A',
  ]) {
    await page.goto(address);
    await expect(page.getByRole('main').getByRole('button').first(), address).toBeVisible();
    // The pattern is tied to the beginning, so the program's own address has to come first and not
    // just appear somewhere.
    expect(page.url(), address).toMatch(new RegExp(`^${tivox}/workspace/(dashboard|sources)`));
  }
  expect(errors).toEqual([]);
});

test('a start without its first page offers to load it again, also after late sources', async ({ page }) => {
  await page.addInitScript(() => {
    const { getAll } = IDBObjectStore.prototype;
    // Hands on the events of each getAll three seconds late, but only to listeners added with
    // addEventListener. This makes the stored sources arrive after the first page has failed.
    IDBObjectStore.prototype.getAll = function (...query) {
      const request = getAll.apply(this, query);
      const listen = request.addEventListener.bind(request);
      request.addEventListener = (type: string, listener: EventListener) =>
        listen(type, (event) => setTimeout(listener, 3000, event));
      return request;
    };
  });
  let isThere = false;
  await page.route('**/chunk-*.js', async (route) => {
    const response = await route.fetch();
    // The names of chunks say nothing about their content, so the one with the first page is found
    // by a text inside it.
    const isPage = (await response.text()).includes('app-workspace-shell');
    // Holds the failure back until the splash has gone, so the splash has to come back to offer
    // Retry.
    if (isPage && !isThere) await page.locator('#initial-splash').waitFor({ state: 'hidden' });
    return isPage && !isThere ? route.abort() : route.fulfill({ response });
  });
  await page.goto('/workspace/sources');
  const retry = page.locator('#initial-splash').getByRole('button', { name: 'Retry' });
  await expect(retry).toBeVisible();
  isThere = true;
  await retry.click();
  await expect(page.getByRole('main')).toBeVisible();
  await expect(page.locator('#initial-splash')).toHaveCount(0);
  // The program goes on loading parts of itself.
  await page.unrouteAll({ behavior: 'ignoreErrors' });
});

test('a browser without the newer functions gets them before the program begins', async ({ page }) => {
  await page.addInitScript(() => {
    const newer = [
      [URL, 'parse', 'canParse'],
      [Object, 'groupBy'],
      [Map, 'groupBy'],
      [Array.prototype, 'toSorted', 'toReversed'],
      [Promise, 'withResolvers'],
      [AbortSignal, 'any'],
    ] as const;
    // The first entry of each row is the owner and the rest are names to delete from it, so URL
    // loses both parse and canParse.
    for (const [owner, ...names] of newer) for (const name of names) Reflect.deleteProperty(owner, name);
  });
  await page.goto('/');
  await expect(page.locator('#initial-splash')).toHaveCount(0);
  const results = await page.evaluate(async () => {
    const isOdd = (value: number): string => (value % 2 ? 'odd' : 'even');
    const list = [3, 1, 2];
    const { promise, resolve } = Promise.withResolvers<string>();
    resolve('resolved');
    const ended = AbortSignal.abort('ended');
    const later = new AbortController();
    // Made before later is aborted, so it has to follow a signal that ends afterwards. The other
    // call below gets two signals that have ended already, and takes the reason of the first in
    // the list.
    const any = AbortSignal.any([new AbortController().signal, later.signal]);
    later.abort('later');
    return [
      [
        URL.parse('b', 'http://a.example/')?.href,
        URL.parse('b'),
        URL.canParse('http://['),
        URL.canParse('a:b'),
      ],
      [{ ...Object.groupBy(list, isOdd) }, [...Map.groupBy(list, isOdd)]],
      [list.toSorted(), list.toReversed(), list, Object.keys(Array.prototype)],
      [await promise, AbortSignal.any([later.signal, ended]).reason, any.aborted, any.reason],
    ];
  });
  // The list still reads 3, 1, 2 after sorting and reversing, since both return copies. The empty
  // list at the end of that row shows that what was added to Array.prototype is not enumerable, so
  // for-in loops over arrays don't meet it.
  expect(results).toEqual([
    ['http://a.example/b', null, false, true],
    [
      { odd: [3, 1], even: [2] },
      [
        ['odd', [3, 1]],
        ['even', [2]],
      ],
    ],
    [[1, 2, 3], [2, 1, 3], [3, 1, 2], []],
    ['resolved', 'later', true, 'later'],
  ]);
});

test('a browser that is too old is told what helps, and loads nothing more', async ({ page }) => {
  // Each question about a CSS feature is answered with no, which makes any browser look too old.
  await page.addInitScript(() => (CSS.supports = () => false));
  const programs: string[] = [];
  page.on('request', (request) => {
    if (/main|chunk/.test(request.url())) programs.push(request.url());
  });
  await page.goto('/workspace/settings');
  await expect(page.getByRole('heading')).toHaveText('This browser is too old for Tivox');
  // Only the text in sight counts here, so the tag may be in the source of the page but not be
  // shown as words.
  await expect(page.locator('body')).not.toContainText('<app-root>', { useInnerText: true });
  expect(programs).toEqual([]);
});
