/*
 * Plays a film and live channels in mpv processes of their own, while the page shows a card for
 * them in its footer. The first test follows one film through a reload until its position is
 * stored and its player is closed. The second counts the processes under the host, to see that
 * only the user's lock ends them and not the passing of time.
 */
import { spawnSync } from 'node:child_process';
import { accessibilityFaults } from '../support/accessibility.ts';
import { type Desktop, expect, test } from '../support/desktop.ts';
import { addList, choose, linkToAllChannels } from '../support/live-page.ts';
import { enterPin, lockTestStreams } from '../support/live-visit.ts';
import { storeSettings } from '../support/settings.ts';
import { hasMpv } from '../../scripts/test-programs.ts';

test.skip(!hasMpv(), 'mpv is not installed');

/**
 * Counts the pieces between the names: "mpv\nmpv\n" splits into three, which makes 2, and no
 * output makes 0.
 */
const runningPlayers = ({ host }: Desktop): number =>
  spawnSync('ps', ['--ppid', String(host.pid), '-o', 'comm='])
    .stdout.toString()
    .split('mpv').length - 1;

test('plays a film in mpv, keeps its place and closes the player', async ({ desktop, demo }) => {
  const { page } = desktop;
  // With null outputs mpv needs neither a screen nor a sound device, and --no-config keeps the
  // machine's own settings out.
  await storeSettings(page, { mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null' });
  await page.evaluate(() =>
    window.tivoxDesktop.dbUpsertAppPlaylist({ _id: 'home', title: 'Home TV', serverUrl: 'http://tv' }),
  );
  const film = encodeURIComponent(`${demo}/movie/demo/demo/1.mp4`);
  await page.goto(`${new URL(page.url()).origin}/dev/widgets?only=external-players&src=${film}`);
  await page.getByRole('button', { name: /in mpv/ }).click();
  await expect(page.locator('.last-event')).toHaveText('playing');

  await page.getByRole('link', { name: 'Sources' }).click();
  const card = page.getByRole('contentinfo');
  await expect(card).toContainText('Rivers');
  await expect(card.getByRole('status')).toContainText('Playing');
  expect(await accessibilityFaults(page, 'footer')).toEqual([]);
  // The reload drops what the page held in memory, so the card has to be filled anew from a player
  // that runs on.
  await page.reload();
  await expect(card.getByRole('status')).toContainText('Playing');
  const position = () =>
    page.evaluate(async () => {
      // Until a position is stored this gives 0, and the poll goes on.
      const saved = await window.tivoxDesktop.dbGetPlaybackPosition('home', 1, 'vod');
      return saved?.positionSeconds ?? 0;
    });
  await expect.poll(position).toBeGreaterThanOrEqual(30);

  await card.getByRole('button', { name: 'Close player' }).click();
  await expect(card).toHaveCount(0);
});

test('leaves locked channels in mpv until the user locks, and then closes each of them', async ({
  desktop,
  demo,
}) => {
  const { page } = desktop;
  await addList(page, `${demo}/playlist.m3u`);
  await lockTestStreams(page);
  // Without reuse the second channel gets a process beside the first, which is why two are
  // expected below.
  const players = { mpvPlayerArguments: '--no-config\n--vo=null\n--ao=null', mpvReuseInstance: false };
  await page.evaluate((settings) => {
    localStorage.setItem('hideExternalInfoDialog', 'true');
    return window.tivoxDesktop.updateSettings(settings);
  }, players);
  await storeSettings(page, { ...players, player: 'mpv', parentalLockRelockMinutes: 5 });
  // The clock is replaced before the reload, so that the timers of the loaded page already follow
  // it.
  await page.clock.install();
  await page.reload();
  await enterPin(page);
  await linkToAllChannels(page).click();
  const card = page.getByRole('contentinfo');
  for (const channel of ['HLS, one quality', 'MPEG-TS without end']) {
    await choose(page, channel);
    await expect(card).toContainText(channel);
    await expect(card.getByRole('status')).toContainText('Playing');
  }
  expect(runningPlayers(desktop)).toBe(2);

  // Two jumps make 60 minutes against a relock after 5. One jump fires a due timer at most once,
  // so the second reaches those that were set again during the first.
  await page.clock.fastForward('30:00');
  await page.clock.fastForward('30:00');
  await expect(card.getByRole('status')).toContainText('Playing');
  await page.getByRole('button', { name: 'Lock now' }).click();
  // The processes end some time after the click, hence the poll.
  await expect.poll(() => runningPlayers(desktop)).toBe(0);
  await expect(card).toHaveCount(0);
});
