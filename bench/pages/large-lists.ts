/*
 * Measures what a playlist of 100,000 channels costs: taking it in, opening it again, searching it
 * and keeping it in memory. Taking it in is measured in `run` itself, while the others have
 * `openLargeList` add the list during `setUp`. Work on the page's thread is traced with
 * `pageWork`, and the desktop window is timed from the click. Steps that bring the page back for
 * the next run stay outside the trace.
 */
import { addList, timeFromClick } from '../../e2e/support/live-page.ts';
import type { Measurement } from '../measurement.ts';
import { pageWork } from './page-work.ts';
import { endVisit, visitDesktop, visitWeb, type Visit } from './visit.ts';

const listOf = (demo: string): string => `${demo}/playlist.m3u?channels=100000`;

async function openLargeList(visiting: Promise<Visit>): Promise<Visit> {
  const visit = await visiting;
  await addList(visit.page, listOf(visit.demo));
  return visit;
}

/** Milliseconds from the click on the source to its channels. */
async function openAgain({ page }: Visit): Promise<number> {
  // Goes to the sources first, so that no channel row of an earlier run is there when the clock
  // starts.
  await page.getByRole('link', { name: 'Sources', exact: true }).click();
  const source = page.getByRole('listitem').getByRole('button').first();
  return timeFromClick(page, () => source.click(), 'app-channel-row');
}

export const measurement: Measurement<Visit>[] = [
  {
    name: 'The longest task of the page while it takes in a list of 100,000 channels',
    setUp: () => visitWeb(),
    async run({ page, demo }) {
      const { longestTask } = await pageWork(page, () => addList(page, listOf(demo)));
      // The trace has ended by now, so leaving the channels isn't counted.
      await page.getByRole('link', { name: 'Sources', exact: true }).click();
      return longestTask;
    },
    answersTime: true,
    limit: { milliseconds: 200 },
    tearDown: endVisit,
  },
  {
    name: 'The work of the page until it shows a list of 100,000 channels',
    setUp: () => openLargeList(visitWeb()),
    // Takes the sum of all tasks, not the longest one. The trace also holds the way to the
    // sources, since `openAgain` begins with it.
    run: async (visit) => (await pageWork(visit.page, () => openAgain(visit))).total,
    answersTime: true,
    limit: { milliseconds: 1000 },
    tearDown: endVisit,
  },
  {
    name: 'From the click on such a list to its channels in the desktop window',
    setUp: () => openLargeList(visitDesktop()),
    run: openAgain,
    answersTime: true,
    limit: { milliseconds: 2000 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task while somebody searches in 100,000 channels',
    setUp: () => openLargeList(visitWeb()),
    async run({ page }) {
      const search = page.getByRole('searchbox', { name: 'Search' }).first();
      const { longestTask } = await pageWork(page, async () => {
        await search.fill('no such channel');
        // No channel has this name, so the search is done when not even a first row is left.
        await page.locator('app-channel-row').first().waitFor({ state: 'detached' });
      });
      // Brings the rows back outside the trace, so the next run starts with the full list again.
      await search.fill('');
      await page.locator('app-channel-row').first().waitFor();
      return longestTask;
    },
    answersTime: true,
    limit: { milliseconds: 100 },
    tearDown: endVisit,
  },
  {
    name: 'The memory of a page that shows 100,000 channels',
    setUp: () => openLargeList(visitWeb()),
    async run({ page }) {
      const session = await page.context().newCDPSession(page);
      // Collects garbage first, so that only objects still in use are counted.
      await session.send('HeapProfiler.collectGarbage');
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      return usedSize / 1e6;
    },
    limit: { megabytes: 200 },
    tearDown: endVisit,
  },
];
