/*
 * Changes settings through the form and checks what the window, the player or the host then does
 * differently. The usual path is to choose values, save, and watch the effect elsewhere: in the
 * guide of a channel, in the arguments mpv was started with, or in the answers to requests. Two
 * tests close the window and start it again, after which desktop.page is a new page and has to be
 * read anew. Discarded or unsaved changes are followed as well.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { chmod, readFile, writeFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import { addList, choose as watch, openListAnew, rowOf } from '../support/live-page.ts';
import { choose, openSettings, saveSettings, setting, unsavedBar } from '../support/settings.ts';
import { add } from '../support/source-forms.ts';
import { hasMpv } from '../../scripts/test-programs.ts';

/** A guide with a programme an hour before the one that runs now. */
function guide(): string {
  // Gives a time in UTC as 14 digits. The non-digits are removed and the milliseconds cut off, so
  // a time of 12:30:05.123 ends in 123005.
  const at = (minutes: number): string =>
    new Date(Date.now() + minutes * 60_000).toISOString().replace(/\D/g, '').slice(0, 14);
  const programme = (title: string, start: number): string =>
    `<programme channel="test2.demo.uk" start="${at(start)}" stop="${at(start + 60)}"><title>${title}</title></programme>`;
  // In minutes from now, "Before" runs from -90 to -30 and "Now" from -30 to 30, so without an
  // offset the second one is on.
  return `<tv><channel id="test2.demo.uk"/>${programme('Before', -90)}${programme('Now', -30)}</tv>`;
}

test('a guide of the settings is shown as a list, and later than it says', async ({ desktop, demo }) => {
  const { page } = desktop;
  const path = test.info().outputPath('guide.xml');
  await writeFile(path, guide());
  // The tvg-id equals the channel id in the guide, which is what ties the programmes to this
  // channel.
  const list = `#EXTINF:-1 tvg-id="test2.demo.uk",HLS, one quality\n${demo}/stream/2.m3u8`;
  await add(page, 'M3U text', { 'Paste the playlist text': list });
  const now = page.locator('app-epg-list-view [data-when=now]');
  await choose(page, { EPG: { 'epg-view-mode': 'List', 'epg-offset': '60' } });
  const sources = setting(page, 'epg-sources');
  await sources.getByRole('button', { name: 'Add EPG source' }).click();
  await sources.getByRole('textbox').fill(path);
  await saveSettings(page);

  await openListAnew(page);
  await watch(page, 'HLS, one quality');
  // The offset of 60 minutes moves "Before" from -90..-30 to -30..30, so it is the one that runs
  // now, and "Now" starts only in half an hour.
  await expect(now).toContainText('Before');

  await openSettings(page, 'EPG');
  // This value is never saved. Discard has to bring back the full path from the last save.
  await sources.getByRole('textbox').fill('guide.xml');
  await page.getByRole('button', { name: 'Discard' }).click();
  await expect(sources.getByRole('textbox')).toHaveValue(path);
  await sources.getByRole('button', { name: 'Remove EPG source' }).click();
  await expect(sources).toContainText('No EPG sources yet');
  await saveSettings(page);
  await page.reload();
  await expect(sources).toContainText('No EPG sources yet');
});

test('mpv starts as the settings say', async ({ desktop, demo }) => {
  test.skip(!hasMpv(), 'mpv is not installed');
  const { page, host } = desktop;
  const path = test.info().outputPath('my mpv');
  // Stands in for mpv: it adds one line with its arguments to a log beside itself, then exec puts
  // mpv in place of the shell. That leaves mpv a direct child of the host, where ps looks for it
  // below. The space in the file name checks that the path is passed on whole.
  await writeFile(path, `#!/bin/sh\necho "$@" >> "$0.log"\nexec mpv "$@"\n`);
  await chmod(path, 0o755);
  // One entry for each start. Before the first start there is no log, which counts as an empty
  // list.
  const starts = async (): Promise<string[]> =>
    (await readFile(`${path}.log`, 'utf8').catch(() => '')).split('\n').filter(Boolean);

  await addList(page, `${demo}/playlist.m3u`);
  await page.evaluate(() => localStorage.setItem('hideExternalInfoDialog', 'true'));
  // The path has spaces around it, and the arguments have an empty line and an indented one. The
  // log further down shows them cleaned up to "--no-config --vo=null --ao=null".
  await choose(page, {
    Playback: {
      'video-player': 'MPV player',
      'external-player-double-click': true,
      'mpv-player-path': ` ${path} `,
      'mpv-player-arguments': '--no-config\n\n  --vo=null\n--ao=null\n',
      'mpv-reuse-instance': true,
    },
  });
  await saveSettings(page);
  await openListAnew(page);
  await watch(page, 'HLS, one quality');
  await expect(rowOf(page, 'HLS, one quality').locator('[aria-current]')).toBeVisible();
  // A single click selects the channel but must not start the external player, as double click is
  // switched on.
  expect(await starts()).toEqual([]);
  const card = page.getByRole('contentinfo');
  for (const channel of ['HLS, one quality', 'MPEG-TS without end']) {
    await rowOf(page, channel).locator('.channel-content').first().dblclick();
    await expect(card).toContainText(channel);
    await expect(card.getByRole('status')).toContainText('Playing');
  }
  // Two channels were played, yet there is one line in the log: the running mpv was used again for
  // the second.
  expect(await starts()).toEqual([expect.stringContaining('--no-config --vo=null --ao=null')]);

  await choose(page, { Playback: { 'show-external-playback-bar': false } });
  await saveSettings(page);
  await expect(card).toHaveCount(0);
  // Hiding the bar must not end the player, so mpv is still looked for among the children of the
  // host.
  expect(spawnSync('ps', ['--ppid', String(host.pid), '-o', 'comm=']).stdout.toString()).toContain('mpv');
});

/** What the last of several requests to a portal that is gone ends with. */
async function lastOfRequests(page: Page, url: string): Promise<string> {
  return page.evaluate(async (portal) => {
    const params = { username: 'a', password: 'b', action: 'get_live_categories' };
    // A failed request is turned into its message, so the loop goes on after it and the caller can
    // compare plain text.
    const ask = (): Promise<string> =>
      window.tivoxDesktop.xtreamRequest({ url: portal, params }).then(
        () => 'answered',
        ({ message }: Error) => message,
      );
    // The five requests run one after the other, and their results are dropped. The sixth is the
    // one whose answer counts.
    for (let request = 0; request < 5; request++) await ask();
    return ask();
  }, url);
}

test('the window opens as wanted, and portals that are gone are asked again', async ({ desktop }) => {
  const gone = createServer();
  await once(gone.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(gone.address() as AddressInfo).port}`;
  // The server was opened just to get a port. Once it is closed, requests to that address find
  // nobody there.
  gone.close();
  expect(await lastOfRequests(desktop.page, url)).toContain('skipped');
  await choose(desktop.page, {
    General: { 'startup-window-mode': 'Fullscreen', 'portal-connectivity-guard': false },
  });
  await expect(setting(desktop.page, 'portal-connectivity-guard')).toContainText('run independently');
  await saveSettings(desktop.page);
  // With the guard off, the same six requests end with another error, so the last one was really
  // tried and not skipped.
  expect(await lastOfRequests(desktop.page, url)).not.toContain('skipped');

  await desktop.page.close();
  await desktop.ended();
  await desktop.start();
  // Playwright has no call for the state of a window, so the browser is asked over its own
  // protocol.
  const browser = await desktop.page.context().newCDPSession(desktop.page);
  const { bounds } = await browser.send('Browser.getWindowForTarget');
  expect(bounds.windowState).toBe('fullscreen');
});

test('the window asks about unsaved changes before it closes or loads anew', async ({ desktop }) => {
  const { page } = desktop;
  // Playwright dismisses dialogs by itself as long as nobody listens. The empty listener stops
  // that, so it doesn't answer in place of the app.
  page.on('dialog', () => {});
  const browser = await page.context().newCDPSession(page);
  await choose(page, { Playback: { 'video-player': 'ArtPlayer' } });
  const question = page.getByRole('dialog', { name: 'Unsaved changes' });
  // Cancel has to keep both the page and its changes, whichever way it was asked to go. The way is
  // also given as the message, to tell the two rounds apart when one fails.
  for (const way of ['Page.reload', 'Page.close'] as const) {
    await browser.send(way);
    await question.getByRole('button', { name: 'Cancel' }).click();
    await expect(question, way).toHaveCount(0);
    await expect(unsavedBar(page), way).toBeVisible();
  }
  await browser.send('Page.close');
  await question.getByRole('button', { name: 'Save' }).click();
  // Saving also lets the close go through, so the program ends by itself with code 0.
  expect(await desktop.ended()).toBe(0);
  await desktop.start();
  await openSettings(desktop.page, 'Playback');
  await expect(setting(desktop.page, 'video-player')).toContainText('ArtPlayer');
});
