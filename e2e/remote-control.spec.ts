/*
 * Sends the key codes of four television platforms to the app and checks where the focus and the
 * address end up. The first block repeats one test for each platform, with its user agent and its
 * codes for OK and Back. The second block keeps to the first platform and follows longer ways
 * through sources, menus, a notice, a series and channels. Walks with the arrows have to return an
 * empty list, and Back has to undo one step at a time. Where installOnSet is used, a goto or
 * reload follows it before the app is tried.
 */
import type { Locator, Page } from '@playwright/test';
import { addList, chosenChannel, rowOf, waitForPicture } from './support/live-page.ts';
import { installOnSet, pressRemoteKey, walkWithArrows } from './support/remote-control.ts';
import { findSeries } from './support/series-page.ts';
import { openWithSources } from './support/stored-sources.ts';
import { expect, test } from './support/test.ts';

const ENTER = 13;
const WEBKIT = 'AppleWebKit/537.36 (KHTML, like Gecko)';

/** Each platform with the codes of its keys for OK and Back. */
const PLATFORMS = [
  [
    'Tizen',
    `Mozilla/5.0 (SMART-TV; LINUX; Tizen 7.0) ${WEBKIT} 94.0.4606.31/7.0 TV Safari/537.36`,
    ENTER,
    10009,
  ],
  ['webOS', `Mozilla/5.0 (Web0S; Linux/SmartTV) ${WEBKIT} Chrome/94.0 Safari/537.36`, ENTER, 461],
  [
    'Android TV',
    `Mozilla/5.0 (Linux; Android 12; BRAVIA 4K VH2) ${WEBKIT} Chrome/120.0 Safari/537.36`,
    23,
    4,
  ],
  ['Fire TV', `Mozilla/5.0 (Linux; Android 9; AFTSSS) ${WEBKIT} Chrome/120.0 Mobile Safari/537.36`, 23, 4],
] as const;

/**
 * Without a name it matches any dialog, so a count of zero means that none is left open.
 */
const dialog = (page: Page, name?: string): Locator => page.getByRole('dialog', { name });

for (const [platform, userAgent, ok, back] of PLATFORMS) {
  test.describe(`the remote control of ${platform}`, () => {
    // The user agent belongs to the browser context, which exists before a test body runs, so it
    // is set for the block and not inside the test.
    test.use({ userAgent, viewport: { width: 1280, height: 720 } });

    test('reaches and presses everything on the first page, and leads out again', async ({ page }) => {
      await installOnSet(page);
      await page.goto('/');
      const opener = page.getByRole('main').getByRole('button', { name: 'Xtream account' });
      await opener.waitFor();
      expect(await walkWithArrows(page)).toEqual([]);

      // The walk may end on any element, so the focus is put back before OK is sent to whatever
      // holds it.
      await opener.focus();
      await pressRemoteKey(page, ok);
      await dialog(page).getByRole('textbox').first().waitFor();
      expect(await walkWithArrows(page)).toEqual([]);
      await pressRemoteKey(page, back);
      await expect(dialog(page)).toHaveCount(0);
      // Closing must hand the focus back to the button that opened the dialog, or the user would
      // lose their place.
      await expect(opener).toBeFocused();

      // The same key has another effect now that no dialog is open: it asks whether to leave the
      // app.
      await pressRemoteKey(page, back);
      await dialog(page, 'Exit app?').waitFor();
      expect(await walkWithArrows(page)).toEqual([]);
      // Back also answers this question, by closing it and staying in the app.
      await pressRemoteKey(page, back);
      await expect(dialog(page)).toHaveCount(0);
    });
  });
}

test.describe('a remote control', () => {
  // Rows are read by position here: index 1 is the user agent and, below, index 3 the code for
  // Back. Another row in first place would move this whole block to that platform.
  test.use({ userAgent: PLATFORMS[0][1], viewport: { width: 1280, height: 720 } });
  const back = (page: Page): Promise<void> => pressRemoteKey(page, PLATFORMS[0][3]);

  test('reaches everything among sources, and in what opens there', async ({ page }) => {
    await openWithSources(page);
    const first = page.getByRole('main').getByRole('listitem').first();
    // Nothing in the test has set the focus, so the page itself must place it on the first source.
    await expect(first.getByRole('button').first()).toBeFocused();
    expect(await walkWithArrows(page)).toEqual([]);

    const openers = ['Switch source', 'Open command palette', 'Open keyboard shortcuts', 'Add source'];
    for (const name of openers) {
      await page.getByRole('button', { name }).press('Enter');
      await dialog(page).locator('button').first().waitFor();
      // The palette moves its choice itself.
      if (!name.includes('palette')) {
        // The name is passed as a message, so that a failure tells which opener it belongs to.
        expect(await walkWithArrows(page), name).toEqual([]);
      }
      await back(page);
      await expect(dialog(page), name).toHaveCount(0);
    }

    for (const name of ['Home TV', 'Public channels', 'Living room box']) {
      await page.getByRole('button', { name: `More actions: ${name}` }).press('Enter');
      const details = page.getByRole('menuitem', { name: 'Show playlist details' });
      // An opening menu takes the focus when it is there.
      await expect(page.getByRole('menu').locator(':focus')).toHaveCount(1);
      // Goes down until the item has the focus, at most five times, so its place in the menu may
      // differ between sources. If it is two below the focused one, two presses are sent. The
      // focus is read once per round without retrying, which is why it must already be in the
      // menu.
      for (
        let step = 0;
        step < 5 && !(await details.evaluate((one) => one === document.activeElement));
        step++
      )
        await page.keyboard.press('ArrowDown');
      await page.keyboard.press('Enter');
      await dialog(page).getByRole('textbox').first().waitFor();
      expect(await walkWithArrows(page), name).toEqual([]);
      await back(page);
      await expect(dialog(page)).toHaveCount(0);
    }
  });

  test('leads from the sections of a source to the first page, and only asks there what it can do', async ({
    page,
  }) => {
    await openWithSources(page, '/workspace/playlists/public/groups');
    await page.getByRole('button', { name: 'Open keyboard shortcuts' }).focus();
    // A single Back leaves the groups of the source for the dashboard, rather than going through
    // other sections.
    await back(page);
    await expect(page).toHaveURL(/workspace\/dashboard$/);
    await page.getByRole('main').getByRole('link').first().waitFor();
    await back(page);
    await expect(dialog(page)).toHaveCount(0);

    // Up to here Back on the dashboard has opened no dialog. After this call and a reload, the
    // same key offers an Exit button.
    await installOnSet(page);
    await page.reload();
    await page.getByRole('main').getByRole('link').first().waitFor();
    await back(page);
    await dialog(page).getByRole('button', { name: 'Exit' }).press('Enter');
    await expect(page).toHaveTitle('ended');
  });

  test('leads back from a channel to the search that has found it', async ({ page, demo }) => {
    await openWithSources(page, '/workspace/xtreams/account/search?q=Lindwurm', [
      { _id: 'account', title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' },
    ]);
    const found = page
      .getByRole('main')
      .getByRole('button', { name: /Lindwurm Nachrichten/ })
      .first();
    await found.press('Enter');
    await waitForPicture(page);
    await back(page);
    // The search text is part of the address and has to survive the way to the channel and back.
    await expect(page).toHaveURL(/search\?q=Lindwurm/);
    // A locator is looked up anew at each use, so it also finds the result in a page that was
    // drawn again.
    await expect(found).toBeVisible();
  });

  test('reaches the button of a notice', async ({ page }) => {
    await openWithSources(page);
    await page.getByRole('button', { name: 'More actions: Public channels' }).press('Enter');
    await page.getByRole('menuitem', { name: 'Refresh playlist' }).press('Enter');
    const close = page.locator('mat-snack-bar-container').getByRole('button');
    await close.waitFor();
    // Stops as soon as the button has the focus, or after five presses.
    for (let step = 0; step < 5 && !(await close.evaluate((one) => one === document.activeElement)); step++)
      await page.keyboard.press('ArrowDown');
    // It would also go by itself.
    await close.evaluate((one) => (one.onclick = () => void (document.title = 'pressed')));
    await page.keyboard.press('Enter');
    // Enter on a focused button fires a click, so the title proves that the key reached it. The
    // missing notice alone would not, as it also goes with time.
    await expect(page).toHaveTitle('pressed');
    await expect(close).toHaveCount(0);
  });

  test('leads from a series into its player, however late that comes, and from there on', async ({
    page,
    demo,
  }) => {
    const main = page.getByRole('main');
    // The full screen button stands for the player: once it has the focus, the keys have arrived
    // there.
    const expectKeysInPlayer = (): Promise<void> =>
      expect(main.getByRole('button', { name: 'Enter fullscreen' })).toBeFocused();
    // The argument is worked out first, so findSeries uses the page before the sources are opened,
    // and its result completes the address.
    await openWithSources(page, `/workspace/xtreams/account/${await findSeries(page, demo)}`, [
      { _id: 'account', title: 'Home TV', serverUrl: demo, username: 'demo', password: 'demo' },
    ]);
    const play = main.getByRole('button', { name: /^Play first episode/ });
    await play.waitFor();
    // From here on each script request waits 2000 ms, which makes code that is loaded on demand
    // come late. It is set after the play button has appeared, so the series page itself is not
    // slowed down.
    await page.route('**/*.js', async (route) => {
      await new Promise((resolve) => setTimeout(resolve, 2000));
      await route.continue();
    });
    await play.press('Enter');
    // The check keeps retrying, so the focus may arrive after the delay, but it must get there
    // without another key.
    await expectKeysInPlayer();
    await page.unroute('**/*.js');
    // Lets the video pass three seconds before leaving, so there is something to continue from the
    // dashboard. A page without a video counts as 0 and keeps waiting.
    await page.waitForFunction(() => (document.querySelector('video')?.currentTime ?? 0) > 3);

    await page.goto('/workspace/dashboard');
    await main
      .getByRole('link', { name: /^Continue/ })
      .first()
      .press('Enter');
    await expectKeysInPlayer();

    await page.goto('/workspace/xtreams/account/recent');
    await expect(main.getByRole('button', { name: 'The Ferrywoman' }).first()).toBeFocused();
  });

  test('leads to a channel and back, and always shows where it is', async ({ page, demo }) => {
    const main = page.getByRole('main');
    // Keys go to whatever has the focus. Pressing on a locator would move the focus there first
    // and hide a wrong place.
    const press = async (...keys: string[]): Promise<void> => {
      for (const key of keys) await page.keyboard.press(key);
    };
    await page.goto('/');
    await addList(page, `${demo}/playlist.m3u?channels=60`);
    await expect(rowOf(page, 'HLS with qualities').locator('.channel-content')).toBeFocused();

    await page.goto('/workspace/browse');
    await expect(main.getByRole('link', { name: 'HLS with qualities' })).toBeFocused();
    // Two steps to the right of "HLS with qualities" is "MPEG-TS without end", the channel
    // expected next.
    await press('ArrowRight', 'ArrowRight', 'Enter');
    const row = rowOf(page, 'MPEG-TS without end').locator('.channel-content');
    await expect(row).toBeFocused();
    await waitForPicture(page);
    await press('ArrowRight', 'ArrowRight');
    const mainButton = main.getByRole('button', { name: 'Enter fullscreen' });
    await expect(mainButton).toBeFocused();

    // PageDown goes on to DASH and PageUp returns, so the loop ends on the channel it began with,
    // which the check after Back relies on.
    for (const [key, channel] of [
      ['PageDown', 'DASH'],
      ['PageUp', 'MPEG-TS without end'],
    ]) {
      await press(key);
      await expect(chosenChannel(page)).toHaveText(channel);
      // Changing the channel must leave the focus on the player's button.
      await expect(mainButton).toBeFocused();
      // One press to the left reaches the row of the new channel, not that of the one before; the
      // way back to the button takes two.
      await press('ArrowLeft');
      await expect(rowOf(page, channel).first().locator('.channel-content')).toBeFocused();
      await press('ArrowRight', 'ArrowRight');
      await expect(mainButton).toBeFocused();
    }

    await back(page);
    // The focus returns to the channel that was played, not to "HLS with qualities", where it
    // stood when the page was first opened.
    await expect(main.getByRole('link', { name: 'MPEG-TS without end' })).toBeFocused();
    await back(page);
    await expect(page).toHaveURL(/workspace\/dashboard$/);
  });
});
