import type { Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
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
  test.setTimeout(120_000);
  await openSeries(page, demo);
  await watchSeries(page);
  await markSeries(page);
});

for (const theme of ['dark', 'light']) {
  test(`the page of a series is accessible in the ${theme} theme`, async ({ page, demo }) => {
    await openSeries(page, demo);
    await episodes(page).first().waitFor();
    await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
    expect(await accessibilityFaults(page, 'app-serial-details')).toEqual([]);
  });
}
