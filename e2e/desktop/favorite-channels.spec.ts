/*
 * Takes the favourites of two portals, one of which doesn't answer, through playing, sorting and
 * locking. The records are written straight through the desktop bridge, with times that settle the
 * order at the start. A row is then moved by pointer and by keyboard, and the order of the last
 * three is remembered. Locking has to hide the channels of the locked genre, and the PIN has to
 * bring them back in that same order.
 */
import { USUAL_MACS } from '../../demo/stalker/boxes.ts';
import { accessibilityFaults } from '../support/accessibility.ts';
import { expect, test } from '../support/desktop.ts';
import { waitForPicture } from '../support/live-page.ts';
import { enterPin, PIN } from '../support/live-visit.ts';
import { storeParentalLock } from '../support/parental-lock.ts';

test('favourite channels of several sources play, keep the order that they are given, and end with the lock', async ({
  desktop: { page },
  demo,
}) => {
  const origin = new URL(page.url()).origin;
  await page.evaluate(
    async ([url, macAddress]) => {
      const host = window.tivoxDesktop;
      // The first channel is the newest: of 60, number 1 is added 60 seconds into the year and
      // number 60 one second into it. The later year puts the channel of "gone" before them all.
      const channels = (name: string, count: number, year: number) =>
        Array.from({ length: count }, (_, index) => ({
          ...{
            id: `${index + 1}`,
            name: `${name} ${index + 1}`,
            cmd: `ffrt http://localhost/ch/${index + 1}_`,
          },
          ...{ category_id: 'itv', tv_genre_id: '1', use_http_tmp_link: '1' },
          added_at: new Date(year, 0, 1, 0, 0, count - index).toISOString(),
        }));
      for (const [_id, portalUrl, count, year] of [
        ['home', `${url}/portal.php`, 60, 2020],
        ['gone', 'http://127.0.0.1:1024/portal.php', 1, 2021],
      ] as const) {
        const favorites = channels(_id, count, year);
        await host.dbUpsertAppPlaylist({ _id, title: _id, portalUrl, macAddress, favorites });
      }
    },
    [demo, USUAL_MACS[0]],
  );
  // The lock covers genre 1 of "home" alone, which is the genre of its channels here. "gone" has
  // no entry, so its channel is still listed after locking.
  await storeParentalLock(page, PIN, { home: { stalker: { itv: ['1'] } } });
  await page.goto(`${origin}/workspace/global-favorites`);
  await enterPin(page);

  const list = page.locator('app-global-favorites-list');
  const row = (name: string) =>
    list.locator('app-channel-list-item', { has: page.getByText(name, { exact: true }) });
  const names = () => list.locator('.name').allInnerTexts();
  await expect(row('home 2')).toContainText(/\d\d:\d\d/);
  expect(await accessibilityFaults(page, 'app-unified-live-tab')).toEqual([]);

  // A source that doesn't answer leaves the others alone.
  await row('home 2').locator('.channel-content').click();
  await waitForPicture(page);
  await row('gone 1').locator('.channel-content').click();
  await expect(page.getByText('Could not reach the server')).toBeVisible();
  await expect(page.locator('app-live-stage').getByRole('button', { name: 'Retry' })).toBeVisible();
  await expect(list.locator('[aria-current]')).toContainText('gone 1');
  // The click takes the keyboard away from the row, so that PageDown is pressed in the stage.
  await page.locator('app-live-stage').click({ position: { x: 10, y: 10 } });
  await page.keyboard.press('PageDown');
  await expect(list.locator('[aria-current]')).toContainText('home 1');

  // Past the end of what is drawn, and by keyboard.
  const before = await names();
  const handle = await list.locator('[data-drag-handle]').first().boundingBox();
  const end = await list.boundingBox();
  // An element that isn't drawn has no box, and the drag would have no coordinates.
  if (!handle || !end) throw new Error('There is nothing to drag');
  await page.mouse.move(handle.x + 5, handle.y + 5);
  await page.mouse.down();
  // Several steps send moves on the way, as a hand would, and the last one stops 5 pixels above
  // the lower edge.
  await page.mouse.move(handle.x + 5, end.y + end.height - 5, { steps: 4 });
  // The list scrolls on under the pointer.
  const below = () =>
    list
      .locator('cdk-virtual-scroll-viewport')
      .evaluate((view) => view.scrollHeight - view.scrollTop - view.clientHeight);
  await expect.poll(below).toBeLessThan(1);
  await page.mouse.up();
  await expect(list.locator('.name').last()).toHaveText(before[0]);
  await list.locator('.channel-content').last().press('Alt+ArrowUp');
  await expect(list.locator('.name').last()).toHaveText('home 60');
  // This goes to whatever has the focus, so it works only if the focus went along with the moved
  // row. Two presses take the row from last to third from the end.
  await page.keyboard.press('Alt+ArrowUp');
  await expect(list.locator('.name').nth(-3)).toHaveText(before[0]);
  await expect(row(before[0]).locator('.channel-content')).toBeFocused();
  // Only drawn rows can be read, so the last three are the end of the list only while it is
  // scrolled down.
  const order = (await names()).slice(-3);

  await page.getByRole('button', { name: 'Lock now' }).click();
  await expect(page.locator('video')).toHaveCount(0);
  await expect(list.locator('.name')).toHaveText(['gone 1']);
  await enterPin(page);
  await expect(row('home 2')).toBeVisible();
  // After the lock the list is drawn from its top again, and End brings the compared rows into
  // view.
  await list.locator('.channel-content').first().press('End');
  await expect.poll(async () => (await names()).slice(-3)).toEqual(order);
});
