/*
 * Goes through M3U lists in the desktop window, from a new user's first visit to a list of 100,000
 * channels. Most steps are shared helpers for live pages; what is added here concerns the full
 * guide, its keys and the focus, locked groups, streams with headers and keys, and the stored text
 * of a big list.
 */
import { expect, test } from '../support/desktop.ts';
import { addList, chosenChannel, linkToAllChannels, playAll, waitForPicture } from '../support/live-page.ts';
import { expectNoWayToTestStreams, lockTestStreams, visitAsNewUser } from '../support/live-visit.ts';

test('a new user adds a list, watches, and finds everything again', async ({ desktop, demo }) => {
  const { page } = desktop;
  await visitAsNewUser(page, demo);
  // The visit ends in full screen; without that, this call would be rejected.
  await page.evaluate(() => document.exitFullscreen());

  // The programmes come while the channel plays.
  await expect(page.locator('app-live-guide-panel .is-now')).toBeVisible({
    timeout: 60_000,
  });
  await expect(page.locator('app-video-player > aside .program').first()).not.toHaveText(/No program/);

  const listFilter = page.getByRole('banner').getByRole('searchbox');
  // Seen here first, so that its absence under the guide means that the guide hid it.
  await expect(listFilter).toBeVisible();
  await page.keyboard.press('g');
  const guide = page.locator('app-epg-guide');
  await expect(guide.getByText('Playing')).toBeVisible();
  await expect(listFilter).toBeHidden();
  await expect(page.locator('app-epg-guide-now-playing')).toContainText('Chardonneret');
  await expect(page.locator('video')).toBeVisible();
  await guide
    .getByRole('button', { name: /Brumelune/ })
    .first()
    .click();
  await waitForPicture(page);
  await page.keyboard.press('Escape');
  await expect(listFilter).toBeVisible();
  await expect(chosenChannel(page)).toHaveText('|FR| Brumelune Découverte FHD');

  const opener = page
    .locator('app-live-guide-panel')
    .getByRole('button', { name: 'Open the programme guide' });
  // Opened by keyboard from the button itself, so that there is a place for the focus to return to
  // after Escape.
  await opener.press('Enter');
  await expect(guide.getByText('Playing')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(opener).toBeFocused();
});

test('no way leads to a locked group without the PIN', async ({ desktop, demo }) => {
  const { page } = desktop;
  await addList(page, `${demo}/playlist.m3u`);
  await lockTestStreams(page);
  await linkToAllChannels(page).click();
  await expectNoWayToTestStreams(page);

  await page.keyboard.press('g');
  const guide = page.locator('app-epg-guide');
  // Waits for a channel that isn't locked. A guide not yet drawn would also have no locked
  // channels, and the count of 0 would prove nothing.
  await expect(guide.getByText('Lindwurm Nachrichten').first()).toBeVisible();
  await expect(guide.getByText('HLS, one quality')).toHaveCount(0);
});

test('an untidy list plays as its entries say, with their headers and keys', async ({ desktop, demo }) => {
  const { page } = desktop;
  await page.setViewportSize({ width: 1440, height: 1500 });
  await addList(page, `${demo}/untidy.m3u`);
  // Once hidden, the import panel can't take a click that is meant for something beneath it.
  await page.addStyleTag({ content: 'app-epg-progress-panel { display: none }' });
  const failures = (await playAll(page)).filter((outcome) => outcome.endsWith('fails'));
  // Comparing the whole list names any unexpected failure, and also demands that the one entry
  // with an unusable key does fail.
  expect(failures).toEqual(['A key that no browser has: fails']);
});

test('gives all of a list of 100,000 channels, as for a file to save', async ({ desktop, demo }) => {
  // Busy machines need minutes to read it.
  test.setTimeout(480_000);
  const { page } = desktop;
  await addList(page, `${demo}/playlist.m3u?channels=100000`);
  const [{ _id }] = await page.evaluate(() => window.tivoxDesktop.dbGetAppPlaylists());
  // Counted inside the page, so that a single number crosses to the test and not 100,000 entries.
  // A missing list gives undefined, which fails the comparison.
  const items = await page.evaluate(async (id) => {
    const list = await window.tivoxDesktop.dbGetAppPlaylist(id);
    return list?.playlist?.items.filter(({ raw }) => raw.includes('#EXTINF')).length;
  }, _id);
  expect(items).toBeGreaterThanOrEqual(100_000);
});
