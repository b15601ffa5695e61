/*
 * Checks the page of a series: playing and marking episodes, the parental lock during play, and
 * accessibility in both themes. openSeries stores the account and opens a series found on the demo
 * server; the steps for watching and marking come from the shared series helpers.
 */
import type { Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { waitForPicture } from './support/live-page.ts';
import { enterPin, PIN } from './support/live-visit.ts';
import { storeParentalLock } from './support/parental-lock.ts';
import { episodes, findSeries, markSeries, watchSeries } from './support/series-page.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

async function openSeries(page: Page, demo: string): Promise<void> {
  await openWithSources(page, `/workspace/xtreams/account/${await findSeries(page, demo)}`, [
    { _id: 'account', title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' },
  ]);
}

test('episodes follow each other, go on where they were left, and keep their marks', async ({
  page,
  demo,
}) => {
  await openSeries(page, demo);
  await watchSeries(page);
  await markSeries(page);
});

test('a series that is locked while it plays is gone, also from its address', async ({ page, demo }) => {
  await openSeries(page, demo);
  // Read now, because the title must later be found nowhere on the page.
  const title = await page.getByRole('heading', { level: 1 }).innerText();
  await storeParentalLock(page, PIN);
  await page.reload();
  await enterPin(page);
  await page.getByRole('button', { name: 'Manage Categories' }).click();
  // The pattern ignores case and also fits "Unlock category". A button whose name changes to that
  // keeps its place in the list, so the loop below does not skip any.
  const locks = page.getByRole('dialog').getByRole('button', { name: /lock category/i });
  // all() takes what is there at that moment, so the first button is awaited.
  await locks.first().waitFor();
  for (const lock of await locks.all()) await lock.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await page.getByRole('button', { name: /Play first episode/ }).click();
  // The lock has to meet a video that is really playing.
  await waitForPicture(page);
  const address = page.url();

  await page.getByRole('button', { name: 'Lock now' }).click();
  await expect(page.locator('video')).toHaveCount(0);
  await expect(page.getByText(title)).toHaveCount(0);
  await page.goto(address);
  await expect(page.getByRole('dialog').getByLabel('PIN', { exact: true })).toBeVisible();
  // Behind the question for the PIN the title must not show either.
  await expect(page.getByText(title)).toHaveCount(0);
});

for (const theme of ['dark', 'light']) {
  test(`the page of a series is accessible in the ${theme} theme`, async ({ page, demo }) => {
    await openSeries(page, demo);
    await episodes(page).first().waitFor();
    // The second argument of toggle sets or removes the class outright, whatever theme the page
    // began with.
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    expect(await accessibilityFaults(page, 'app-serial-details')).toEqual([]);
  });
}
