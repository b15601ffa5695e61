/*
 * Clicks links of the rail one after another within the page and answers the slowest time until
 * the page behind a link is drawn. The clicks and the clock both run in the browser, so messages
 * to the test process aren't counted.
 */
import { addList } from '../../e2e/support/live-page.ts';
import type { Measurement } from '../measurement.ts';
import { endVisit, visitWeb, type Visit } from './visit.ts';

/**
 * Each selector names the page around the rows as well. Live TV and Groups have the same kind of
 * row, so the row alone would match before the page has changed.
 */
const LINKS = {
  Sources: 'app-workspace-sources app-playlist-item',
  'Live TV': 'app-video-player app-channel-list-item',
  Groups: 'app-groups-view app-channel-list-item',
};

export const measurement: Measurement<Visit> = {
  name: 'From the click on a link of the rail to the page that it shows',
  async setUp() {
    const visit = await visitWeb();
    await addList(visit.page, `${visit.demo}/playlist.m3u`);
    return visit;
  },
  run: ({ page }) =>
    page.evaluate(async (links) => {
      let slowest = 0;
      for (const [name, shown] of Object.entries(links)) {
        const begin = performance.now();
        const link = document.querySelector<HTMLElement>(`app-workspace-shell-rail a[aria-label="${name}"]`);
        if (!link) throw new Error(`The rail has no link "${name}"`);
        link.click();
        while (!document.querySelector(shown)) await new Promise(requestAnimationFrame);
        // The timer fires after the frame has been drawn, so the drawing is part of the time.
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
        slowest = Math.max(slowest, performance.now() - begin);
        // What the page does afterwards doesn't count for the next click.
        await new Promise((rested) => setTimeout(rested, 500));
      }
      return slowest;
    }, LINKS),
  answersTime: true,
  limit: { milliseconds: 100 },
  tearDown: endVisit,
};
