import type { Page } from '@playwright/test';
import { expect } from '@playwright/test';
import {
  addList,
  choose,
  chosenChannel,
  openFullscreenList,
  rowOf,
  typeNumber,
  waitForPicture,
  watchForAWhile,
} from './live-page.ts';
import { storeParentalLock } from './parental-lock.ts';

export const PIN = '4711';

/** The first evening of a new user: a list, a channel, a favourite, some zapping, and all of it again after a reload. */
export async function visitAsNewUser(page: Page, demo: string): Promise<void> {
  await addList(page, `${demo}/playlist.m3u`);
  await choose(page, 'HLS, one quality');
  await waitForPicture(page);
  await rowOf(page, 'HLS, one quality').getByRole('button', { name: 'Add to favorites' }).click();
  await watchForAWhile(page);

  await page.locator('app-web-player-view').click();
  await page.keyboard.press('PageDown');
  await expect(chosenChannel(page)).toHaveText('MPEG-TS without end');
  await waitForPicture(page);
  // The list follows to where this one is.
  await typeNumber(page, '63');
  await expect(chosenChannel(page)).toHaveText('|FR| Chardonneret Infos');
  await watchForAWhile(page);

  await page.reload();
  await expect(rowOf(page, 'HLS, one quality').getByRole('button', { name: 'Remove' })).toBeVisible();
  await choose(page, 'HLS, one quality');
  const drawer = await openFullscreenList(page);
  await drawer.getByRole('tab', { name: 'Favorites' }).click();
  await expect(drawer.locator('.name')).toHaveText(['HLS, one quality']);
  await drawer.getByRole('tab', { name: 'Recent' }).click();
  await expect(drawer.getByText('HLS, one quality')).toBeVisible();
  await drawer.getByText('|FR| Chardonneret Infos').click();
  await expect(drawer.locator('[aria-current="true"] .name')).toHaveText('|FR| Chardonneret Infos');
  await waitForPicture(page);
  expect(await page.evaluate(() => document.fullscreenElement?.tagName)).toBe('APP-WEB-PLAYER-VIEW');
}

/** Locks the group "Test streams", while one of its channels plays. The list is open already. */
export async function lockTestStreams(page: Page): Promise<void> {
  await storeParentalLock(page, PIN);
  await page.reload();
  await enterPin(page);
  await page.getByRole('link', { name: 'Groups' }).click();
  // It is far down, where groups are not drawn yet.
  await page.getByRole('button', { name: 'Search groups' }).click();
  await page.getByRole('searchbox', { name: 'Search groups' }).fill('test streams');
  const group = page.getByRole('button', { name: 'Test Streams' });
  await group.click({ button: 'right' });
  await page.getByRole('menuitem', { name: 'Lock group' }).click();
  await group.click();
  await choose(page, 'HLS, one quality');
  await watchForAWhile(page);
  await page.getByRole('button', { name: 'Lock now' }).click();
  await expect(page.locator('video')).toHaveCount(0);
}

export async function enterPin(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Enter parental PIN' }).click();
  await page.getByLabel('PIN', { exact: true }).fill(PIN);
  await page.keyboard.press('Enter');
  await expect(page.getByRole('banner').getByRole('button', { name: 'Lock now' })).toBeVisible();
}

/** The channels of "Test streams" are the first ones of the list. */
export async function expectTestStreamsWithheld(page: Page): Promise<void> {
  await expect(rowOf(page, 'Lindwurm Nachrichten')).toBeVisible();
  await expect(page.getByText('HLS, one quality')).toHaveCount(0);
}

/** Tries the ways that a page has beside its list. */
export async function expectNoWayToTestStreams(page: Page): Promise<void> {
  await expectTestStreamsWithheld(page);
  const search = page.getByRole('searchbox', { name: 'Search' });
  await search.fill('one quality');
  await expect(page.getByText('No channels found')).toBeVisible();
  await search.fill('');

  await choose(page, 'Lindwurm Nachrichten');
  await waitForPicture(page);
  await typeNumber(page, '2');
  await expect(page.locator('app-video-player output')).toHaveCount(0);
  await expect(chosenChannel(page)).toHaveText('DE: Lindwurm Nachrichten');

  const drawer = await openFullscreenList(page);
  await drawer.getByRole('tab', { name: 'Recent' }).click();
  await expect(drawer.locator('.name').or(drawer.getByText('Nothing watched yet'))).toBeVisible();
  await expect(page.getByText('HLS, one quality')).toHaveCount(0);
  // The page hears its own keys again when the list over the picture is gone.
  await page.evaluate(() => document.exitFullscreen());
  await expect(drawer).toHaveCount(0);
}
