/*
 * Measures how smoothly the page of downloads scrolls while one download keeps reporting progress.
 * fill stores a thousand finished downloads before the desktop version starts with that folder.
 * setUp then starts one more from a local server that never finishes, and waits until the page
 * shows its progress. The server belongs to the input, so that tearDown can close it after the
 * application has ended.
 */
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { startTestHost } from '../library-data.ts';
import type { Measurement } from '../measurement.ts';
import { scroll } from './scrolling.ts';
import { visitDesktop, type Visit } from './visit.ts';

interface Input extends Visit {
  provider: Server;
}

/** A thousand films that are on the disk. */
async function fill(folder: string): Promise<void> {
  const { threads } = await startTestHost(folder);
  const now = new Date().toISOString();
  for (let xtreamId = 1; xtreamId <= 1000; xtreamId++) {
    // Each entry points to the program that runs this, a file that surely exists, as an available
    // download needs.
    await threads.ask('addDownload', {
      playlistId: 'p',
      contentType: 'vod',
      xtreamId,
      title: `Film ${xtreamId}`,
      url: 'http://tv.example.com',
      status: 'completed',
      fileAvailability: 'available',
      filePath: process.execPath,
      createdAt: now,
      updatedAt: now,
      headers: {},
      maxConnections: 1,
    });
  }
  // Ends the threads but keeps the folder, which the desktop version opens next.
  await threads.end();
}

/** Never ends, so that one download runs all the time. */
function pour(): Server {
  // 200,000 bytes each 100 ms make 2 MB a second. The 1e12 bytes announced would take 500,000
  // seconds, more than five days.
  const part = Buffer.alloc(200_000, 'film');
  return createServer((_request, response) => {
    response.writeHead(200, { 'Content-Length': 1e12 });
    const timer = setInterval(() => response.write(part), 100);
    // Without this the timer would go on writing to a closed answer.
    response.once('close', () => clearInterval(timer));
  });
}

export const measurement: Measurement<Input> = {
  name: 'The longest task while 1,000 downloads scroll and one of them runs',
  async setUp() {
    const provider = pour();
    await once(provider.listen(0, '127.0.0.1'), 'listening');
    const visit = await visitDesktop(fill);
    const url = `http://127.0.0.1:${(provider.address() as AddressInfo).port}/film.mkv`;
    // Started through the page's own bridge, as a user's download would be. The number 9999 is not
    // among the stored films 1 to 1,000.
    await visit.page.evaluate(async (url) => {
      const host = window.tivoxDesktop;
      const title = { playlistId: 'p', contentType: 'vod', xtreamId: 9999, title: 'Runs' } as const;
      const downloadFolder = await host.downloadsGetDefaultFolder();
      await host.downloadsStart({ ...title, url, downloadFolder, headers: {} });
    }, url);
    await visit.page.goto(new URL('/workspace/downloads', visit.page.url()).href);
    // The stored downloads are complete, so a progress bar shows that the new one runs.
    await visit.page.getByRole('progressbar').waitFor();
    return { ...visit, provider };
  },
  async run({ page }) {
    await page.locator('app-downloads').evaluate((one) => (one.scrollTop = 0));
    return scroll(page, 'app-downloads', 0, 300);
  },
  answersTime: true,
  limit: { milliseconds: 50 },
  async tearDown({ page, end, provider }) {
    // The thousand stored entries have the ids 1 to 1,000, so the running one is 1001. It is
    // removed while the application still runs.
    await page.evaluate(() => window.tivoxDesktop.downloadsRemove(1001));
    await end();
    // The answer never ends by itself, so its connection has to be cut before the server can
    // close.
    provider.closeAllConnections();
    provider.close();
  },
};
