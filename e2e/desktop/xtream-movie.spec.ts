/*
 * Follows films through failure, restart and loss of a downloaded file, in the real desktop window
 * against the demo server. `openFilm` prepares the tests by storing two accounts on that server
 * and leaving the window at the film in the first. From there the tests press the buttons of the
 * film page and judge by notices, by the position of the video or by the buttons that appear.
 */
import { mkdir, rm } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import { storeSettings } from '../support/settings.ts';

/** Opens the same film in two accounts, that of the user last. */
async function openFilm(page: Page, serverUrl: string, username = 'demo'): Promise<void> {
  // Only the first account takes the given user name; the second is `forever` in all tests. For
  // failover the two must differ, so that one can fail while the other plays.
  const accounts = [
    { _id: 'home', title: 'Home TV', username, password: 'demo', serverUrl },
    { _id: 'box', title: 'Cinema box', username: 'forever', password: 'demo', serverUrl },
  ];
  await page.evaluate(async (sources) => {
    for (const source of sources) await window.tivoxDesktop.dbUpsertAppPlaylist(source);
  }, accounts);
  for (const { _id } of accounts.toReversed()) {
    await page.goto(`${new URL(page.url()).origin}/workspace/xtreams/${_id}/vod/1/1`);
    await expect(page.getByRole('heading', { name: 'The White Meridian' }).first()).toBeVisible();
    await expect(page.getByRole('button', { name: 'EN | Films' })).toBeVisible();
  }
}

test('a film goes on from another account when its own fails', async ({ desktop, demo }) => {
  const { page } = desktop;
  await storeSettings(page, { vodAutoFailover: true });
  // No other test watches films with this account: they share the provider.
  await openFilm(page, demo, 'trial');
  const control = (order: object) => page.request.post(`${demo}/control`, { data: order });
  const path = '/movie/trial/';
  // The order names a path with `trial` in it, which leaves the account `forever` able to deliver
  // the film.
  await control({ path, fail: '403' });
  try {
    await expect(page.getByRole('button', { name: 'Show alternative sources' })).toBeVisible();
    await page.locator('app-movie-actions').getByRole('button', { name: 'Play', exact: true }).click();
    await expect(page.getByText('Switched to Cinema box')).toBeVisible({ timeout: 30_000 });
    // The notice tells only of the switch; a position above 0 shows that the film really runs.
    await expect
      .poll(() => page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime))
      .toBeGreaterThan(0);
  } finally {
    // The server outlives this test, so the failure is lifted even when an expectation above has
    // failed.
    await control({ path, fail: null });
  }
});

test('a film goes on where it was when the window was closed', async ({ desktop, demo }) => {
  await openFilm(desktop.page, demo);
  // `time` and `button` read `desktop.page` at each call, so they also work with the window that
  // opens after the restart.
  const time = () => desktop.page.locator('video').evaluate((video: HTMLVideoElement) => video.currentTime);
  const button = (name: string | RegExp) =>
    desktop.page.locator('app-movie-actions').getByRole('button', { name });
  await button('Play').click();
  await expect.poll(time).toBeGreaterThan(0);
  await desktop.page.locator('video').evaluate((video: HTMLVideoElement) => (video.currentTime = 65));
  // From 65 the film must play on for more than 6 seconds. The position is then past 1:11, whereas
  // the jump itself was to 1:05. The pattern below accepts 1:10 to 1:59, so a position saved only
  // at the jump would not pass.
  await expect.poll(time).toBeGreaterThan(71);
  const address = desktop.page.url();
  // The process is killed rather than asked to quit, so the position must have been stored while
  // the film ran. The address is read before, as the page goes with the process.
  desktop.host.kill();
  await desktop.ended();
  await desktop.start();
  await desktop.page.goto(address);
  await expect(button(/Resume 1:[1-5]\d/)).toBeVisible();
});

test('a film that was downloaded is played from the disk, until its file is gone', async ({
  desktop: { page },
  demo,
}, testInfo) => {
  const folder = testInfo.outputPath('films');
  await mkdir(folder, { recursive: true });
  // The target folder must be set before the download starts.
  await page.evaluate((path) => window.tivoxDesktop.downloadsSelectFolder(path), folder);
  await openFilm(page, demo);
  const actions = page.locator('app-movie-actions');
  await actions.getByRole('button', { name: 'Download', exact: true }).click();
  const playLocal = actions.getByRole('button', { name: 'Play Local' });
  await expect(playLocal).toBeVisible({ timeout: 30_000 });
  await expect(page.getByText('Offline', { exact: true })).toBeVisible();

  // The file vanishes behind the app's back; the click on `Play Local` is what brings this to
  // light and turns the offer back to `Download`.
  await rm(folder, { recursive: true });
  await playLocal.click();
  await expect(page.getByText('no longer available on disk')).toBeVisible();
  await expect(actions.getByRole('button', { name: 'Download', exact: true })).toBeVisible();

  // Whatever closes the player, Escape then leaves the page.
  await actions.getByRole('button', { name: 'Play', exact: true }).click();
  await page.getByRole('button', { name: 'Close player' }).click();
  // The part just played may have turned `Play` into `Resume`, so either may hold the focus.
  await expect(actions.getByRole('button', { name: /^(Play|Resume)/ }).first()).toBeFocused();
});
