/*
 * Checks the embedded player, whose picture lands in a canvas of the page. A film is opened by
 * what its query says of it, and a second stream by naming the engine. The worker process under
 * the desktop host is then killed, so that the page has to report the loss and recover on Retry.
 * The width of the canvas tells whether the picture of the stream has come.
 */
import { execFileSync } from 'node:child_process';
import type { Locator } from '@playwright/test';
import { expect, test } from '../support/desktop.ts';
import { hasLibmpv } from '../../scripts/test-programs.ts';

test.skip(!hasLibmpv(), 'libmpv is not installed');

/** The one of a host. */
function killMpv(host: number | undefined): void {
  // The names with nothing after = leave out the headings. A line such as "  812 845 node
  // mpv-worker.ts" matches host 812, and the space after the number keeps host 81 from matching it
  // too. The second field, 845, is the process to kill.
  const programs = execFileSync('ps', ['-eo', 'ppid=,pid=,args='], { encoding: 'utf8' }).split('\n');
  const mpv = programs.filter((line) => line.trim().startsWith(`${host} `) && line.includes('mpv-worker.ts'));
  // An undefined host matches no line, so it stops here as well.
  expect(mpv).toHaveLength(1);
  process.kill(Number(mpv[0].trim().split(/\s+/)[1]), 'SIGKILL');
}

const widthOf = (canvas: Locator): Promise<number> =>
  canvas.evaluate((element: HTMLCanvasElement) => element.width);

test('plays in the page what browsers cannot, and gets over the end of mpv', async ({ desktop, demo }) => {
  const { page, host } = desktop;
  const open = (query: Record<string, string>) =>
    page.goto(`${new URL(page.url()).origin}/dev/player?${new URLSearchParams(query)}`);
  const canvas = page.locator('app-embedded-mpv-player canvas');
  const output = page.locator('output');
  // Its provider says that it has AC-3.
  await open({
    src: `${demo}/movie/demo/demo/1.mkv`,
    kind: 'film',
    audio: 'ac3',
    start: '5',
    captions: 'on',
  });
  // The film starts at second 5 and plays on while this waits, hence a range.
  await expect(output).toContainText(/at [5-9].* of 20.0, issue none/);
  // The size of the stream, not that of an empty canvas.
  await expect.poll(() => widthOf(canvas)).toBe(640);
  await page.keyboard.press('Space');
  await expect(page.getByRole('button', { name: 'Play', exact: true }).last()).toBeVisible();
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  const english = (group: string) =>
    page.getByRole('radiogroup', { name: group }).getByRole('radio', { name: 'English' });
  await expect(english('Subtitles'), 'the language of the program').toBeChecked();
  await english('Audio tracks').click();
  await expect(english('Audio tracks')).toBeChecked();

  await open({ src: `${demo}/stream/hevcac3.ts`, engine: 'embedded-mpv' });
  await expect.poll(() => widthOf(canvas)).toBe(320);
  killMpv(host.pid);
  await expect(page.getByText('Embedded MPV playback failed.')).toBeVisible();
  await page.getByRole('button', { name: /^Retry/ }).click();
  await expect.poll(() => widthOf(canvas)).toBe(320);
});
