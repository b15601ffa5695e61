/*
 * Plays real streams from the demo server through a list added by its address. One test follows a
 * new user, and another locks a group and then tries the ways around it: search, links, adding the
 * list again and a second tab. The rest deal with streams that fail, with choosing a channel a
 * second time, and with small windows and accessibility. Most of the steps are shared helpers, and
 * what remains here is mainly the order in which they are put together.
 */
import { accessibilityFaults } from './support/accessibility.ts';
import { addList, choose, linkToAllChannels, playAll, rowOf, waitForPicture } from './support/live-page.ts';
import {
  enterPin,
  expectNoWayToTestStreams,
  expectTestStreamsWithheld,
  lockTestStreams,
  PIN,
  visitAsNewUser,
} from './support/live-visit.ts';
import { expect, test } from './support/test.ts';

test('a new user adds a list, watches, and finds everything again', async ({ page, demo }) => {
  await page.goto('/');
  await visitAsNewUser(page, demo);
});

test('no way leads to a locked group without the PIN', async ({ page, demo }) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await lockTestStreams(page);
  // The page shows the groups at this point, so the address of all channels is made by exchanging
  // that part. It is used below to enter directly, past the links.
  const address = page.url().replace('groups', 'all');
  await linkToAllChannels(page).click();
  await expectNoWayToTestStreams(page);

  // With its address the list could be added anew, without locks.
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  await page.getByRole('button', { name: /^More actions/ }).click();
  await page.getByRole('menuitem', { name: 'Show playlist details' }).click();
  await expect(page.getByLabel('PIN', { exact: true })).toBeFocused();

  // A search that comes with the address must not find the locked channel either.
  await page.goto(`${address}?q=one+quality`);
  await expect(page.getByText('No channels found')).toBeVisible();
  await page.goto(`${address}?url=${encodeURIComponent(`${demo}/playlist.m3u`)}`);
  await expect(page.getByLabel('PIN', { exact: true })).toBeFocused();
  // Leaving the question for the PIN unanswered must keep the group locked.
  await page.keyboard.press('Escape');
  await expectTestStreamsWithheld(page);

  // A page of the same context shares its storage, as a second tab does. Entering the PIN there
  // opens the group in that tab only, which the check on the first page confirms.
  const other = await page.context().newPage();
  await other.goto(address);
  await expectTestStreamsWithheld(other);
  await enterPin(other);
  await choose(other, 'HLS, one quality');
  await waitForPicture(other);
  await expectTestStreamsWithheld(page);

  await other.goto(`${address}?url=${encodeURIComponent(`${demo}/untidy.m3u`)}`);
  await other.getByLabel('PIN', { exact: true }).fill(PIN);
  await other.keyboard.press('Enter');
  await expect(rowOf(other, 'Commas, in a name, twice')).toBeVisible();
  await other.getByRole('button', { name: 'Lock now' }).click();
  await expect(rowOf(other, 'Commas, in a name, twice')).toHaveCount(0);
});

test('an untidy list plays, except for what a browser can not do', async ({ page, demo }) => {
  await page.setViewportSize({ width: 1440, height: 1400 });
  await page.goto('/');
  await addList(page, `${demo}/untidy.m3u`);
  // The failures are compared as a whole list, so the test also breaks when one of these channels
  // begins to play, or when the order changes.
  const failures = (await playAll(page)).filter((outcome) => outcome.endsWith('fails'));
  expect(failures).toEqual([
    'Options behind the address: fails',
    'Options in lines: fails',
    'A key that no browser has: fails',
  ]);
});

test('choosing a channel again tries it again, unless it plays', async ({ page, demo }) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  // Every stream answers 404 until the routes are removed, so the first choice has to fail and the
  // second can succeed.
  await page.route(/\/stream\//, (route) => route.fulfill({ status: 404 }));
  // On a telephone the reason takes more room than a picture, above the list.
  await page.setViewportSize({ width: 360, height: 640 });
  const next = rowOf(page, 'MPEG-TS without end');
  // If the row had no box, NaN would be close to no number, and the comparison below would fail
  // instead of passing by chance.
  const place = (await next.boundingBox())?.y ?? NaN;
  await choose(page, 'HLS, one quality');
  await page.locator('app-playback-diagnostic-panel').waitFor();
  // With no decimals the row may differ by less than half a pixel, so the message above must not
  // push the list down.
  expect((await next.boundingBox())?.y).toBeCloseTo(place, 0);
  await page.unrouteAll();
  await choose(page, 'HLS, one quality');
  await waitForPicture(page);
  // The class marks this very element. A player started anew would bring a video without it.
  await page.locator('video').evaluate((video) => video.classList.add('marked'));
  await rowOf(page, 'HLS, one quality').locator('.channel-content').dblclick();
  // That nothing happens can not be waited for, so a restart is given time to show itself.
  await page.waitForTimeout(300);
  await expect(page.locator('video.marked')).toHaveCount(1);
});

test('a channel can be chosen in a window as low as at 250 % on a small laptop', async ({ page, demo }) => {
  await page.goto('/');
  await addList(page, `${demo}/playlist.m3u`);
  await page.setViewportSize({ width: 546, height: 260 });
  await choose(page, 'HLS, one quality');
  await waitForPicture(page);
  // A trial does all the checks of a click without clicking, so it fails if the row can not be
  // scrolled into view or is covered.
  await rowOf(page, 'DASH').first().click({ trial: true });
});

for (const [theme, width] of [
  ['dark', 1440],
  ['light', 600],
] as const) {
  test(`is accessible in the ${theme} theme, ${width} px wide`, async ({ page, demo }) => {
    await page.setViewportSize({ width, height: 900 });
    await page.emulateMedia({ reducedMotion: 'reduce', colorScheme: theme });
    await page.goto('/');
    await addList(page, `${demo}/playlist.m3u`);
    expect(await accessibilityFaults(page, 'app-video-player')).toEqual([]);
    await choose(page, 'HLS, one quality');
    await waitForPicture(page);
    expect(await accessibilityFaults(page, 'app-video-player')).toEqual([]);
  });
}
