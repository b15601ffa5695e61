/*
 * Refreshes an account while an episode plays, then reloads the page and checks that the marks
 * made by `visitNewSource` have outlived both.
 */
import { waitForNotice } from '../support/notices.ts';
import { dialogOf } from '../support/source-forms.ts';
import { expect, test } from '../support/desktop.ts';
import { expectMarks, visitNewSource } from '../support/source-visit.ts';

test('what is watched and marked in an account is still there after its refresh', async ({
  desktop: { page },
  demo,
}) => {
  await visitNewSource(page, 'Xtream', { 'Server URL': demo, Username: 'demo', Password: 'demo' });

  // A handle stays bound to this very element, unlike a locator. `isConnected` below therefore
  // fails if the refresh has replaced the player, even by one that plays.
  const episode = await page.locator('video').elementHandle();
  await page.getByRole('button', { name: /^Switch source/ }).click();
  await page.getByRole('button', { name: /^More actions/ }).click();
  await page.getByRole('menuitem', { name: /^Refresh/ }).click();
  await waitForNotice(page, 'The playlist was refreshed.', () =>
    dialogOf(page).getByRole('button', { name: 'Yes' }).click(),
  );
  expect(await episode?.evaluate((video: HTMLVideoElement) => video.isConnected && !video.paused)).toBe(true);
  await page.reload();
  await expectMarks(page);
});
