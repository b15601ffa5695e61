import { spawnSync } from 'node:child_process';
import { accessibilityFaults } from '../support/accessibility.ts';
import { expect, test } from '../support/desktop.ts';

test.skip(spawnSync('mpv', ['--version']).status !== 0, 'mpv is not installed');

test('plays a film in mpv, keeps its place and closes the player', async ({ desktop, demo }) => {
  const { page } = desktop;
  await page.evaluate(async () => {
    await window.tivoxDesktop.updateSettings({ mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null' });
    await window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', serverUrl: 'http://tv' });
  });
  const film = encodeURIComponent(`${demo}/movie/demo/demo/1.mp4`);
  await page.goto(`${new URL(page.url()).origin}/dev/widgets?only=external-players&src=${film}`);
  await page.getByRole('button', { name: /in mpv/ }).click();
  await expect(page.locator('.last-event')).toHaveText('playing');

  await page.getByRole('link', { name: 'Sources' }).click();
  const card = page.getByRole('contentinfo');
  await expect(card).toContainText('Rivers');
  await expect(card.getByRole('status')).toContainText('Playing');
  expect(await accessibilityFaults(page, 'footer')).toEqual([]);
  const position = () =>
    page.evaluate(async () => {
      const saved = await window.tivoxDesktop.dbGetPlaybackPosition('home', 1, 'vod');
      return saved?.positionSeconds ?? 0;
    });
  await expect.poll(position, { timeout: 15_000 }).toBeGreaterThanOrEqual(30);

  await card.getByRole('button', { name: 'Close player' }).click();
  await expect(card).toHaveCount(0);
});
