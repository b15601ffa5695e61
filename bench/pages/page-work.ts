import type { Page } from '@playwright/test';

interface TraceEvent {
  name: string;
  pid: number;
  tid: number;
  /** Microseconds in which the thread really ran. */
  tdur?: number;
  args: { data?: { message?: string } };
}

/** What a page had to do on its own thread, in milliseconds. */
export interface PageWork {
  total: number;
  /** Nothing else happens meanwhile, neither an answer to a click nor a picture. */
  longestTask: number;
}

const CATEGORIES = ['devtools.timeline', 'disabled-by-default-devtools.timeline'];
const MARK = 'the page that is measured';

/** Waiting for the processor doesn't count, so other programs on the machine make no task longer. */
export async function pageWork(page: Page, happening: () => Promise<unknown>): Promise<PageWork> {
  const browser = page.context().browser();
  if (!browser) throw new Error('Only a page with a browser of its own can be traced');
  await browser.startTracing(page, { categories: CATEGORIES });
  // The browser may have threads for other pages, also for parts of its own window.
  await page.evaluate((mark) => console.timeStamp(mark), MARK);
  await happening();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const own = traceEvents.find(({ args }) => args.data?.message === MARK);
  const tasks = traceEvents
    .filter(({ name, pid, tid }) => name === 'RunTask' && pid === own?.pid && tid === own.tid)
    .map(({ tdur = 0 }) => tdur / 1000);
  if (tasks.length === 0) throw new Error('The trace holds nothing of the page');
  return { total: tasks.reduce((sum, time) => sum + time, 0), longestTask: Math.max(...tasks) };
}
