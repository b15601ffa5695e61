/*
 * Tests the choice between copies of a movie on a development page that shows only this widget.
 * Each test begins there, once the button that opens the list is present. Actions are confirmed
 * through the text of the last event, and closing through the absence of the dialog and the return
 * of the focus. The same list is used by mouse, by keyboard and with the user agent of a
 * television, where the arrow keys do the walking.
 */
import type { Locator, Page } from '@playwright/test';
import { accessibilityFaults } from './support/accessibility.ts';
import { expect, test } from './support/test.ts';

const TV = 'Mozilla/5.0 (SMART-TV; LINUX; Tizen 6.0) AppleWebKit/537.36 Chrome/76.0 TV Safari/537.36';

const opener = (page: Page): Locator => page.getByRole('button', { name: 'Show alternative sources' });
const list = (page: Page): Locator => page.getByRole('dialog');
const lastEvent = (page: Page): Locator => page.locator('.last-event');
/**
 * The place is passed in because the filtered list stands in the page itself and not in the
 * dialog.
 */
const rows = (place: Locator): Locator => place.locator('app-vod-source-row b');

test.beforeEach(async ({ page }) => {
  await page.goto('/dev/widgets?only=movie-copies');
  await opener(page).waitFor();
});

test.describe('with little movement', () => {
  test.use({ contextOptions: { reducedMotion: 'reduce' } });

  for (const theme of ['dark', 'light']) {
    test(`the list is accessible in the ${theme} theme`, async ({ page }) => {
      await page.evaluate((isDark) => document.body.classList.toggle('dark-theme', isDark), theme === 'dark');
      expect(await accessibilityFaults(page, '#movie-copies')).toEqual([]);
      await opener(page).click();
      // The copies within one playlist are unfolded first, so that they are part of the check.
      await list(page).getByRole('button', { name: '2 copies in this playlist' }).click();
      expect(await accessibilityFaults(page, '[role=dialog]')).toEqual([]);
    });
  }
});

test('plays, prefers and checks copies by keyboard', async ({ page }) => {
  await opener(page).press('Enter');
  await expect(list(page).getByRole('group', { name: 'Home TV' }).getByLabel('Play from')).toBeFocused();
  await list(page)
    .getByRole('group', { name: 'Old provider' })
    .getByLabel('Check availability')
    .press('Enter');
  // Checking a copy leaves the list open, since its result is shown there. Preferring or playing
  // one closes it.
  await expect(list(page).getByRole('group', { name: 'Old provider' })).toContainText('available · 0.4s');
  await page.keyboard.press('Escape');
  await expect(list(page)).toHaveCount(0);
  await expect(opener(page)).toBeFocused();

  // Both actions close the list, so each round has to open it again.
  for (const [copy, action, event] of [
    ['Old provider', 'Make this the main source', 'pin Old provider'],
    ['Cinema box', 'Play from this source', 'play Cinema box'],
  ]) {
    await opener(page).press('Enter');
    await list(page).getByRole('group', { name: copy }).getByLabel(action).press('Enter');
    await expect(lastEvent(page)).toContainText(event);
    await expect(list(page)).toHaveCount(0);
  }
});

test('narrows a long list', async ({ page }) => {
  const place = page.locator('app-widget-state', { hasText: 'A list that can be searched' });
  // The rows are not the same as the copies counted: eight rows stand here while the filter speaks
  // of nine.
  await expect(rows(place)).toHaveCount(8);
  await place.getByRole('button', { name: 'HD+' }).click();
  await expect(rows(place)).toHaveCount(6);
  await place.getByRole('button', { name: 'Available' }).click();
  await expect(rows(place)).toHaveText(['Cinema box']);
  await expect(place.getByText('1 of 9')).toBeVisible();
  // Going back to all copies before the language, and again before the search, keeps each result
  // from resting on the filter before it.
  await place.getByRole('button', { name: 'All 9' }).click();
  await place.getByRole('button', { name: 'All languages' }).click();
  await page.getByRole('menuitemradio', { name: 'DE' }).click();
  await expect(rows(place)).toHaveText(['Home TV']);
  await place.getByRole('button', { name: 'All 9' }).click();
  // Capital letters make no difference: 'HOME' finds Home TV.
  await place.getByRole('searchbox').fill('HOME');
  await expect(rows(place)).toHaveText(['Home TV']);
  await place.getByRole('searchbox').fill('nowhere');
  await expect(place.getByText('No playlists match that filter')).toBeVisible();
});

test.describe('with a remote control', () => {
  test.use({ userAgent: TV });

  test('the list is reached, walked through and left', async ({ page }) => {
    await opener(page).focus();
    await page.keyboard.press('Enter');
    const play = (name: string): Locator => list(page).getByRole('group', { name }).getByLabel('Play from');
    await expect(play('Home TV')).toBeFocused();
    // ArrowDown goes from one play button to that of the next copy, and not through the other
    // buttons on the way.
    for (const name of ['Cinema box', 'Old provider']) {
      await page.keyboard.press('ArrowDown');
      await expect(play(name)).toBeFocused();
    }
    // To the left of the play button is the one that makes a copy the main source, as the event
    // below shows.
    await page.keyboard.press('ArrowLeft');
    await page.keyboard.press('Enter');
    await expect(lastEvent(page)).toContainText('pin Old provider');
    await expect(opener(page)).toBeFocused();
    await page.keyboard.press('Enter');
    // The list was left at Old provider, but opened again it starts at the first copy.
    await expect(play('Home TV')).toBeFocused();
    await page.keyboard.press('Escape');
    await expect(list(page)).toHaveCount(0);
  });
});
