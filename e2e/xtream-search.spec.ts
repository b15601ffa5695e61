/*
 * Checks the search inside an account: text typed in the header brings result cards, the type
 * boxes filter them, and going back from a title restores the search. The locators are looked up
 * at each use, so `film` still works after the result list has been left and drawn again.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const account = (serverUrl: string) => [
  { _id: 'account', title: 'Home TV', serverUrl, username: 'demo', password: 'demo' },
];
const results = (page: Page): Locator => page.locator('app-search-results app-content-card');

test('the search of an account follows the field in the header, and is there again after a title', async ({
  page,
  demo,
}) => {
  await openWithSources(page, '/workspace/xtreams/account/vod', account(demo));
  await page.getByRole('link', { name: 'Search' }).click();
  await expect(page.getByText('Enter at least 3 characters')).toBeVisible();
  await page.getByRole('banner').getByRole('searchbox').fill('white mer');
  const film = results(page).filter({ hasText: 'The White Meridian' }).first();
  await expect(film).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);

  await page.getByRole('checkbox', { name: 'Movies' }).uncheck();
  // Hiding the film shows that the box acts on results already on screen, without new text.
  await expect(film).toBeHidden();
  await page.getByRole('checkbox', { name: 'Movies' }).check();
  await film.click();
  await expect(page.getByRole('heading', { name: 'The White Meridian' }).first()).toBeVisible();
  await page.goBack();
  // Going back must return the focus to the card that was opened, not just show the list.
  await expect(film.getByRole('button')).toBeFocused();
  await expect(page.getByRole('banner').getByRole('searchbox')).toHaveValue('white mer');
});
