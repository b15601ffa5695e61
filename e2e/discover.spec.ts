/*
 * Walks from a film to others by genre and by person, with film data served by the demo server in
 * place of the public service. The account and the key are stored before the walk, which then runs
 * as one chain of clicks, ending with the way back.
 */
import { METADATA_KEY } from '../demo/metadata.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { storeSettings } from './support/settings.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

test('year, genre and people of a film lead to others that the account has, or to a search for them', async ({
  page,
  demo,
}) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  // Must be in place before the first page loads, since the app reads this script for its
  // addresses.
  await page.route('**/assets/app-config.js', (route) =>
    route.fulfill({
      contentType: 'text/javascript',
      body: `__TIVOX_CONFIG__ = { TMDB_URL: '${demo}/tmdb' }`,
    }),
  );
  await openWithSources(page, '/workspace/sources', [
    { _id: 'account', title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' },
  ]);
  await storeSettings(page, { tmdb: { enabled: true, apiKey: METADATA_KEY } });
  const main = page.getByRole('main');
  const card = (name: RegExp) => main.locator('app-title-results').getByRole('link', { name }).first();

  await page.goto('/workspace/xtreams/account/vod');
  await page.getByRole('searchbox').fill('The White Meridian');
  await main.getByRole('button', { name: 'The White Meridian' }).click();
  await main.getByRole('link', { name: 'Drama' }).click();
  // The anchored pattern takes only an item whose whole text is `Drama`, not a card that mentions
  // it.
  await expect(main.getByRole('listitem').filter({ hasText: /^Drama$/ })).toBeVisible();
  await main.getByRole('button', { name: 'In your library' }).click();
  await card(/^Paper Lighthouse/).click();
  await expect(main.getByRole('heading', { name: 'Paper Lighthouse' })).toBeVisible();

  await main.locator('app-person-strip').getByRole('link').first().click();
  await expect(main.getByRole('heading', { name: 'Filmography' })).toBeVisible();
  expect(await accessibilityFaults(page, 'app-actor-view')).toEqual([]);
  await main.getByRole('button', { name: 'All', exact: true }).click();
  // Such a card stands for a title to be searched for in the account. Its title is read before the
  // click, because the click leaves the page.
  const missing = card(/Search in portal/);
  const title = (await missing.locator('.title').textContent()) ?? '';
  await missing.click();
  await expect(page.getByRole('searchbox')).toHaveValue(title);

  // The browser's history leads from the search to the person, and the page's own button from
  // there to the film.
  await page.goBack();
  await main.getByRole('button', { name: 'Back' }).click();
  await expect(main.getByRole('heading', { name: 'Paper Lighthouse' })).toBeVisible();
});
