import { mkdir, mkdtemp, readFile, rm, stat, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { hasLibmpv } from '../../scripts/test-programs.ts';
import { expect, test } from '../support/desktop.ts';
import { addList, choose as watch } from '../support/live-page.ts';
import { choose, saveSettings } from '../support/settings.ts';

test.skip(!hasLibmpv(), 'libmpv is not installed');

const path = process.env['PATH'] ?? '';
let programs: string;

// In place of what the system opens videos with.
test.beforeAll(async () => {
  programs = await mkdtemp(join(tmpdir(), 'tivox-programs-'));
  // Writes its first argument beside itself, without a line break, so the content can be used as a
  // path directly.
  await writeFile(join(programs, 'xdg-open'), '#!/bin/sh\nprintf %s "$1" > "$0.opened"', { mode: 0o755 });
  // Placed first, the folder wins over the system's own xdg-open.
  process.env['PATH'] = programs + delimiter + path;
});
test.afterAll(async () => {
  process.env['PATH'] = path;
  await rm(programs, { recursive: true });
});

test('a recording goes on beside other channels, and can be watched in the end', async ({
  desktop,
  demo,
}) => {
  const { page } = desktop;
  const folder = test.info().outputPath('recordings');
  await mkdir(folder, { recursive: true });
  await choose(page, {
    Playback: { 'video-player': 'Embedded MPV (Experimental)', 'recording-folder': folder },
  });
  await saveSettings(page);
  await page.getByRole('link', { name: 'Sources' }).click();
  await addList(page, `${demo}/playlist.m3u`);
  const player = page.locator('app-embedded-mpv-player');
  await watch(page, 'MPEG-TS without end');
  await player.getByRole('button', { name: 'Start recording' }).click();
  // "REC 0:00" doesn't match and "REC 0:01" does, so at least a second has been recorded.
  await expect(player.getByText(/REC \d+:(?!00)/)).toBeVisible();

  await watch(page, 'HLS, one quality');
  await expect(player.getByRole('button', { name: 'Start recording' })).toBeEnabled();
  await watch(page, 'MPEG-TS without end');
  await expect(player.getByRole('button', { name: 'Stop recording' })).toBeEnabled();

  // Playwright dismisses dialogs by itself unless somebody listens.
  page.on('dialog', () => {});
  // Closing by this command runs the page's beforeunload handlers, as a user's closing would.
  await (await page.context().newCDPSession(page)).send('Page.close');
  const question = page.getByRole('dialog', { name: 'Recording now' });
  await question.getByRole('button', { name: 'Cancel' }).click();

  await page.getByRole('button', { name: 'Open Downloads (1)' }).click();
  const downloads = page.getByRole('main');
  await downloads.getByRole('button', { name: 'Stop recording' }).click();
  // It has the name of its programme, once the guide is there.
  await downloads.getByRole('button', { name: /^Open details: / }).click();
  await page.getByRole('button', { name: 'Play offline' }).click();
  // The path is noted some time after the click, so a file still missing or too small only leads
  // to another try.
  await expect(async () => {
    const opened = await readFile(join(programs, 'xdg-open.opened'), 'utf8');
    expect(opened).toContain(join(folder, 'MPEG-TS without end'));
    expect((await stat(opened)).size).toBeGreaterThan(100_000);
  }).toPass();
});
