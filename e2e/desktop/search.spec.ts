/*
 * Checks what Ctrl+F does in the window, with accounts written straight into the app's database
 * instead of through its forms. The first test fills two accounts from the same demo server, hides
 * the film categories of one and compares the sources found with and without hidden ones. The
 * second looks at the focus: a text field keeps it, otherwise the search field gets it.
 */
import { expect, test } from '../support/desktop.ts';

test('Ctrl+F finds a title in all accounts, but not in hidden categories', async ({ desktop, demo }) => {
  const { page } = desktop;
  const results = page.locator('app-search-results app-content-card');
  const origin = new URL(page.url()).origin;
  for (const [_id, title, username] of [
    ['home', 'Home TV', 'demo'],
    ['box', 'Cinema box', 'forever'],
  ]) {
    // The _id is both the key in the database and the part of the address that opens the account.
    // Searching each account alone first shows that both have the film before one is hidden.
    await page.evaluate((account) => window.tivoxDesktop.dbUpsertAppPlaylist(account), {
      ...{ _id, title, username, password: 'demo', serverUrl: demo },
    });
    await page.goto(`${origin}/workspace/xtreams/${_id}/search?q=meridian`);
    await expect(results.filter({ hasText: 'The White Meridian' })).toBeVisible();
  }
  // Passing true hides the categories, so "Cinema box" keeps its films but drops out of the
  // default search.
  await page.evaluate(async () => {
    const categories = await window.tivoxDesktop.dbGetAllCategories('box', 'movies');
    await window.tivoxDesktop.dbUpdateCategoryVisibility(
      categories.map(({ id }) => id),
      true,
    );
  });

  await page.keyboard.press('Control+f');
  await page.getByRole('banner').getByRole('searchbox').fill('white meridian');
  const sources = page.locator('app-search-results').getByRole('heading', { level: 3 });
  // A list of patterns also fixes the number of headings, so a second source would fail here.
  await expect(sources).toHaveText([/Home TV/]);
  await page.getByRole('checkbox', { name: 'Visible categories only' }).uncheck();
  await expect(sources).toHaveText([/Home TV/, /Cinema box/]);
  await results.last().click();
  await expect(page).toHaveURL(/xtreams\/box\/vod/);
  await expect(page.getByRole('heading', { name: 'The White Meridian' }).first()).toBeVisible();
});

test('Ctrl+F leads to the search of the page, except from another field', async ({ desktop: { page } }) => {
  await page.evaluate(() =>
    window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', serverUrl: 'http://tv' }),
  );
  await page.goto(`${new URL(page.url()).origin}/workspace/sources?q=home`);
  const search = page.getByRole('banner').getByRole('searchbox');
  // The textarea is added by the test to have a field outside the search that can hold the focus.
  await page.getByRole('main').evaluate((main) => main.append(document.createElement('textarea')));
  await page.locator('textarea').focus();
  await page.keyboard.press('Control+f');
  await expect(search).not.toBeFocused();
  await page.locator('textarea').evaluate((field) => field.blur());
  await page.keyboard.press('Control+f');
  await expect(search).toBeFocused();
  // The words of the address are selected, so typing replaces "home" instead of adding to it.
  expect(await page.evaluate(() => getSelection()?.toString())).toBe('home');
});
