/*
 * Plays a channel in the browser and checks that neither a key, a menu nor any text on the way
 * offers a programme guide.
 */
import { addList, choose, rowOf, waitForPicture } from './support/live-page.ts';
import { expect, test } from './support/test.ts';

test('offers nothing of a programme guide, which only the desktop window has', async ({ page, demo }) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await choose(page, 'HLS, one quality');
  await waitForPicture(page);
  // A guide opened by this key would be caught by the check of the main region's words below.
  await page.keyboard.press('g');
  await rowOf(page, 'HLS, one quality').click({ button: 'right' });
  // Given a list, toHaveText compares the number of entries too, so a second menu item would fail.
  await expect(page.getByRole('menuitem')).toHaveText([/Show channel details/]);
  await page.keyboard.press('Escape');
  await expect(page.getByRole('main')).not.toContainText(/program|guide|epg/i);
  await expect(page.getByRole('button', { name: /guide|epg/i })).toHaveCount(0);

  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await page.getByRole('button', { name: /^More actions/ }).click();
  await page.getByRole('menuitem', { name: 'Show playlist details' }).click();
  // Awaited first, since the check after it would also pass on a dialog that is still empty.
  await expect(page.getByRole('dialog').getByLabel('Playlist URL')).toBeVisible();
  await expect(page.getByRole('dialog')).not.toContainText('EPG');
});
