/*
 * Kills the desktop program during a download and checks that after a new start the file is
 * completed from where it stopped. A local server acts as the provider: it stalls in its first
 * answer and serves the rest to a request with a range.
 */
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { mkdir, readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, test } from '../support/desktop.ts';

/**
 * Random content makes a piece that is missing, doubled or shifted show up in the comparison at
 * the end.
 */
const film = randomBytes(3e6);

test('a download goes on after the program was killed', async ({ desktop }) => {
  const folder = test.info().outputPath('films');
  await mkdir(folder, { recursive: true });
  const wanted: (string | undefined)[] = [];
  const provider = createServer((request, response) => {
    const { range } = request.headers;
    wanted.push(range);
    // Without a range this is 0 and the whole film is announced. With bytes=1500000- the answer is
    // a 206 for bytes 1500000-2999999/3000000.
    const from = Number(/\d+/.exec(range ?? '')?.[0] ?? 0);
    const rest = { 'Content-Range': `bytes ${from}-${film.length - 1}/${film.length}` };
    response.writeHead(from ? 206 : 200, { 'Content-Length': film.length - from, ...(from ? rest : {}) });
    // The first answer announces 3,000,000 bytes, sends 2,000,000 and stays open, so the download
    // is still running when the program is killed.
    if (from) response.end(film.subarray(from));
    else response.write(film.subarray(0, 2e6));
  });
  await once(provider.listen(0, '127.0.0.1'), 'listening');
  const url = `http://127.0.0.1:${(provider.address() as AddressInfo).port}/film.mkv`;

  await desktop.page.evaluate(
    async ([folder, url]) => {
      const { downloadsSelectFolder, downloadsStart } = window.tivoxDesktop;
      const downloadFolder = await downloadsSelectFolder(folder);
      const title = {
        playlistId: 'p',
        contentType: 'vod',
        xtreamId: 1,
        title: 'The long way north',
      } as const;
      await downloadsStart({ ...title, url, downloadFolder, headers: {} });
    },
    [folder, url],
  );
  const bytes = () =>
    desktop.page.evaluate(async () => (await window.tivoxDesktop.downloadsGet(1))?.bytesDownloaded);
  await expect.poll(bytes).toBeGreaterThan(1e6);
  // SIGKILL cannot be caught, so the program gets no chance to save anything on its way out.
  desktop.host.kill('SIGKILL');
  await desktop.ended();

  await desktop.start();
  // Taken after the new start, because the earlier page went down with the program.
  const { page } = desktop;
  await page.getByRole('button', { name: /^Open Downloads/i }).click();
  await expect(page.getByText('Queued')).toBeVisible();
  // By itself it goes on half a minute after the start.
  await page.getByRole('button', { name: 'Pause The long way north' }).click();
  await page.getByRole('button', { name: 'Resume The long way north' }).click();
  await page.getByRole('button', { name: 'Open details: The long way north' }).click();
  await expect(page.getByRole('button', { name: 'Play offline' })).toBeEnabled();
  await page.getByRole('button', { name: 'Back' }).first().click();
  await expect(page.getByRole('button', { name: 'Open details: The long way north' })).toBeVisible();
  await page.goBack();
  await expect(page).not.toHaveURL(/downloads/);
  expect((await readFile(`${folder}/The long way north.mkv`)).equals(film)).toBe(true);
  // Exactly two requests: one for the whole film, then one from byte 100000 or later, so the
  // download did not begin again.
  expect(wanted).toEqual([undefined, expect.stringMatching(/^bytes=\d{6,}-$/)]);
  provider.close();
});
