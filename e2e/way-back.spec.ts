/*
 * Checks that going back leads a user to the place he left: an open film, a scrolled start page, a
 * chosen category, a grid of channels. Each test stores its sources through openWithSources, then
 * steps away and returns with the browser's history or with the program's own Back button. Several
 * also reload in between, which drops whatever was held in memory alone, so the place has to be
 * found again without it. On a phone the same history also closes what lies over the page, and
 * pressBack serves the steps that may stay on one address.
 */
import type { Page } from '@playwright/test';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

/**
 * The ids are the middle part of the paths used below: 'xtreams/account/vod' opens the first entry
 * and 'stalker/box/vod' the second.
 */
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
    await expect(page).toHaveTitle(/^The White Meridian – .+ – Tivox$/);
    // Typed while the film is still open, for this is the step that has to close it.
    await search(page).fill('paper light');
    await expect(film(page, 'Paper Lighthouse')).toBeVisible();
    await expect(play(page)).toBeHidden();
    await expect(page).toHaveTitle(/^(Movies|Advanced search) – /);

    await page.goBack();
    await expect(play(page)).toBeVisible();
    // After the reload nothing held in memory is left, and the page's own Back button must still
    // find the list with the film in it.
    await page.reload();
    await main(page).getByRole('button', { name: 'Back' }).first().click();
    await expect(film(page, 'The White Meridian')).toBeVisible();
  });
}

// With "as const" each pair stays a tuple, so path is typed as a string and above as a pattern,
// not both as either of them.
for (const [path, above] of [
  ['xtreams/account/search', /account\/vod$/],
  ['stalker/box/search', /box\/vod$/],
  ['settings', /dashboard$/],
] as const) {
  test(`Back leads out of ${path} in a new tab`, async ({ page, context, demo }) => {
    await openWithSources(page, '/workspace/sources', sourcesOf(demo));
    // A new page of the same context shares the stored sources but begins a history of its own.
    // Back finds no earlier page of the program there and has to go up instead, from
    // 'stalker/box/search' to an address that ends in 'box/vod'.
    const tab = await context.newPage();
    await tab.goto(`/workspace/${path}`);
    await tab.getByRole('button', { name: /^Back/ }).first().click();
    await expect(tab).toHaveURL(above);
  });
}

test('the start page comes back as it was left', async ({ page }) => {
  // The small window and the nine sources make both the rail and the page overflow. Without that
  // there would be nothing to scroll.
  await page.setViewportSize({ width: 800, height: 260 });
  const sources = Array.from({ length: 9 }, (_, number) => ({
    ...{ _id: `list${number}`, title: `List ${number}`, url: 'http://127.0.0.1:9/list.m3u', count: 3 },
  }));
  await openWithSources(page, '/workspace/dashboard', sources);
  const rail = main(page).locator('.track').filter({ hasText: 'List 0' });
  await rail.evaluate((track) => track.scrollTo(900, 0));
  await main(page).evaluate((frame) => frame.scrollTo(0, 60));
  // Reads both offsets afresh at each call, so it serves the single check before leaving as well
  // as the poll after the return.
  const places = async () => [
    await rail.evaluate((track) => track.scrollLeft),
    await main(page).evaluate((frame) => frame.scrollTop),
  ];
  // Proves the setup: a browser cuts a scroll short at the end of the content, so a rail that is
  // too short would give less than 900 here.
  expect(await places()).toEqual([900, 60]);
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await expect(page).toHaveURL(/sources$/);
  await page.goBack();
  // Polled, because the old offsets can be reached only once the content is laid out again.
  await expect.poll(places).toEqual([900, 60]);
});

for (const place of ['xtreams/account/live', 'stalker/box/itv'])
  test(`${place} keeps its category, and its link leads back to all channels`, async ({ page, demo }) => {
    await openWithSources(page, `/workspace/${place}`, sourcesOf(demo));
    const names = main(page).locator('app-channel-list-item .name');
    const category = page.getByRole('button', { name: 'DE | Sport' });
    await category.click();
    await expect(names.first()).toHaveText('DE: Kranichfunk Sport HD');
    // The category has to outlast a reload here, and a visit to the films further down.
    await page.reload();
    await expect(names.first()).toHaveText('DE: Kranichfunk Sport HD');
    await page.getByRole('link', { name: 'Movies' }).click();
    await expect(page).toHaveURL(/vod$/);
    await page.goBack();
    await expect(names.first()).toHaveText('DE: Kranichfunk Sport HD');
    await search(page).fill('sport');
    await search(page).press('Enter');
    await expect(page).toHaveURL(/q=sport$/);
    // A second Enter on the same text must not lose the category, which the banner goes on naming.
    await search(page).press('Enter');
    await expect(page.getByRole('banner')).toContainText('DE | Sport');
    // Unlike the way back above, the link of the section starts without a category.
    await page.getByRole('link', { name: 'Live TV' }).click();
    await expect(main(page).getByRole('heading', { name: 'All channels' })).toBeVisible();

    await search(page).fill('lindwurm arena');
    await names.filter({ hasText: 'DE: Lindwurm Arena' }).first().click();
    await search(page).fill('');
    await expect(main(page).locator('video')).toBeVisible();
    await expect(names.filter({ hasText: 'DE: Lindwurm Arena' })).toBeVisible();
    // Asks for a second row, so a list that still held nothing but the chosen channel would fail.
    await expect(names.nth(1)).toBeVisible();
  });

test.describe('on a phone', () => {
  // Playwright's tap() throws in a context without hasTouch.
  test.use({ hasTouch: true, isMobile: true, viewport: { width: 390, height: 844 } });

  test('Back closes what is open over the page before it leaves it', async ({ page, demo }) => {
    await openWithSources(page, '/workspace/dashboard', sourcesOf(demo));
    await page.getByRole('link', { name: 'Sources', exact: true }).tap();
    // Each pair names a button and the role of what it opens. The written type keeps the role
    // narrow, since getByRole does not take just any string.
    const open: [string, 'dialog' | 'menu'][] = [
      ['Toggle the filters panel', 'dialog'],
      ['More actions', 'menu'],
      ['Add source', 'dialog'],
    ];
    for (const [button, role] of open) {
      await page.getByRole('button', { name: button }).first().tap();
      await expect(page.getByRole(role)).toBeVisible();
      await pressBack(page);
      await expect(page.getByRole(role)).toBeHidden();
      // The address is unchanged, so the step back was spent on closing alone. With nothing open,
      // the next one leaves the page.
      await expect(page).toHaveURL(/sources$/);
    }
    await pressBack(page);
    await expect(page).toHaveURL(/dashboard$/);
  });

  const chosen = { 'stalker/box/itv': 'DE: Elbfunke Kinder', 'xtreams/account/live': 'CN: 云溪 自然 FHD' };
  for (const [place, name] of Object.entries(chosen)) {
    test(`Back leads from a channel at ${place} to the grid where it was chosen`, async ({ page, demo }) => {
      await openWithSources(page, '/workspace/dashboard', sourcesOf(demo));
      // The visit to the dashboard before this puts it one entry below the grid in the history,
      // where the last step back expects it.
      await page.goto(`/workspace/${place}`);
      const grid = page.getByRole('heading', { name: 'All channels' });
      const tiles = page.locator('app-grid-list');
      await expect(tiles.getByRole('button').first()).toBeVisible();
      await tiles.evaluate((place) => place.scrollTo(0, 1300));
      const channel = main(page).getByRole('button', { name, exact: true }).first();
      await channel.scrollIntoViewIfNeeded();
      // Read only now, because scrolling the channel into view may have moved the grid away from
      // 1300.
      const top = await tiles.evaluate(({ scrollTop }) => scrollTop);
      await channel.tap();
      await expect(page.locator('video')).toBeVisible();
      await page.goBack();
      await expect(grid).toBeVisible();
      // Gone, not just hidden: a hidden video element can go on playing.
      await expect(page.locator('video')).toHaveCount(0);
      await expect.poll(() => tiles.evaluate(({ scrollTop }) => scrollTop)).toBe(top);
      await page.goForward();
      await expect(grid).toBeHidden();
      // The reload happens on the channel's entry, so the channel must open again from there, and
      // the two steps back must still pass the grid before the dashboard.
      await page.reload();
      await expect(page.locator('aside').getByText(name, { exact: true })).toBeVisible();
      await page.goBack();
      await expect(grid).toBeVisible();
      await page.goBack();
      await expect(page).toHaveURL(/dashboard$/);
    });
  }
});

/** The library's own way back waits for another page. */
async function pressBack(page: Page): Promise<void> {
  // Talks to the browser over the DevTools protocol, which Playwright offers for Chromium only.
  const browser = await page.context().newCDPSession(page);
  const { currentIndex, entries } = await browser.send('Page.getNavigationHistory');
  // There must be an entry before the current one, for at index 0 there is no id to read. The
  // command does not wait for a page to load, so callers go on with expectations that retry.
  await browser.send('Page.navigateToHistoryEntry', { entryId: entries[currentIndex - 1].id });
}
