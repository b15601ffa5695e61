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
    expect(page.url(), address).toContain(`${tivox}/workspace/sources`);
  }
  expect(errors).toEqual([]);
});
