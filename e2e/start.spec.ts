import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import { storeSettings } from './support/settings.ts';
import { root, startProgram } from './support/start-servers.ts';
import { expect, test } from './support/test.ts';

test('the first page replaces the splash, without a request to another server', async ({ page, tivox }) => {
  const foreign: string[] = [];
  page.on('request', (request) => {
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
  const { address, process: host } = await startProgram(['host/main.ts'], { TIVOX_PORT: '0' });
  try {
    await page.goto(address);
    await expect(page.getByRole('main').getByRole('button').first()).toBeVisible();
    expect(errors).toEqual([]);
  } finally {
    host.kill();
  }
});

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

    await page.addInitScript(() => {
      const seen = new Set<string>();
      const look = (): void => {
        if (document.body) seen.add(getComputedStyle(document.documentElement).colorScheme);
        const shown = document.getElementById('initial-splash') ? '' : (document.body?.innerText ?? '');
        for (const key of shown.match(/\b[A-Z_]+\.[A-Z_.]+\b/g) ?? []) seen.add(key);
        requestAnimationFrame(look);
      };
      look();
      Object.assign(window, { seen });
    });
    // Slower than the rest of the program.
    await page.route('**/i18n/*.json', async (route) => {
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
  const routes = [...FOREIGN, ...BROKEN].map((route) => `/?restoreRoute=${encodeURIComponent(route)}`);
  for (const address of [
    ...routes,
    '/?restoreRoute=%E0%A4%A',
    '/workspace/sources?q=%E0%A4%A',
    '/%E0%A4%A',
  ]) {
    await page.goto(address);
    await expect(page.getByRole('main').getByRole('button').first(), address).toBeVisible();
    expect(page.url(), address).toMatch(new RegExp(`^${tivox}/workspace/(dashboard|sources)`));
  }
  expect(errors).toEqual([]);
});
