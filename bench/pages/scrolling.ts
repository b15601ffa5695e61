/*
 * Measures how long the page's thread is blocked while lists, grids and guides scroll, and how
 * much work it is to open the full guide. The exported `scroll` moves an element frame by frame
 * inside a `pageWork` trace, and other benchmarks use it too. The setups bring the page to the
 * state in which it scrolls. Where a measurement puts a scroller back to its start, it does so
 * before the trace begins.
 */
import type { Page } from '@playwright/test';
import { addList, choose, waitForPicture } from '../../e2e/support/live-page.ts';
import type { Measurement } from '../measurement.ts';
import { pageWork } from './page-work.ts';
import { endVisit, visitDesktop, visitWeb, type Visit } from './visit.ts';

/** The longest task of the page while it scrolls by so many pixels in each frame. */
export async function scroll(page: Page, selector: string, x: number, y: number): Promise<number> {
  const scroller = page.locator(selector);
  const { longestTask } = await pageWork(page, () =>
    scroller.evaluate(
      async (one, by) => {
        // One step for each frame, 100 in all, so 300 pixels a step make 30,000. At the end of the
        // content the browser stops moving, though the steps go on.
        for (let step = 0; step < 100; step++) {
          one.scrollBy(by.x, by.y);
          await new Promise(requestAnimationFrame);
        }
      },
      { x, y },
    ),
  );
  return longestTask;
}

const limit = { milliseconds: 50 };

async function showWidgets(section: string): Promise<Visit> {
  const visit = await visitWeb(`/dev/widgets?only=${section}`);
  await visit.page.locator(`#${section} .list button:visible`).first().waitFor();
  return visit;
}

async function showFullGuide(): Promise<Visit> {
  const visit = await visitDesktop();
  const { page, demo } = visit;
  // The list and the guide are asked for with the same size, so both speak of 1,000 channels and
  // 14 days.
  const size = 'channels=1000&days=14';
  await addList(page, `${demo}/playlist.m3u?${size}`);
  await page.evaluate(async (url) => {
    const trust = { trustedPrivateNetworkEpgUrls: [url], trustedInsecureTlsHosts: [] };
    await window.tivoxDesktop.forceFetchEpg(url, trust);
  }, `${demo}/guide.xml?${size}`);
  await choose(page, 'HLS, one quality');
  await waitForPicture(page);
  return visit;
}

async function openFullGuide({ page }: Visit): Promise<void> {
  await page.keyboard.press('g');
  // It is enough that a current programme is in the document. It needn't be in the visible part of
  // the guide.
  await page.locator('app-epg-guide .is-now').first().waitFor({ state: 'attached' });
}

export const measurement: Measurement<Visit>[] = [
  {
    name: 'The longest task while a list of 100,000 channels scrolls',
    setUp: () => showWidgets('long-channel-list'),
    run: ({ page }) => scroll(page, '#long-channel-list .list', 0, 300),
    answersTime: true,
    limit,
    tearDown: endVisit,
  },
  {
    name: 'The longest task while a grid of 100,000 films scrolls',
    async setUp() {
      const visit = await showWidgets('large-grid');
      await visit.page.getByRole('button', { name: 'Show all at once' }).click();
      return visit;
    },
    run: ({ page }) => scroll(page, '#large-grid .list', 0, 300),
    answersTime: true,
    limit,
    tearDown: endVisit,
  },
  {
    name: 'The longest task while three weeks of a channel scroll at the closest zoom',
    async setUp() {
      const visit = await visitWeb('/dev/guide');
      const { page } = visit;
      await page.getByRole('button', { name: 'weeks', exact: true }).click();
      // The wheel acts where the pointer is, so it has to be over the ribbon before the zoom.
      await page.locator('app-epg-timeline .ribbon').hover();
      await page.keyboard.down('Control');
      await page.mouse.wheel(0, -2000);
      await page.keyboard.up('Control');
      // Waits until the zoom has taken effect. While there is no ribbon the width is `NaN`, which
      // isn't greater than anything, so the wait goes on.
      await page.waitForFunction(
        () => Number(document.querySelector('app-epg-timeline .ribbon')?.scrollWidth) > 180_000,
      );
      return visit;
    },
    async run({ page }) {
      // From the left edge, 100 steps of 700 pixels cover 70,000, well within the 180,000 that
      // `setUp` has waited for.
      await page.locator('app-epg-timeline .ribbon').evaluate((one) => (one.scrollLeft = 0));
      return scroll(page, 'app-epg-timeline .ribbon', 700, 0);
    },
    answersTime: true,
    limit,
    tearDown: endVisit,
  },
  {
    name: 'The longest task while the guide of 1,000 channels and 14 days scrolls',
    async setUp() {
      const visit = await showFullGuide();
      await openFullGuide(visit);
      return visit;
    },
    async run({ page }) {
      const times: number[] = [];
      // Down, then left, then right and up at once. Away from the edges that is 9,000 pixels down,
      // 2,000 left, then 1,500 right and 6,000 up. Each way has a trace of its own, and the worst
      // one counts.
      for (const [x, y] of [
        [0, 90],
        [-20, 0],
        [15, -60],
      ]) {
        times.push(await scroll(page, 'app-epg-guide .scroller', x, y));
      }
      return Math.max(...times);
    },
    answersTime: true,
    limit,
    tearDown: endVisit,
  },
  {
    name: 'The work of the page until that guide is open',
    setUp: showFullGuide,
    async run(visit) {
      const { total } = await pageWork(visit.page, () => openFullGuide(visit));
      // Closes the guide after the trace and waits until it is gone, so the next run opens it
      // again.
      await visit.page.keyboard.press('g');
      await visit.page.locator('app-epg-guide').waitFor({ state: 'detached' });
      return total;
    },
    answersTime: true,
    limit: { milliseconds: 500 },
    tearDown: endVisit,
  },
];
