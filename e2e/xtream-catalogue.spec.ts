/*
 * Checks how an account's catalogue reports trouble: one refused list must not harm the others,
 * and an ended or refused account must be named as such. The accounts are stored through
 * openWithSources and answered by the demo server, where the user name decides the state of the
 * account.
 */
import type { Locator, Page } from '@playwright/test';
import { choose } from './support/source-forms.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const accounts = (serverUrl: string, username = 'demo') => [
  { _id: 'account', title: 'Home TV', serverUrl, username, password: 'demo' },
];
const main = (page: Page): Locator => page.getByRole('main');
const count = (page: Page): Locator => main(page).getByRole('status').first();

test('a list that the server refuses leaves the others', async ({ page, demo }) => {
  // The end of the pattern matters: it leaves out longer actions such as get_series_categories, so
  // only the list itself fails.
  await page.route(/action=get_series(?:&|$)/, (route) => route.fulfill({ status: 502, json: {} }));
  await openWithSources(page, '/workspace/xtreams/account/series', accounts(demo));
  const retry = main(page).getByRole('button', { name: 'Retry' });
  await expect(retry).toBeVisible();
  await page.getByRole('link', { name: 'Movies' }).click();
  await expect(count(page)).toHaveText(/\d+ items/);
  await page.getByRole('link', { name: 'Series' }).click();
  // The block has to be lifted before Retry, or the new request would fail again.
  await page.unroute(/action=get_series(?:&|$)/);
  await retry.click();
  await expect(count(page)).toHaveText(/\d+ items/);
});

test('an account that has ended or is refused says so', async ({ page, demo }) => {
  await openWithSources(page, '/workspace/xtreams/account/vod', accounts(demo, 'expired'));
  await expect(main(page).getByText('Account expired')).toBeVisible();
  await openWithSources(page, '/workspace/sources', accounts(demo, 'misspelt'));
  await choose(page, 'Home TV', 'Account');
  await expect(page.getByRole('dialog')).toContainText('Account inactive');
});
