/*
 * Adds an account through its form, opens a series in it and hands over to the shared steps for
 * watching and marking, in that order.
 */
import { expect, test } from '../support/desktop.ts';
import { findSeries, markSeries, watchSeries } from '../support/series-page.ts';
import { add } from '../support/source-forms.ts';

test('episodes follow each other, go on where they were left, and keep their marks', async ({
  desktop: { page },
  demo,
}) => {
  await add(page, 'Xtream', { 'Server URL': demo, Username: 'demo', Password: 'demo', Title: 'Home TV' });
  await page.locator('app-playlist-item').filter({ hasText: 'Home TV' }).click();
  await expect(page).toHaveURL(/xtreams/);
  // Cuts the address after the account's id: `/workspace/xtreams/abc/vod` becomes
  // `/workspace/xtreams/abc`.
  const source = page.url().replace(/(xtreams\/[^/]+).*/, '$1');
  await page.goto(`${source}/${await findSeries(page, demo)}`);
  await watchSeries(page);
  await markSeries(page);
});
