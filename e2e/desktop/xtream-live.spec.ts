import type { Page } from '@playwright/test';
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
  // Each change waits until the server has let go of the stream before.
  test.setTimeout(240_000);
  const { page } = desktop;
  page.setDefaultTimeout(40_000);
  const mpv = { mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null', player: 'mpv' } as const;
  await page.evaluate(
    async ([serverUrl, settings]) => {
      const account = { serverUrl, username: 'one-stream', password: 'demo' };
      await window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', ...account });
      await window.tivoxDesktop.updateSettings(settings);
      localStorage.setItem('hideExternalInfoDialog', 'true');
    },
    [demo, mpv] as const,
  );
  const start = (): Promise<unknown> =>
    page.goto(`${new URL(page.url()).origin}/workspace/xtreams/home/live`);
  await start();
  await openChannels(page);
  const outcomes: Record<string, string> = {};
  const play = async (name: string, act: () => Promise<unknown>): Promise<void> => {
    outcomes[name] = await outcomeOf(page, act);
  };
  await play('a channel', () => channels(page).nth(0).click());
  await play('another one after two that were left at once', async () => {
    for (const index of [1, 2, 3]) await channels(page).nth(index).click();
  });
  await page.getByRole('link', { name: 'Movies', exact: true }).click();
  await page.locator('app-grid-card').first().click();
  await play('a film', () =>
    page.locator('app-movie-actions').getByRole('button', { name: 'Play', exact: true }).click(),
  );
  await openChannels(page);
  const recorded = channels(page)
    .filter({ has: page.locator('.catchup') })
    .first();
  await play('a channel after the film', () => recorded.click());
  await play('its archive', () => page.locator('app-epg-timeline .is-now button').first().click());
  // The keys belong to the guide until then.
  await page.evaluate(() => (document.activeElement as HTMLElement).blur());
  const drawer = await openFullscreenList(page);
  await play('a channel of the list in fullscreen', () => drawer.locator('.channel-content').nth(4).click());
  await page.evaluate(() => document.exitFullscreen());

  await storeSettings(page, { ...mpv, player: 'embedded-mpv' });
  await start();
  await openChannels(page);
  await play('mpv in the page', () => channels(page).nth(1).click());
  await storeSettings(page, mpv);
  await start();
  await openChannels(page);
  const mpvBar = page.getByRole('contentinfo').getByRole('status');
  for (const index of [3, 4]) {
    await channels(page).nth(index).click();
    await expect(mpvBar).toContainText('Playing', { timeout: 40_000 });
  }
  await storeSettings(page, { ...mpv, player: 'videojs' });
  await start();
  await openChannels(page);
  await play('the page again', () => channels(page).nth(0).click());
  expect(Object.values(outcomes), JSON.stringify(outcomes)).toEqual(Array(8).fill('plays'));
});
