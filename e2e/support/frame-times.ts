import type { Page } from '@playwright/test';

interface TraceEvent {
  name: string;
  ph: string;
  pid: number;
  tid: number;
  ts: number;
  dur?: number;
  /** Microseconds in which the thread really ran. */
  tdur?: number;
}

const CATEGORIES = ['devtools.timeline', 'disabled-by-default-devtools.timeline'];

/**
 * How long the page worked on each frame while something happened, in milliseconds. Waiting for the processor doesn't
 * count, so other programs on the machine make no frame longer.
 */
export async function frameTimes(page: Page, happening: () => Promise<void>): Promise<number[]> {
  const browser = page.context().browser();
  if (!browser) throw new Error('Only a browser that the test started can be traced');
  await browser.startTracing(page, { categories: CATEGORIES });
  await happening();
  const { traceEvents } = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };

  const frames: number[] = [];
  const end = ({ ts, dur = 0 }: TraceEvent): number => ts + dur;
  const main = traceEvents.find(({ name }) => name === 'Commit');
  let time = 0;
  let isDrawn = false;
  for (const { name, ph, pid, tid, tdur = 0 } of traceEvents.sort((a, b) => end(a) - end(b))) {
    if (pid !== main?.pid || tid !== main.tid || ph !== 'X') continue;
    if (name === 'Commit') isDrawn = true;
    if (name !== 'RunTask') continue;
    time += tdur / 1000;
    // The task that drew the frame ends it.
    if (!isDrawn) continue;
    frames.push(time);
    time = 0;
    isDrawn = false;
  }
  // The first one began before.
  return frames.slice(1);
}
