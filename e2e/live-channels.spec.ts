/*
 * Makes one test for each kind of channel and leaves the steps to goThroughLife, handing it a way
 * to open a path with the given source stored.
 */
import { goThroughLife, KINDS_OF_CHANNELS } from './support/live-life.ts';
import { openWithSources } from './support/stored-sources.ts';
import { test } from './support/test.ts';

for (const kind of KINDS_OF_CHANNELS)
  test(`a channel of ${kind} says what becomes of it, and goes on when it can`, async ({ page }) => {
    await goThroughLife(page, kind, (_page, source, path) => openWithSources(page, path, [source]));
  });
