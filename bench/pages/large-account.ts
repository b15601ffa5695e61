/*
 * Measures the program with a very large Xtream account, both in the desktop window and in the
 * browser. `addAccount` starts a provider of its own, adds the account through the form and traces
 * the page meanwhile, so the import is already measured when `setUp` ends. The other measurements
 * use the account that this leaves behind. Most of them go through `timeToOtherTitles`, which
 * starts its clock at the input event inside the page, or through `scroll`. `ofBoth` builds the
 * same set for either place.
 */
import type { Page, Request } from '@playwright/test';
import { dialogOf, fill, openForm } from '../../e2e/support/source-forms.ts';
import { startProgram } from '../../e2e/support/start-servers.ts';
import type { Measurement } from '../measurement.ts';
import { pageWork } from './page-work.ts';
import { scroll } from './scrolling.ts';
import { endVisit, visitDesktop, visitWeb, type Visit } from './visit.ts';

// An account with 50,000 channels, 120,000 films and 30,000 series.
const SIZE = ['--channels', '50000', '--films', '120000', '--series', '30000'];

/**
 * Covers the cards of a grid, the rows of a channel list and the hits of a search, so one selector
 * serves all the sections that are measured.
 */
const TITLE = ':is(app-grid-card, app-channel-list-item, app-search-results app-content-card)';
const CATEGORY = 'app-workspace-context-panel [data-category-id]';

interface AccountVisit extends Visit {
  provider: string;
  /** Of the page, while all lists came. */
  longestTask: number;
}

async function addAccount(visiting: Promise<Visit>): Promise<AccountVisit> {
  // Port 0 lets the system pick a free one, which is why the address is read from `demo.address`
  // afterwards.
  const demo = await startProgram(['demo/main.ts', '--port', '0', ...SIZE]);
  const visit = await visiting;
  const { page } = visit;
  page.setDefaultTimeout(120_000);
  // As real ones are. The provider draws its posters with text, which costs the page more than any photograph.
  await page.route('**/pictures/posters/**', (route) =>
    route.fulfill({ path: 'demo/pictures/kingfisher.webp' }),
  );
  await openForm(page, 'Xtream');
  await fill(page, { 'Server URL': demo.address, Username: 'demo', Password: 'demo' });
  // The trace lasts from the click on Add until all three sections have shown a category and a
  // title, so the work behind opening them counts as well.
  const { longestTask } = await pageWork(page, async () => {
    await dialogOf(page).getByRole('button', { name: 'Add', exact: true }).click();
    for (const section of ['Live TV', 'Series', 'Movies']) await open(page, section);
  });
  // Ends the extra provider too, which the visit itself knows nothing of.
  const end = async (): Promise<void> => {
    demo.process.kill();
    await visit.end();
  };
  // `end` has to stand after the spread, or the visit's own `end` would replace it and the
  // provider would go on running.
  return { ...visit, provider: demo.address, longestTask, end };
}

/**
 * Resolves with the first visible category and title, not with the complete list.
 */
async function open(page: Page, section: string): Promise<void> {
  await page.getByRole('link', { name: section, exact: true }).click();
  await page.locator(CATEGORY).first().waitFor();
  await page.locator(TITLE).first().waitFor();
}

/** Milliseconds from a click or key until the page has drawn other titles than before. */
async function timeToOtherTitles(
  page: Page,
  event: 'click' | 'keydown',
  act: () => Promise<void>,
): Promise<number> {
  // The promise is wrapped in an object on purpose. `evaluateHandle` awaits a promise that is
  // returned directly, and this one can't resolve before `act` has run, so the two would wait for
  // each other.
  const time = await page.evaluateHandle(
    ([selector, event]) => {
      // Only the first title is compared. The action must therefore lead to a list that begins
      // with another one, or the wait ends in the error after 30 seconds.
      const shown = (): string | undefined => document.querySelector(selector)?.textContent;
      const before = shown();
      // The time stamp of an event is on the same clock as `performance.now()`, so the way from
      // the test to the browser isn't counted. Capturing on the window hears the event before the
      // handlers of the elements inside.
      const begin = new Promise<number>((resolve) =>
        addEventListener(event, ({ timeStamp }) => resolve(timeStamp), { capture: true, once: true }),
      );
      const wait = async (): Promise<number> => {
        const started = await begin;
        while (!shown() || shown() === before) {
          if (performance.now() - started > 30_000) throw new Error('No other titles came');
          await new Promise(requestAnimationFrame);
        }
        // A frame callback runs just before the page is drawn. The timer that is set in it fires
        // after that, so the drawing counts.
        await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
        return performance.now() - started;
      };
      return { time: wait() };
    },
    [TITLE, event] as const,
  );
  // The listener is in place by now. Acting any earlier could miss the event, and `begin` would
  // never resolve.
  await act();
  return time.evaluate(({ time }) => time);
}

/** Goes back and forth between two categories. The first one begins with the same titles as the whole list. */
async function openOtherCategory(page: Page): Promise<number> {
  // If the second category is the current one, the third is clicked, otherwise the second.
  // Repeated runs thus go second, third, second, and each click changes the list.
  const [, second, third] = await page.locator(CATEGORY).all();
  const category = (await second.getAttribute('aria-current')) ? third : second;
  return timeToOtherTitles(page, 'click', () => category.click());
}

async function search(page: Page, term: string): Promise<number> {
  const field = page.getByRole('banner').getByRole('searchbox');
  // Takes back the search of an earlier run. Otherwise the same term would bring the same first
  // title, and no change would be seen. This Enter comes before the listener is set, so it can't
  // start the clock.
  await field.fill('');
  await field.press('Enter');
  await page.waitForTimeout(500);
  // What is typed takes effect by itself a moment later, and with Enter at once.
  return timeToOtherTitles(page, 'keydown', async () => {
    // Sets the whole term in one step. Typing it with keys would start the clock at the first
    // letter instead of at Enter.
    await field.evaluate((input: HTMLInputElement, text) => {
      input.value = text;
      input.dispatchEvent(new Event('input', { bubbles: true }));
    }, term);
    await field.press('Enter');
  });
}

/** What holds in the browser as in the desktop window. */
const ofBoth = (place: string, setUp: () => Promise<AccountVisit>): Measurement<AccountVisit>[] => {
  const common = { setUp, answersTime: true, tearDown: endVisit } as const;
  return [
    ...['Movies', 'Live TV'].flatMap((section): Measurement<AccountVisit>[] => [
      {
        ...common,
        name: `From the click on a category of ${section} to its titles, ${place}`,
        async run({ page }) {
          // Opens the section only when its link isn't the current one, so later runs stay where
          // they are and switch between categories.
          if (!(await page.getByRole('link', { name: section, exact: true }).getAttribute('aria-current')))
            await open(page, section);
          return openOtherCategory(page);
        },
        limit: { milliseconds: 100 },
      },
      {
        ...common,
        name: `The longest task while a category of ${section} scrolls, ${place}`,
        async run({ page }) {
          const list = section === 'Movies' ? 'app-grid-list' : '#live-channels';
          // Begins at the top in each run. `scroll` takes 100 steps, here of 300 pixels, so a run
          // covers up to 30,000 pixels.
          await page.locator(list).evaluate((one) => (one.scrollTop = 0));
          return scroll(page, list, 0, 300);
        },
        limit: { milliseconds: 50 },
      },
    ]),
    {
      ...common,
      name: `From a search in all films to its first hits, ${place}`,
      async run({ page }) {
        // Going through another section means that each run opens the films anew rather than
        // searching in what the last one left.
        await open(page, 'Series');
        await open(page, 'Movies');
        return search(page, 'lamplighter');
      },
      limit: { milliseconds: 150 },
    },
    {
      ...common,
      name: `From a search in the whole account to its first hits, ${place}`,
      async run({ page }) {
        await page.getByRole('link', { name: 'Advanced search' }).click();
        return search(page, 'lamplighter');
      },
      limit: { milliseconds: 150 },
    },
  ];
};

const inWindow = (): Promise<AccountVisit> => addAccount(visitDesktop());
const inBrowser = (): Promise<AccountVisit> => addAccount(visitWeb());

/** Loads the program anew, and answers what opens its only source, which shows the section that was left. */
async function openAnew(page: Page): Promise<() => Promise<void>> {
  // Films become the section that was left. The click is handed back instead of done, so the
  // caller can first silence the provider or start a clock.
  await open(page, 'Movies');
  await page.goto(new URL('/workspace/sources', page.url()).href);
  const source = page.locator('app-playlist-item').getByRole('button').first();
  await source.waitFor();
  return () => source.click();
}

export const measurement: Measurement<AccountVisit>[] = [
  // The test library is told of each message between page and host. That counts here, and takes longer than the message.
  {
    name: 'The longest task of the window while a large account is imported',
    setUp: inWindow,
    // Answers what `setUp` has measured. Running it again on the same visit gives the same number.
    run: ({ longestTask }) => longestTask,
    answersTime: true,
    limit: { milliseconds: 100 },
    tearDown: endVisit,
  },
  {
    name: 'The memory of the window that has shown all of it',
    setUp: inWindow,
    async run({ page }) {
      const session = await page.context().newCDPSession(page);
      // Garbage that hasn't been collected yet would count as used. After this, 250,000,000 bytes
      // of live objects are answered as 250 megabytes.
      await session.send('HeapProfiler.collectGarbage');
      const { usedSize } = await session.send('Runtime.getHeapUsage');
      return usedSize / 1e6;
    },
    limit: { megabytes: 300 },
    tearDown: endVisit,
  },
  ...ofBoth('in the window', inWindow),
  {
    name: 'From the click on the account to its films, while its server is silent',
    setUp: inWindow,
    async run({ page, provider }) {
      const control = (fail: string | null): Promise<unknown> =>
        page.request.post(`${provider}/control`, { data: { path: '/player_api.php', fail } });
      const click = await openAnew(page);
      // Only after `openAnew`, so the program loads while the provider still answers. Sending
      // `null` after the measurement ends the silence for the next run.
      await control('hang');
      const time = await timeToOtherTitles(page, 'click', click);
      await control(null);
      return time;
    },
    answersTime: true,
    limit: { milliseconds: 1000 },
    tearDown: endVisit,
  },
  {
    name: 'The longest task of the page while a large account comes into the browser',
    setUp: inBrowser,
    run: ({ longestTask }) => longestTask,
    answersTime: true,
    limit: { milliseconds: 200 },
    tearDown: endVisit,
  },
  ...ofBoth('in the browser', inBrowser),
  {
    name: 'From the last byte of the films to their page in the browser',
    setUp: inBrowser,
    async run({ page }) {
      let end = 0;
      const note = (request: Request): void => {
        // The event is raised when the body has been received. It is noted with the clock of the
        // test process, the same one that is read at the end. If several such requests finish, the
        // last one counts.
        if (request.url().includes('action=get_vod_streams')) end = performance.now();
      };
      page.on('requestfinished', note);
      const click = await openAnew(page);
      await click();
      await page.locator(TITLE).first().waitFor();
      // Without this, each further run would add one more listener to the same page.
      page.off('requestfinished', note);
      return performance.now() - end;
    },
    answersTime: true,
    limit: { milliseconds: 1000 },
    tearDown: endVisit,
  },
];
