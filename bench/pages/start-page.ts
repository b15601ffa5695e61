/*
 * Measures the start page of the desktop window with a library that was filled before the program
 * started. `openStartPage` installs a script that notes two moments in the page, and the first
 * measurement loads the page again and takes their difference. The second one only scrolls.
 */
import { fillLargeLibrary } from '../large-library.ts';
import type { Measurement } from '../measurement.ts';
import { scroll } from './scrolling.ts';
import { endVisit, visitDesktop, type Visit } from './visit.ts';

const FIRST_CARD = 'app-dashboard-rail a';

async function openStartPage(): Promise<Visit> {
  const visit = await visitDesktop(fillLargeLibrary);
  // Notes when the start-up screen goes, and when the first rail has its cards.
  await visit.page.addInitScript((card) => {
    const watch = (): void => {
      const times = ((window as unknown as { times: Record<string, number> }).times ??= {});
      // Before the body exists there is no splash either, which would look as if it had gone
      // already. `??=` keeps the first moment when later frames come by here.
      if (document.body && !document.getElementById('initial-splash')) times['start'] ??= performance.now();
      if (document.querySelector(card)) times['card'] ??= performance.now();
      if (!times['start'] || !times['card']) requestAnimationFrame(watch);
    };
    requestAnimationFrame(watch);
  }, FIRST_CARD);
  return visit;
}

export const measurement: Measurement<Visit>[] = [
  {
    name: 'From the start-up screen to the first rail of the start page, with a large library',
    setUp: openStartPage,
    async run({ page }) {
      await page.goto(new URL('/', page.url()).href);
      await page.locator(FIRST_CARD).first().waitFor();
      return page.evaluate(() => {
        const { start, card } = (window as unknown as { times: Record<string, number> }).times;
        // Cards may be there before the start-up screen goes. With the card at 400 and the start
        // at 650 the answer is 0, with the card at 900 it is 250.
        return Math.max(0, card - start);
      });
    },
    answersTime: true,
    limit: { milliseconds: 700 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task while the start page scrolls, with a large library',
    async setUp() {
      const visit = await openStartPage();
      await visit.page.locator(FIRST_CARD).first().waitFor();
      return visit;
    },
    async run({ page }) {
      await page.locator('main').evaluate((one) => (one.scrollTop = 0));
      return scroll(page, 'main', 0, 40);
    },
    answersTime: true,
    limit: { milliseconds: 50 },
    tearDown: endVisit,
  },
];
