/*
 * Checks the pages that gather titles and channels across sources: the global favourites, the
 * recently viewed and the list of all channels. Sources are either stored beforehand by
 * openWithSources or added through the page by addList. Within a test the order matters, since
 * later steps rely on the favourites and the history that earlier ones left. Playback is judged by
 * the time of the video or by waitForPicture.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { addList, chosenChannel, waitForPicture } from './support/live-page.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const main = (page: Page): Locator => page.getByRole('main');
const cards = (page: Page): Locator => main(page).locator('app-unified-grid-tab app-content-card');
/**
 * The name may be any part of the card's text, in upper or lower case.
 */
const card = (page: Page, name: string): Locator => cards(page).filter({ hasText: name });

/** Stars the first titles of a section, on their pages. */
async function addFavorites(page: Page, section: string, names: string[]): Promise<void> {
  for (const name of names) {
    // Each round ends on the page of a title, so the next one has to go back to the section first.
    await page.getByRole('link', { name: section, exact: true }).click();
    await page.getByRole('searchbox', { name: 'Search' }).fill(name);
    await main(page).getByRole('button', { name }).first().click();
    await main(page).getByRole('button', { name: 'Add to favorites' }).click();
  }
}

test('favourites of all sources are found, played and removed on one page', async ({ page, demo }) => {
  await page.emulateMedia({ reducedMotion: 'reduce' });
  const account = { title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' };
  await openWithSources(page, '/workspace/xtreams/home/vod', [
    { _id: 'home', ...account },
    // It never answers, and takes nothing else down.
    { _id: 'gone', ...account, title: 'Gone', serverUrl: 'http://127.0.0.1:9' },
  ]);
  await addFavorites(page, 'Movies', ['The White Meridian', 'Letters to the Harbourmaster']);
  await addFavorites(page, 'Series', ['The Ferrywoman']);

  await page.getByRole('link', { name: 'Global favorites' }).click();
  // Three favourites were added, but the page begins with the films; the series has a button of
  // its own, used below.
  await expect(cards(page)).toHaveCount(2);
  expect(await accessibilityFaults(page, 'main')).toEqual([]);

  // A film plays over the list. Escape closes what was opened last.
  await card(page, 'The White Meridian').getByRole('button').first().press('Enter');
  await main(page).getByRole('button', { name: 'Play', exact: true }).click();
  // Counts as zero while there is no video element, so this waits for the player to appear as well
  // as for three seconds of playing.
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 3);
  await page.keyboard.press('Escape');
  await expect(page.locator('video')).toHaveCount(0);
  await main(page).getByRole('button', { name: 'Remove from favorites' }).click();
  // The button turns round when the removal has gone through, and the page is not left before
  // that.
  await main(page).getByRole('button', { name: 'Add to favorites' }).waitFor();
  await page.getByRole('link', { name: 'Global favorites' }).click();
  await expect(cards(page)).toHaveCount(1);

  // An episode, also after a reload; Back leads to the tab that was left.
  await main(page).getByRole('button', { name: 'Series', exact: true }).click();
  await card(page, 'The Ferrywoman').getByRole('button').first().click();
  await page.reload();
  await main(page)
    .getByRole('button', { name: /^Play first episode/ })
    .click();
  await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 3);
  await page.goBack();
  await expect(card(page, 'The Ferrywoman')).toBeVisible();
  await expect(main(page).getByRole('button', { name: 'All playlists' })).toHaveAttribute(
    'aria-pressed',
    'true',
  );

  await page.getByRole('link', { name: 'Recently viewed' }).click();
  await expect(card(page, 'The White Meridian')).toBeVisible();
  // Clears the films alone. The series must still be there, also after the reload, which shows
  // that the history was stored that way and not just displayed so.
  await main(page).getByRole('button', { name: 'Clear recently viewed Movies' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Yes' }).click();
  await expect(card(page, 'The Ferrywoman')).toBeVisible();
  await page.reload();
  await expect(card(page, 'The Ferrywoman')).toBeVisible();
  // Without a film in the history its button is gone altogether.
  await expect(main(page).getByRole('button', { name: 'Movies', exact: true })).toHaveCount(0);
});

test('a channel plays in its source when it is chosen among all channels', async ({ page, demo }) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await page.getByRole('link', { name: 'All channels', exact: true }).first().click();
  await main(page).getByRole('link', { name: 'HLS, one quality' }).click();
  await waitForPicture(page);
  await expect(chosenChannel(page)).toHaveText('HLS, one quality');
});

test('a channel plays on when it is taken off the list', async ({ page, demo }) => {
  // Looked up anew at each use, so the same locator serves the source's own list, the favourites
  // and the history.
  const row = main(page).locator('app-channel-list-item').filter({ hasText: 'HLS, one quality' });
  // The tests put the class on the video element themselves. If it is still found, the element was
  // neither removed nor replaced, as a new one would lack the class. The second of waiting gives a
  // late replacement time to happen.
  const expectSamePicture = async (): Promise<void> => {
    await expect(row).toHaveCount(0);
    await page.waitForTimeout(1000);
    await expect(page.locator('video.marked')).toHaveCount(1);
  };
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await row.getByRole('button', { name: 'Add to favorites' }).click();
  await page.getByRole('link', { name: 'Global favorites' }).click();
  await page.getByRole('heading', { name: 'Favorites' }).waitFor();
  await row.locator('.channel-content').click();
  await waitForPicture(page);
  // Marked once the picture is there, so the mark sits on the element that is playing.
  await page.locator('video').evaluate((video) => video.classList.add('marked'));
  // Then it is in the history.
  await page.waitForTimeout(6000);
  await row.getByRole('button', { name: 'Remove from favorites' }).click();
  await expectSamePicture();

  await page.getByRole('link', { name: 'Recently viewed' }).click();
  await row.locator('.channel-content').click();
  await waitForPicture(page);
  // Choosing the channel on another page calls for a new mark before the second removal.
  await page.locator('video').evaluate((video) => video.classList.add('marked'));
  await page.waitForTimeout(6000);
  // In the history the removal is offered in the context menu, not by a button in the row as with
  // favourites.
  await row.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Remove from history' }).click();
  await expectSamePicture();
});
