/*
 * Runs the shared life of a channel once for each kind, storing the source through the desktop
 * bridge before opening its path.
 */
import { test } from '../support/desktop.ts';
import { goThroughLife, KINDS_OF_CHANNELS } from '../support/live-life.ts';

for (const kind of KINDS_OF_CHANNELS)
  test(`in the window a channel of ${kind} says what becomes of it, and goes on`, async ({ desktop }) => {
    await goThroughLife(desktop.page, kind, async (page, source, path) => {
      await page.evaluate((record) => window.tivoxDesktop.dbUpsertAppPlaylist(record), source);
      await page.goto(new URL(path, page.url()).href);
    });
  });
