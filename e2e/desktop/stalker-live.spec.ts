/*
 * Opens a portal of the demo server and goes from television to radio and back. The portal is
 * written into the database with a MAC address made for the habit "short-links", and then opened
 * by its address. Channels are chosen by mouse, by keyboard in fullscreen and with the Next
 * button, and each time playback or the chosen row has to follow. A favorite set on the way is
 * looked up at the end.
 */
import { macWithHabit } from '../../demo/stalker/boxes.ts';
import { expect, test } from '../support/desktop.ts';
import { choose, chosenChannel, openFullscreenList, rowOf, waitForPicture } from '../support/live-page.ts';

test('watches television and radio of a portal whose addresses are good once', async ({ desktop, demo }) => {
  const { page } = desktop;
  await page.evaluate(
    ([portalUrl, macAddress]) =>
      window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'box', title: 'Box', portalUrl, macAddress }),
    [`${demo}/portal.php`, macWithHabit('short-links')] as const,
  );
  await page.goto(`${new URL(page.url()).origin}/workspace/stalker/box/itv`);
  await page.getByRole('button', { name: /^Deutschland/ }).click();
  const channel = 'DE: Lindwurm Nachrichten';
  // Waits until the row has a programme, as the placeholder may stand there first.
  await expect(rowOf(page, channel).locator('.program')).not.toHaveText(/No program/i);
  await choose(page, channel);
  await waitForPicture(page);
  await expect(page.locator('app-live-guide-panel')).toContainText('Lindwurm Nachrichten');
  const drawer = await openFullscreenList(page);
  await drawer.getByRole('searchbox').fill('Kinder 4K');
  // The search has to be down to one row before the arrow key is pressed, otherwise Enter could
  // choose another channel.
  await expect(drawer.locator('.name')).toHaveCount(1);
  await page.keyboard.press('ArrowDown');
  await page.keyboard.press('Enter');
  await expect(drawer.locator('[aria-current="true"] .name')).toHaveText('DE: Elbfunke Kinder 4K');
  await waitForPicture(page);
  // Changing the channel must not end fullscreen, so the player is still the fullscreen element.
  expect(await page.evaluate(() => document.fullscreenElement?.tagName)).toBe('APP-WEB-PLAYER-VIEW');
  await expect(drawer.locator('.channel-content'), 'and may choose another one').toBeFocused();
  await page.evaluate(() => document.exitFullscreen());
  await rowOf(page, channel).getByRole('button', { name: 'Add to favorites' }).click();

  await page.getByRole('link', { name: 'Radio' }).click();
  await expect(rowOf(page, channel)).toHaveCount(0);
  await page.locator('app-channel-list-item .channel-content').first().click();
  // A time above 0 shows that sound really plays. Without an audio element the time counts as 0
  // and the wait goes on.
  await page.waitForFunction(() => (document.querySelector('audio')?.currentTime ?? 0) > 0);
  const station = await chosenChannel(page).innerText();
  await page.getByRole('button', { name: 'Next' }).click();
  await expect(chosenChannel(page)).not.toHaveText(station);

  await page.getByRole('link', { name: 'Live TV' }).click();
  await page.getByRole('button', { name: /^Deutschland/ }).click();
  // The category is opened anew after the visit to the radio, so the mark has to come from what
  // was stored.
  await expect(rowOf(page, channel).getByRole('button', { name: 'Remove from favorites' })).toBeVisible();
});
