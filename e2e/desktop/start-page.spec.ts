/*
 * Follows the start page from an empty window to one with a history. An account is added through
 * the form, then its films and channels are marked directly in the database, and the rails are
 * checked against those entries. After that the history is changed by keyboard, a film is resumed,
 * and a category is locked to see that its channels leave the page. The steps share one account,
 * so later counts depend on earlier ones.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from '../support/accessibility.ts';
import { expect, test } from '../support/desktop.ts';
import { enterPin, PIN } from '../support/live-visit.ts';
import { storeParentalLock } from '../support/parental-lock.ts';
import { dialogOf, fill, openForm } from '../support/source-forms.ts';

/**
 * A rail is found by the heading inside it, as the rails share one element name.
 */
const rail = (page: Page, name: string): Locator =>
  page.locator('app-content-rail-shell').filter({ has: page.getByRole('heading', { name }) });

/** Some evenings with the only account: films begun, channels watched and starred. */
async function liveWithAccount(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const host = window.tivoxDesktop;
    // Takes the first account, so at least one must be there already. With none, reading its _id
    // would throw.
    const [{ _id: id }] = await host.dbGetAppPlaylists();
    // Starts before the first position and asks for 20, enough for the 12 favorites and 3 films
    // taken below.
    const first = { after: -1, positions: 20 };
    const films = await host.dbGetContentPart(id, 'movie', first);
    const channels = await host.dbGetContentPart(id, 'live', first);
    for (const { id: channel } of channels.slice(0, 12)) await host.dbAddFavorite(channel, id);
    await host.dbAddRecentItem(channels[0].id, id);
    for (const film of films.slice(0, 3)) {
      await host.dbAddRecentItem(film.id, id);
      // 600 of 7200 seconds are watched. The 6600 left are 110 minutes, which the card shows as
      // "1h 50m left".
      const position = { contentXtreamId: film.xtream_id, positionSeconds: 600, durationSeconds: 7200 };
      await host.dbSavePlaybackPosition(id, { ...position, contentType: 'vod' });
    }
  });
}

test('the start page leads from the first source to what was watched, and shows nothing locked', async ({
  desktop: { page },
  demo,
}) => {
  await expect(page).toHaveURL(/\/workspace\/dashboard$/);
  await openForm(page, 'Xtream');
  await fill(page, { 'Server URL': demo, Username: 'demo', Password: 'demo' });
  await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
  // The lists come one after the other.
  await page.locator('app-grid-card').first().waitFor();
  await page.getByRole('link', { name: 'Live TV' }).click();
  // The channels must have arrived before they are marked, as liveWithAccount reads them from the
  // database.
  await page.getByRole('button', { name: 'Test streams' }).waitFor();
  await liveWithAccount(page);

  await page.getByRole('link', { name: 'Dashboard' }).first().click();
  const watched = rail(page, 'Continue Watching');
  await expect(watched.getByRole('listitem')).toHaveCount(3);
  await expect(watched).toContainText('1h 50m left');
  await expect(rail(page, 'Live now').getByRole('listitem').first()).toContainText(/\d\d:\d\d – \d\d:\d\d/);
  expect(await accessibilityFaults(page, 'main')).toEqual([]);

  // With the keyboard: the second film leaves the history.
  const films = watched.getByRole('listitem').getByRole('link');
  // The title is read before the removal, because afterwards nth(1) is another film.
  const second = await films.nth(1).innerText();
  await films.first().focus();
  await page.keyboard.press('ArrowRight');
  await expect(films.nth(1)).toBeFocused();
  // Tab leads from the link of the card to its menu button, which Enter opens.
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.getByRole('menuitem', { name: 'Remove from history' }).click();
  await expect(films).toHaveCount(2);
  await expect(watched).not.toContainText(second);

  // The stage goes on with a film at once, its card opens the page.
  await page.getByRole('region', { name: 'Featured' }).getByRole('link', { name: 'Continue' }).click();
  await expect(page.locator('app-portal-inline-player')).toBeVisible();
  await page.goBack();
  await films.first().click();
  await page.getByRole('button', { name: /^Resume/ }).waitFor();
  await page.goBack();

  await storeParentalLock(page, PIN);
  // The lock was stored behind the back of the running page, which takes it up when it loads again
  // and asks for the PIN.
  await page.reload();
  await enterPin(page);
  await page.getByRole('link', { name: 'Live TV' }).click();
  await page.getByRole('button', { name: 'Test streams' }).click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Lock category' }).click();
  await page.getByRole('link', { name: 'Dashboard' }).first().click();
  // The category is locked already, but the PIN was entered, so its channel still shows. It
  // disappears with "Lock now", while the films, which are not in that category, stay.
  await expect(page.getByRole('main')).toContainText('HLS, one quality');
  await page.getByRole('button', { name: 'Lock now' }).click();
  await expect(page.getByRole('main')).not.toContainText('HLS, one quality');
  await expect(watched).toBeVisible();
});
