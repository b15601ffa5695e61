import type { Locator, Page } from '@playwright/test';
import { expect } from './test.ts';

const mainButton = (page: Page, name: RegExp): Locator =>
  page.locator('app-series-actions').getByRole('button', { name });
const player = (page: Page): Locator => page.locator('app-portal-inline-player');

export const episodes = (page: Page): Locator => page.locator('app-episode');

/** Where a series of the demo provider's account has its page, below that of its source. */
export async function findSeries(page: Page, demo: string): Promise<string> {
  const list = `${demo}/player_api.php?username=demo&password=demo&action=get_series`;
  const [series] = (await (await page.request.get(list)).json()) as { series_id: number }[];
  return `series/0/${series.series_id}`;
}

/** Goes to a place in the episode that plays, from 0 to 1. */
export async function goTo(page: Page, share: number): Promise<void> {
  await expect.poll(() => placeOf(page)).toBeGreaterThan(0);
  await player(page)
    .locator('video')
    .evaluate((video: HTMLVideoElement, share) => (video.currentTime = video.duration * share), share);
}

export const placeOf = (page: Page): Promise<number> =>
  player(page)
    .locator('video')
    .evaluate(({ currentTime, duration }: HTMLVideoElement) => currentTime / duration || 0);

/** Plays the first episode to its end. The next one begins by itself. */
export async function watchFirstEpisode(page: Page): Promise<void> {
  await mainButton(page, /Play first episode/).click();
  await expect(player(page).getByRole('heading').first()).toContainText('S01E01');
  await goTo(page, 0.98);
  await expect(player(page).getByRole('heading').first()).toContainText('S01E02', { timeout: 30_000 });
}

/** Plays the first episode to its end and half of the next one, which goes on after a reload. */
export async function watchSeries(page: Page): Promise<void> {
  await watchFirstEpisode(page);
  await goTo(page, 0.5);
  await expect.poll(() => placeOf(page)).toBeGreaterThan(0.5);
  await page.getByRole('button', { name: 'Close player' }).click();
  await expect(
    episodes(page)
      .first()
      .getByRole('button', { name: /^Mark as Unwatched/ }),
  ).toBeVisible();

  await page.reload();
  await mainButton(page, /Resume episode.*S01E02/).click();
  await expect.poll(() => placeOf(page)).toBeGreaterThan(0.5);
  await page.keyboard.press('Escape');
}

/** Marks an episode, its season and the series, and takes all marks away. */
export async function markSeries(page: Page): Promise<void> {
  const marks = page.getByRole('button', { name: /^Mark as Unwatched:/ });
  await episodes(page)
    .last()
    .getByRole('button', { name: /^Mark as Watched/ })
    .click();
  await expect(marks.last()).toBeVisible();
  await page.getByRole('button', { name: /Mark season as watched/ }).click();
  await expect(marks).toHaveCount(await episodes(page).count());
  await page.reload();
  await page.getByRole('button', { name: 'Series watch actions' }).click();
  await page.getByRole('menuitem', { name: /Mark series as watched/ }).click();
  await expect(mainButton(page, /Series watched/)).toBeDisabled();
  await page.getByRole('button', { name: 'Series watch actions' }).click();
  await page.getByRole('menuitem', { name: 'Mark series as unwatched' }).click();
  await expect(mainButton(page, /Play first episode/)).toBeEnabled();
  await expect(marks).toHaveCount(0);
}
