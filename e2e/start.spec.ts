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
