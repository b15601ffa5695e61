import { expect, type Locator, type Page } from '@playwright/test';

const sidebar = (page: Page): Locator =>
  page.locator(':is(app-video-player, app-live-stream-layout) > aside');

/** A channel in the list beside the player. */
export const rowOf = (page: Page, name: string): Locator =>
  sidebar(page).locator('app-channel-list-item').filter({ hasText: name });

/** The name of the chosen channel in that list. */
export const chosenChannel = (page: Page): Locator => sidebar(page).locator('[aria-current="true"] .name');

export const choose = (page: Page, name: string): Promise<void> =>
  rowOf(page, name).locator('.channel-content').first().click();

/** Leads to the channels of the open list. A link of the same name leads to those of all sources. */
export const linkToAllChannels = (page: Page): Locator => page.locator('a[href$="/all"]');

/** Adds a list as a new user does, and waits for its channels. */
export async function addList(page: Page, url: string): Promise<void> {
  await page.getByRole('button', { name: 'Add source', exact: true }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByLabel('Playlist URL').fill(url);
  await dialog.getByRole('button', { name: 'Add', exact: true }).click();
  await page.locator('app-channel-list-item').first().waitFor();
}

/** Starts the program anew and opens its only list. */
export async function openListAnew(page: Page): Promise<void> {
  await page.goto(new URL('/workspace/sources', page.url()).href);
  await page.getByRole('main').getByRole('listitem').getByRole('button').first().click();
  await page.locator('app-channel-list-item').first().waitFor();
}

/** Fills the screen with the picture and opens the lists over it. */
export async function openFullscreenList(page: Page): Promise<Locator> {
  await waitForPicture(page);
  await page.keyboard.press('f');
  // Then the player knows that it fills the screen.
  await page.locator('.fullscreen-channel-panel-edge').waitFor({ state: 'attached' });
  await page.keyboard.press('c');
  return page.getByRole('dialog');
}

/** Resolves when there is a moving picture. */
export async function waitForPicture(page: Page): Promise<void> {
  await page.waitForFunction(readyAt, 'video');
}

/** Resolves when so much of the chosen channel has been played that it is in the history. */
export async function watchForAWhile(page: Page): Promise<void> {
  const playedSeconds = (): Promise<number> =>
    page.locator('video').evaluate(({ played }: HTMLVideoElement) => {
      let seconds = 0;
      for (let at = 0; at < played.length; at++) seconds += played.end(at) - played.start(at);
      return seconds;
    });
  // The channel before it may still play.
  const before = await playedSeconds();
  const isEnough = (seconds: number): boolean => seconds > 4 && (seconds < before || seconds > before + 4);
  await expect.poll(async () => isEnough(await playedSeconds())).toBe(true);
}

/** Types the number of a channel, which the page shows for two seconds. */
export async function typeNumber(page: Page, number: string): Promise<void> {
  const isShown = page.waitForFunction(
    (text) => document.querySelector('app-video-player output')?.textContent?.trim() === text,
    number,
  );
  for (const digit of number) await page.keyboard.press(digit);
  await isShown;
}

/** How long the user waits from a click until something is there, in milliseconds. A video is there when it moves. */
export async function timeFromClick(
  page: Page,
  click: () => Promise<void>,
  selector: string,
): Promise<number> {
  const clicked = page.evaluate(
    () =>
      new Promise<number>((resolve) =>
        addEventListener('click', ({ timeStamp }) => resolve(timeStamp), { capture: true, once: true }),
      ),
  );
  await click();
  const ready = await page.waitForFunction(readyAt, selector);
  return (await ready.jsonValue()) - (await clicked);
}

/** Runs in the page, at each of its frames. */
function readyAt(selector: string): number {
  const element = document.querySelector(selector);
  const isMoving = !(element instanceof HTMLVideoElement) || (!element.paused && element.currentTime > 0);
  return element && isMoving ? performance.now() : 0;
}

/** Starts another stream, and answers whether it plays. */
export async function outcomeOf(page: Page, start: () => Promise<unknown>): Promise<string> {
  await page.evaluate(() => {
    for (const old of document.querySelectorAll('video, audio, canvas, app-playback-diagnostic-panel'))
      old.classList.add('of-last-channel');
  });
  await start();
  const outcome = await page.waitForFunction(() => {
    const find = (tag: string): Element | null => document.querySelector(`${tag}:not(.of-last-channel)`);
    const [video, audio] = [find('video'), find('audio')] as (HTMLMediaElement | null)[];
    if (find('app-playback-diagnostic-panel')) return 'fails';
    // Pictures of mpv have their own size.
    const canvas = find('app-embedded-mpv-player canvas') as HTMLCanvasElement | null;
    if (canvas && canvas.width !== 300) return 'plays';
    // The browser of the tests waits for more of an endless MP3 than others do.
    return ((video && !video.paused && video.currentTime > 0) || (audio && !audio.paused)) && 'plays';
  });
  return String(await outcome.jsonValue());
}

/** Plays every channel of the list in turn, and answers what came of each. */
export async function playAll(page: Page): Promise<string[]> {
  const outcomes: string[] = [];
  for (const row of await sidebar(page).locator('.channel-content').all()) {
    const outcome = await outcomeOf(page, () => row.click());
    outcomes.push(`${await row.locator('.name').innerText()}: ${outcome}`);
  }
  return outcomes;
}
