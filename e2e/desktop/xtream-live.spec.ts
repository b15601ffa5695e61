/*
 * Plays one stream after another from a demo account that the server has been told to hold for a
 * second, and expects the starts to end in `plays`. `start` stores the chosen player and loads the
 * live page anew, `play` keeps what `outcomeOf` returns under a label, and the last line compares
 * all outcomes together. The steps form a chain: they run in one window, and a step begins while
 * the server may still count the stream of the step before.
 */
import type { Page } from '@playwright/test';
import type { VideoPlayer } from '../../common/settings/app-settings.ts';
import { hasLibmpv, hasMpv } from '../../scripts/test-programs.ts';
import { expect, test } from '../support/desktop.ts';
import { openFullscreenList, outcomeOf } from '../support/live-page.ts';
import { storeSettings } from '../support/settings.ts';

test.skip(!hasMpv() || !hasLibmpv(), 'mpv is not installed');

const channels = (page: Page) => page.locator('app-portal-channels-list .channel-content');

async function openChannels(page: Page): Promise<void> {
  await page.getByRole('link', { name: 'Live TV', exact: true }).click();
  await page.getByRole('button', { name: /UK \| Cinema/ }).click();
  await channels(page).first().waitFor();
}

test('goes from stream to stream while the server still counts the last one', async ({ desktop, demo }) => {
  const { page } = desktop;
  page.setDefaultTimeout(40_000);
  // Long enough to refuse each change at first.
  await page.request.post(`${demo}/control`, { data: { account: 'one-stream', seconds: 1 } });
  // mpv runs without the user's own configuration and without video or sound output, so no window
  // or audio device matters here.
  const mpv = { mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null' };
  await page.evaluate(
    async ([serverUrl, settings]) => {
      const account = { serverUrl, username: 'one-stream', password: 'demo' };
      await window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', ...account });
      await window.tivoxDesktop.updateSettings(settings);
      localStorage.setItem('hideExternalInfoDialog', 'true');
    },
    [demo, mpv] as const,
  );
  const start = async (player: VideoPlayer): Promise<void> => {
    await storeSettings(page, { ...mpv, player });
    await page.goto(`${new URL(page.url()).origin}/workspace/xtreams/home/live`);
    await openChannels(page);
  };
  // Labels must differ: a repeated one would overwrite the earlier outcome, and fewer than the
  // seven expected entries would remain. The two mpv channels aren't among them, as the status bar
  // is checked for those.
  const outcomes: Record<string, string> = {};
  const play = async (name: string, act: () => Promise<unknown>): Promise<void> => {
    outcomes[name] = await outcomeOf(page, act);
  };

  await start('videojs');
  await play('a channel', () => channels(page).nth(0).click());
  await start('mpv');
  const mpvBar = page.getByRole('contentinfo');
  for (const index of [3, 4]) {
    const channel = channels(page).nth(index);
    await channel.click();
    // The name is awaited first, as `Playing` could otherwise still be the status of the channel
    // before.
    await expect(mpvBar).toContainText(await channel.locator('.name').innerText());
    await expect(mpvBar.getByRole('status')).toContainText('Playing', { timeout: 40_000 });
  }
  await start('videojs');
  await play('a channel after mpv', () => channels(page).nth(0).click());
  await play('another one after two that were left at once', async () => {
    // Channels 1 and 2 are left without waiting for them, so the outcome belongs to channel 3.
    for (const index of [1, 2, 3]) await channels(page).nth(index).click();
  });
  await page.getByRole('link', { name: 'Movies', exact: true }).click();
  await page.locator('app-grid-card').first().click();
  await play('a film', () =>
    page.locator('app-movie-actions').getByRole('button', { name: 'Play', exact: true }).click(),
  );
  // Browsers can't play it.
  await expect(page.locator('app-embedded-mpv-player')).toBeVisible();
  await openChannels(page);
  // The next step plays from the archive, so the channel has to carry the catch-up mark.
  const recorded = channels(page)
    .filter({ has: page.locator('.catchup') })
    .first();
  await play('a channel after the film', () => recorded.click());
  await play('its archive', () => page.locator('app-epg-timeline .is-now button').first().click());
  // The keys belong to the guide until then.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  const drawer = await openFullscreenList(page);
  await play('a channel of the list in fullscreen', () => drawer.locator('.channel-content').nth(4).click());
  expect(Object.values(outcomes), JSON.stringify(outcomes)).toEqual(Array(7).fill('plays'));
});
