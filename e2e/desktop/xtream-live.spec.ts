import { expect, test } from '../support/desktop.ts';
import { waitForPicture } from '../support/live-page.ts';
import { storeSettings } from '../support/settings.ts';
import { hasMpv } from '../../scripts/test-programs.ts';

test.skip(!hasMpv(), 'mpv is not installed');

test('changes channels, also to mpv, while the server still counts the last one', async ({
  desktop,
  demo,
}) => {
  test.setTimeout(120_000);
  const { page } = desktop;
  const players = { mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null', player: 'mpv' } as const;
  await page.evaluate(
    async ([serverUrl, settings]) => {
      const account = { serverUrl, username: 'one-stream', password: 'demo' };
      await window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', ...account });
      await window.tivoxDesktop.updateSettings(settings);
      localStorage.setItem('hideExternalInfoDialog', 'true');
    },
    [demo, players] as const,
  );
  const open = async (): Promise<void> => {
    await page.goto(`${new URL(page.url()).origin}/workspace/xtreams/home/live`);
    await page.getByRole('button', { name: /UK \| Cinema/ }).click();
  };
  const channels = page.locator('app-portal-channels-list .channel-content');
  await open();
  for (const index of [0, 1]) {
    await channels.nth(index).click();
    await waitForPicture(page);
    await expect(page.locator('app-playback-diagnostic-panel')).toHaveCount(0);
  }

  await storeSettings(page, players);
  await open();
  await channels.nth(2).click();
  await expect(page.getByRole('contentinfo').getByRole('status')).toContainText('Playing', {
    timeout: 40_000,
  });
});
