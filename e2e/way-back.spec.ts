import type { Page } from '@playwright/test';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const sourcesOf = (demo: string) => [
  { _id: 'account', title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' },
  { _id: 'box', title: 'Box', portalUrl: `${demo}/portal.php`, macAddress: '00:1A:79:00:00:01' },
];
const main = (page: Page) => page.getByRole('main');
const search = (page: Page) => page.getByRole('banner').getByRole('searchbox');
const film = (page: Page, name: string) => main(page).getByRole('button', { name, exact: true }).first();
const play = (page: Page) => main(page).getByRole('button', { name: 'Play', exact: true });

for (const place of ['xtreams/account/vod', 'stalker/box/vod', 'stalker/box/search']) {
  test(`a search at ${place} closes the open film, and Back opens it again`, async ({ page, demo }) => {
    await openWithSources(page, `/workspace/${place}`, sourcesOf(demo));
    await search(page).fill('white meridian');
    await film(page, 'The White Meridian').click();
    await expect(play(page)).toBeVisible();
    await search(page).fill('paper light');
    await expect(film(page, 'Paper Lighthouse')).toBeVisible();
    await expect(play(page)).toBeHidden();

    await page.goBack();
    await expect(play(page)).toBeVisible();
    await page.reload();
    await main(page).getByRole('button', { name: 'Back' }).first().click();
    await expect(film(page, 'The White Meridian')).toBeVisible();
  });
}

for (const [path, above] of [
  ['xtreams/account/search', /account\/vod$/],
  ['stalker/box/search', /box\/vod$/],
  ['settings', /dashboard$/],
] as const) {
  test(`Back leads out of ${path} in a new tab`, async ({ page, context, demo }) => {
    await openWithSources(page, '/workspace/sources', sourcesOf(demo));
    const tab = await context.newPage();
    await tab.goto(`/workspace/${path}`);
    await tab.getByRole('button', { name: /^Back/ }).first().click();
    await expect(tab).toHaveURL(above);
  });
}

test('the start page comes back as it was left', async ({ page }) => {
  await page.setViewportSize({ width: 800, height: 260 });
  const sources = Array.from({ length: 9 }, (_, number) => ({
    ...{ _id: `list${number}`, title: `List ${number}`, url: 'http://127.0.0.1:9/list.m3u', count: 3 },
  }));
  await openWithSources(page, '/workspace/dashboard', sources);
  const rail = main(page).locator('.track');
  await rail.evaluate((track) => track.scrollTo(900, 0));
  await main(page).evaluate((frame) => frame.scrollTo(0, 60));
  const places = async () => [
    await rail.evaluate((track) => track.scrollLeft),
    await main(page).evaluate((frame) => frame.scrollTop),
  ];
  expect(await places()).toEqual([900, 60]);
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await expect(page).toHaveURL(/sources$/);
  await page.goBack();
  await expect.poll(places).toEqual([900, 60]);
});
