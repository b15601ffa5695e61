/*
 * Measures the pages of favourites and recent items in a desktop version that starts with the
 * large library. Two measurements time the way from a click to the first channel, the others look
 * for the longest task while a list scrolls or a channel is dragged. Each has a setUp function of
 * its own, so each opens its own library and page. The runs work on a page that stays open, so
 * each first brings it back to where it has to begin.
 */
import { timeFromClick } from '../../e2e/support/live-page.ts';
import { fillLargeLibrary } from '../large-library.ts';
import type { Measurement } from '../measurement.ts';
import { pageWork } from './page-work.ts';
import { scroll } from './scrolling.ts';
import { endVisit, visitDesktop, type Visit } from './visit.ts';

/**
 * Bound to the tab, so that the same kind of row elsewhere in the page does not match.
 */
const CHANNEL = 'app-unified-live-tab app-channel-list-item';
const FILM = 'app-unified-grid-tab app-content-card';

const openLibrary = (): Promise<Visit> => visitDesktop(fillLargeLibrary);
const follow = ({ page }: Visit, name: string): Promise<void> =>
  page.getByRole('link', { name }).first().click();

/** Favourites of all ten sources: 1,500 channels and as many films. */
async function openFavorites(visit: Visit): Promise<void> {
  await follow(visit, 'Global favorites');
  // Waits for whichever comes first, a channel or a film.
  await visit.page.locator(`:is(${CHANNEL}, ${FILM})`).first().waitFor();
}

export const measurement: Measurement<Visit>[] = [
  {
    name: 'From the click on 3,000 favourites to the first of them',
    async setUp() {
      const visit = await openLibrary();
      // The page has been open once before the run, so what it loads the first time is not in the
      // measured time.
      await openFavorites(visit);
      return visit;
    },
    async run(visit) {
      // Goes to another page and waits until that one shows its sources. If the favourites were
      // still there, their old rows would match at once and the time would mean nothing.
      await follow(visit, 'Sources');
      await visit.page.locator('app-playlist-item').first().waitFor();
      return timeFromClick(visit.page, () => follow(visit, 'Global favorites'), CHANNEL);
    },
    answersTime: true,
    limit: { milliseconds: 200 },
    tearDown: endVisit,
  },
  {
    name: 'From the click on 2,000 recent items to the first of them',
    async setUp() {
      const visit = await openLibrary();
      // Opened once before the measuring, as with the favourites.
      await follow(visit, 'Recently viewed');
      await visit.page.locator(CHANNEL).first().waitFor();
      return visit;
    },
    async run(visit) {
      // Leaves the recent items first, so that the click has to bring up new rows.
      await follow(visit, 'Sources');
      await visit.page.locator('app-playlist-item').first().waitFor();
      return timeFromClick(visit.page, () => follow(visit, 'Recently viewed'), CHANNEL);
    },
    answersTime: true,
    limit: { milliseconds: 200 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task while 1,500 favourite channels scroll',
    async setUp() {
      const visit = await openLibrary();
      await openFavorites(visit);
      return visit;
    },
    async run({ page }) {
      // An earlier run has left the list scrolled, so it goes back to the top.
      await page.locator('app-unified-live-tab .channel-scroll-focus').evaluate((one) => (one.scrollTop = 0));
      return scroll(page, 'app-unified-live-tab .channel-scroll-focus', 0, 300);
    },
    answersTime: true,
    limit: { milliseconds: 50 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task while one of 1,500 favourite channels is dragged through the list',
    async setUp() {
      const visit = await openLibrary();
      await openFavorites(visit);
      return visit;
    },
    async run({ page }) {
      const list = page.locator('app-unified-live-tab .channel-scroll-focus');
      await list.evaluate((one) => (one.scrollTop = 0));
      // The pointer is on the handle before the counting begins, so that finding it is not part of
      // the work.
      await list.locator('[data-drag-handle]').first().hover();
      // Counts the whole drag, from pressing the button to letting it go. force skips Playwright's
      // check that the list itself is under the pointer, where the dragged row may be in the way.
      const { longestTask } = await pageWork(page, async () => {
        await page.mouse.down();
        // Near its end the list scrolls.
        await list.hover({
          position: { x: 20, y: await list.evaluate((one) => one.clientHeight - 5) },
          force: true,
        });
        // Holds the row 5 pixels above the lower edge for two seconds, so that the list keeps
        // scrolling under it.
        await page.waitForTimeout(2000);
        await page.mouse.up();
      });
      return longestTask;
    },
    answersTime: true,
    limit: { milliseconds: 50 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task while 1,500 favourite films scroll',
    async setUp() {
      const visit = await openLibrary();
      await openFavorites(visit);
      // The films are behind this button; waiting for a card makes sure that their grid is there
      // before a run scrolls it.
      await visit.page.getByRole('button', { name: 'Movies', exact: true }).click();
      await visit.page.locator(FILM).first().waitFor();
      return visit;
    },
    async run({ page }) {
      // Here the tab itself is what scrolls, unlike with the channels, which have a scrolling
      // element within it.
      await page.locator('app-unified-grid-tab').evaluate((one) => (one.scrollTop = 0));
      return scroll(page, 'app-unified-grid-tab', 0, 300);
    },
    answersTime: true,
    limit: { milliseconds: 50 },
    tearDown: endVisit,
  },
];
