/*
 * Drives a demo portal into awkward states while a user searches for a film and plays it. The
 * first test sends orders for its own box to the demo server between the user's steps, so that
 * sessions and links end at chosen moments, and then follows the film through a refused connection
 * and a moved portal until it plays. The second one fails the list requests in the browser
 * instead, and checks where the keyboard focus goes after Retry.
 */
import { macWithHabit } from '../demo/stalker/boxes.ts';
import { accessibilityFaults } from './support/accessibility.ts';
import { choose } from './support/source-forms.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

test('finds and plays a film while the portal ends sessions and links', async ({ page, demo }) => {
  // No other test uses this box: they share the portal.
  const macAddress = macWithHabit('no-end');
  // The box goes into each order, so that only the state of this address is meant.
  const control = (order: object) =>
    page.request.post(`${demo}/control`, { data: { box: macAddress, ...order } });
  const forget = (what: string) => control({ forget: what });
  await control({ habits: ['short-links'] });
  const portalUrl = `${demo}/stalker_portal/server/load.php`;
  const box = { _id: 'box', title: 'Box', portalUrl, macAddress };
  const blocked = { ...box, _id: 'blocked', title: 'Old', macAddress: '00:1A:79:00:00:03' };
  await openWithSources(page, '/workspace/sources', [
    box,
    { ...blocked, stalkerAccountInfo: { login: 'me', status: 1 } },
  ]);
  // The first box is let in and the second one refused, so the same dialog is seen with both
  // outcomes.
  for (const [source, text] of [
    ['Box', 'Days left'],
    ['Old', 'The portal refused access for this device.'],
  ]) {
    await choose(page, source, 'Account');
    await expect(page.getByRole('dialog')).toContainText(text);
    await page.getByRole('button', { name: 'Close' }).click();
  }

  await page.getByRole('button', { name: /^Box Stalker/ }).click();
  await page.getByRole('link', { name: 'Search' }).click();
  await expect(page.getByText('Enter at least 3 characters')).toBeVisible();
  // The search page is open already, so the search itself has to cope with the lost session.
  await forget('sessions');
  await page.getByRole('banner').getByRole('searchbox').fill('white meridian');
  const film = page.getByRole('button', { name: 'The White Meridian' }).first();
  await expect(film).toBeVisible();
  expect(await accessibilityFaults(page)).toEqual([]);
  await film.press('Enter');
  const play = page.getByRole('button', { name: 'Play', exact: true });
  await expect(play).toBeVisible();
  await page.goBack();
  await expect(film).toBeVisible();
  await page.goForward();
  await forget('sessions');
  // Cuts off the stream alone; requests to the portal still get through.
  await page.route(/\/play\//, (route) => route.abort('connectionrefused'));
  await play.click();
  const retry = page.getByRole('button', { name: /^Retry/ });
  await expect(retry).toBeVisible();

  // The address that failed is dead by now, so the film needs another one.
  await forget('links');
  // Takes away the cut, so from here on the habits of the portal decide what Retry meets.
  await page.unrouteAll();
  await control({ habits: ['short-links', 'moved'] });
  await retry.click();
  const reason = page.locator('app-playback-diagnostic-panel').getByRole('status');
  await expect(reason).toContainText('The portal has moved to localhost');
  // The reason has to stand alone, without any further facts beside it.
  await expect(reason.locator('.fact')).toHaveCount(0);
  await control({ habits: ['short-links'] });
  await retry.click();
  const time = () => page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime);
  // A time above zero means that the video really runs, not just that a player is there.
  await expect.poll(time).toBeGreaterThan(0);
  await expect(page.locator('mat-snack-bar-container')).toHaveCount(0);
});

test('Tab leads from a search that is tried again to what it finds', async ({ page, demo }) => {
  let isDown = true;
  await page.route(/action=get_ordered_list/, (route) =>
    isDown ? route.fulfill({ status: 502, json: {} }) : route.continue(),
  );
  const box = { _id: 'box', title: 'Box', portalUrl: `${demo}/portal.php`, macAddress: '00:1A:79:00:00:01' };
  await openWithSources(page, '/workspace/stalker/box', [box]);
  await page.getByRole('link', { name: 'Search' }).click();
  // The list of films that was open first offers Retry too.
  await page.getByText('Enter at least 3 characters').waitFor();
  await page.getByRole('banner').getByRole('searchbox').fill('white meridian');
  const retry = page.getByRole('button', { name: 'Retry' });
  await retry.waitFor();
  // Has to come before Retry is pressed, or the new request would fail as well.
  isDown = false;
  await retry.press('Enter');
  const film = page.getByRole('button', { name: 'The White Meridian' }).first();
  await film.waitFor();
  // The Retry button had the focus last; a single Tab from there has to reach the first film
  // found.
  await page.keyboard.press('Tab');
  await expect(film).toBeFocused();
});
